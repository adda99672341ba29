// A small HTTPS server for tests, which can take the place of a host on the internet.
#pragma once
#include "tests/support/places.h"

#include <atomic>
#include <functional>
#include <list>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>

class HttpsPeer {
public:
    using Send = std::function<bool(std::string_view)>;  // sends this text to the client; false if that fails
    // gets a request with its headers and answers by `send`; false: the connection closes
    using Answer = std::function<bool(const std::string& request, const Send& send)>;

    HttpsPeer(const std::string& certificateName, Answer answer);  // each connection calls `answer` in a thread of its own
    ~HttpsPeer();
    int port() const { return m_port; }
    int connections() const { return m_connections; }
    std::string authorityFile() const { return m_folder / "authority.pem"; }
    void serve(const std::string& host) const;  // the program's requests for this host go to this server, whose certificates are then trusted

    static std::string ok(std::string_view body);  // a complete HTTP answer with status 200 and this body

private:
    struct Keys;
    void acceptAll();
    void talk(int handle);

    ScratchFolder m_folder;
    Answer m_answer;
    std::unique_ptr<Keys> m_keys;
    int m_listener = -1, m_port = 0;
    std::atomic<int> m_connections = 0;
    std::mutex m_lock;
    std::list<int> m_open;
    std::list<std::thread> m_talks;
    std::thread m_accepting;
};
