// A WebSocket server for tests. Plain C++17, because websocketpp doesn't compile as C++20.
#pragma once
#include <functional>
#include <memory>
#include <string>

struct PeerCertificate {  // PEM texts; self-signed for "localhost" and 127.0.0.2
    std::string certificate, key;
};
PeerCertificate PeerCertificate_Make();

class WsPeer {
public:
    using Line = int;  // number of a connection, from 1
    struct Events {    // all functions run on the peer's thread
        std::function<void(Line)> opened;
        std::function<void(Line, const std::string& text, bool binary)> message;
        std::function<void(Line, int code, const std::string& reason)> closed;
        std::function<void()> pinged = {};
    };

    // Port 0: chooses a free port. With a certificate the peer uses TLS. `address`: an IP address of this computer.
    explicit WsPeer(Events events, int port = 0, const PeerCertificate* certificate = nullptr, const char* address = "127.0.0.1");
    ~WsPeer();  // breaks all connections

    int port() const;
    void send(Line line, std::string text);
    void ping(Line line);
    void close(Line line, int code, std::string reason);
    void cut(Line line);  // breaks the connection without a closing message
    void freeze();        // keeps the connections but answers nothing, not even pings
    void thaw();

private:
    class Server;
    std::unique_ptr<Server> m_server;
};
