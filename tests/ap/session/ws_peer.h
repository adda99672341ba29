// The other end of a WebSocket, on a loopback address and a thread of its own. Plain C++17, like everything that sees the library.
#pragma once
#include <functional>
#include <memory>
#include <string>

struct PeerCertificate {  // PEM; signed by itself, for "localhost" and 127.0.0.2
    std::string certificate, key;
};
PeerCertificate PeerCertificate_Make();

class WsPeer {
public:
    using Line = int;  // one connection; counted from 1
    struct Events {    // all on the peer's thread
        std::function<void(Line)> opened;
        std::function<void(Line, const std::string& text, bool binary)> message;
        std::function<void(Line, int code, const std::string& reason)> closed;
    };

    // Port 0 takes a free one. With a certificate it speaks TLS.
    explicit WsPeer(Events events, int port = 0, const PeerCertificate* certificate = nullptr);
    ~WsPeer();  // cuts what is connected

    int port() const;
    void send(Line line, std::string text);
    void ping(Line line);
    void close(Line line, int code, std::string reason);
    void cut(Line line);  // the connection breaks, without a closing word
    void freeze();        // keeps its connections but answers nothing any more: no ping, no close
    void thaw();

private:
    class Server;
    std::unique_ptr<Server> m_server;
};
