// One WebSocket connection. Slow work such as name look-up and TLS runs on other threads; all callbacks except `Reader` run inside poll(). Plain C++17, because
// ws.cpp includes this header, and the WebSocket library doesn't compile as C++20.
#pragma once
#include <functional>
#include <memory>
#include <string>

namespace wslink {

inline constexpr const char* TrustStoreName = "system CA store";

struct Times {  // waiting times of a connection, in milliseconds
    int lookUp = 5000;
    int ping = 25000;  // time without pings after which a ping is sent
    int pong = 10000;  // how long the peer may stay silent after a ping
    int close = 500;   // how long the peer may take to confirm the connection's end
    int answer = 0;    // longest single wait for the peer inside poll(); 0 except in runs that must be repeatable
};
extern Times g_times;  // change the times only before a connection starts; tests do that

void startThread();  // starts the thread that serves all connections; further calls do nothing
bool endThread();    // call at the program's end, after closing its connections. False: the thread is still busy, so destroy nothing that it uses

void freeLater(std::shared_ptr<void> large);  // destroys the object on the connections' thread, since freeing a million parts takes longer than a frame

enum class LineEnd { Lost, Closed, TooMuch };  // Closed: normally, by the peer; TooMuch: a message from the peer was too large

class WS {
public:
    using Notice = std::function<void()>;
    using TextNotice = std::function<void(const std::string&)>;
    using Task = std::function<bool()>;                      // false: the task isn't finished and must be called again
    using Reader = std::function<Task(const std::string&)>;  // runs on the connection's thread and must not throw; the returned task runs in poll()

    // Throws if the address is invalid. certificateFile: file with trusted certificates; empty: the system's own.
    WS(const std::string& address, Notice onOpen, Notice onClose, Reader onMessage, TextNotice onError, const std::string& certificateFile);
    ~WS();  // returns immediately, also inside a callback: the connection is closed in the background
    WS(const WS&) = delete;
    WS& operator=(const WS&) = delete;

    void send(std::string text);  // may throw, for example if the connection is not open
    LineEnd howItEnded() const;
    void poll();  // handles events for about 3 ms; the rest waits for the next call. If Times::answer is set, the call may take longer and wait for the peer

private:
    std::shared_ptr<class Link> m_link;
};

}  // namespace wslink
