// A small HTTPS server on 127.0.0.1 with an authority of its own, for tests of whatever fetches something.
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
    using Send = std::function<bool(std::string_view)>;                                // false when the client is gone
    using Answer = std::function<bool(const std::string& request, const Send& send)>;  // false closes the connection at once

    HttpsPeer(const std::string& certificateName, Answer answer);  // the answer runs on threads of the peer
    ~HttpsPeer();
    int port() const { return m_port; }
    int connections() const { return m_connections; }
    std::string authorityFile() const { return m_folder / "authority.pem"; }
    void serve(const std::string& host) const;  // requests for this host come here, and its authority is trusted for them

    static std::string ok(std::string_view body);  // status 200 with its length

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
