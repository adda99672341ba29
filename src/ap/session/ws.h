// One WebSocket connection. Whatever may take long (the name look-up, TLS, a peer that went silent) waits on a thread of its own;
// the callbacks run inside poll(), on the thread that calls it. Plain C++17, since the library's one source file includes this.
#pragma once
#include <functional>
#include <memory>
#include <string>

namespace wslink {

inline constexpr const char* TrustStoreName = "system CA store";

struct Times {  // milliseconds
    int lookUp = 5000;
    int ping = 25000;  // after the last ping, whoever sent it
    int pong = 10000;  // a later answer closes the connection
    int close = 500;   // for the peer's answer when the object goes
    int answer = 0;    // for which poll() waits until the peer has answered all that was sent; only runs that have to be the same every time do
};
extern Times g_times;  // read when a connection starts; tests shorten them

void startThread();  // of all connections
bool endThread();    // with the program, which closes its connections before. False: the thread still reads a message, and what that may use must not go

void freeLater(std::shared_ptr<void> large);  // on that thread, since to free a million parts takes longer than a frame

class WS {
public:
    using Notice = std::function<void()>;
    using TextNotice = std::function<void(const std::string&)>;
    using Task = std::function<bool()>;                      // false: there is more of it, and it is called again
    using Reader = std::function<Task(const std::string&)>;  // on the connection's thread; what it returns is done in poll(). Must not throw

    // Starts to connect. Throws when the address is none. The trusted certificates are those of the file, or the system's.
    WS(const std::string& address, Notice onOpen, Notice onClose, Reader onMessage, TextNotice onError, const std::string& certificateFile);
    ~WS();  // returns at once, and may run inside a callback: the connection is closed behind it
    WS(const WS&) = delete;
    WS& operator=(const WS&) = delete;

    void send(std::string text);  // throws when the connection is not open, or when the text is not UTF-8
    void poll();                  // takes its share of the frame, and what is left stays first in the queue. Never waits, unless Times::answer says so

private:
    std::shared_ptr<class Link> m_link;
};

}  // namespace wslink
