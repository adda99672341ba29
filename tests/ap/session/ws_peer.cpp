/*
 * Runs a WebSocket server on its own thread, so that a test can act as the far end of a
 * connection. WsPeer owns a Server, which PeerOf implements for plain or TLS endpoints, depending
 * on whether a certificate was given. Calls that act on a connection are handed to the event loop,
 * because the map of connections has no lock and belongs to the loop's thread once that runs. The
 * events are called on that thread too. Outside, connections are known only by numbers that start
 * at 1.
 */
#include "tests/ap/session/ws_peer.h"
#include <condition_variable>
#include <map>
#include <mutex>
#include <openssl/pem.h>
#include <openssl/x509v3.h>
#include <thread>
#include <websocketpp/config/asio.hpp>
#include <websocketpp/server.hpp>

PeerCertificate PeerCertificate_Make() {
    EVP_PKEY* key = EVP_EC_gen("P-256");
    X509* cert = X509_new();
    // X.509 counts versions from zero, so 2 means version 3, the first that allows the extension
    // added below.
    X509_set_version(cert, 2);
    ASN1_INTEGER_set(X509_get_serialNumber(cert), 1);
    // Valid since an hour ago, so a small difference between clocks does no harm.
    X509_gmtime_adj(X509_getm_notBefore(cert), -3600);
    X509_gmtime_adj(X509_getm_notAfter(cert), 24 * 3600);
    X509_set_pubkey(cert, key);
    X509_NAME* name = X509_get_subject_name(cert);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("test peer"), -1, -1, 0);
    // Issuer and subject are the same and the certificate is signed with its own key, so a client
    // can trust it only if it is given this very certificate.
    X509_set_issuer_name(cert, name);
    X509_EXTENSION* names = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "DNS:localhost,IP:127.0.0.2");
    X509_add_ext(cert, names, -1);
    X509_EXTENSION_free(names);
    X509_sign(cert, key, EVP_sha256());

    const auto text = [](auto write) {
        BIO* memory = BIO_new(BIO_s_mem());
        write(memory);
        char* data = nullptr;
        const long size = BIO_get_mem_data(memory, &data);
        // data points into the BIO's own memory, so the text has to be copied before BIO_free.
        std::string pem(data, static_cast<std::size_t>(size));
        BIO_free(memory);
        return pem;
    };
    PeerCertificate made{text([&](BIO* out) { PEM_write_bio_X509(out, cert); }),
                         text([&](BIO* out) { PEM_write_bio_PrivateKey(out, key, nullptr, nullptr, 0, nullptr, nullptr); })};
    X509_free(cert);
    EVP_PKEY_free(key);
    return made;
}

class WsPeer::Server {
public:
    virtual ~Server() = default;
    int port = 0;
    asio::io_context loop;
    std::thread thread;
    std::mutex frozen;
    // Starts without owning the mutex. It is taken in freeze and given back in thaw, which must
    // happen on the same thread, as std::mutex demands.
    std::unique_lock<std::mutex> freeze{frozen, std::defer_lock};
    virtual void send(Line, const std::string&) = 0;
    virtual void ping(Line) = 0;
    virtual void close(Line, int, const std::string&) = 0;
    virtual void cut(Line) = 0;
    virtual void cutAll() = 0;
};

namespace {

using Handle = websocketpp::connection_hdl;

template <class Endpoint, class Server> class PeerOf final : public Server {
public:
    PeerOf(WsPeer::Events events, const asio::ip::tcp::endpoint& place, const PeerCertificate* certificate) : m_events(std::move(events)) {
        m_endpoint.clear_access_channels(websocketpp::log::alevel::all);
        m_endpoint.clear_error_channels(websocketpp::log::elevel::all);
        m_endpoint.init_asio(&this->loop);
        m_endpoint.set_reuse_addr(true);
        m_endpoint.set_open_handshake_timeout(500);  // in milliseconds; after this time a peer without TLS cuts off a client that tries TLS
        m_endpoint.set_open_handler([this](Handle handle) { opened(handle); });
        m_endpoint.set_close_handler([this](Handle handle) { closed(handle); });
        m_endpoint.set_message_handler([this](Handle handle, typename Endpoint::message_ptr message) {
            // 0 means that the connection is not in the map, for example after it was cut. Its
            // messages are dropped.
            const int line = lineOf(handle);
            if (m_events.message && line) m_events.message(line, message->get_payload(), message->get_opcode() == websocketpp::frame::opcode::binary);
        });
        m_endpoint.set_ping_handler([this](Handle, const std::string&) {
            // Returning true lets the library answer with a pong.
            if (m_events.pinged) m_events.pinged();
            return true;
        });
        if (certificate) useTls(m_endpoint, *certificate);
        m_endpoint.listen(place);
        m_endpoint.start_accept();
        std::error_code ignored;
        // With port 0 the system picks a free one, so the real number is known only after
        // listening.
        this->port = m_endpoint.get_local_endpoint(ignored).port();
    }

    void send(int line, const std::string& text) override {
        if (const auto c = find(line)) c->send(text);
    }
    void ping(int line) override {
        std::error_code ignored;
        if (const auto c = find(line)) c->ping("", ignored);
    }
    void close(int line, int code, const std::string& reason) override {
        std::error_code ignored;
        if (const auto c = find(line)) c->close(static_cast<websocketpp::close::status::value>(code), reason, ignored);
    }
    void cut(int line) override {
        std::error_code ignored;
        const auto c = find(line);
        if (!c) return;
        // Closes the socket without a closing handshake, so the client sees a broken line and not
        // an orderly end.
        c->get_raw_socket().close(ignored);
        // Also lets `closed` report the end of the connection.
        asio::post(this->loop, [c] { c->terminate(make_error_code(websocketpp::error::operation_canceled)); });
    }
    void cutAll() override {
        std::error_code ignored;
        m_endpoint.stop_listening(ignored);
        // Erasing each line here means that closed no longer finds it and reports no event for it.
        while (!m_lines.empty()) {
            const int line = m_lines.begin()->first;
            cut(line);
            m_lines.erase(line);
        }
    }

private:
    using ConnectionPtr = typename Endpoint::connection_ptr;
    Endpoint m_endpoint;
    WsPeer::Events m_events;
    std::map<int, ConnectionPtr> m_lines;
    // Numbers are never used twice, so a late call for an old line finds nothing and does nothing.
    int m_last = 0;

    ConnectionPtr find(int line) {
        const auto found = m_lines.find(line);
        return found == m_lines.end() ? nullptr : found->second;
    }

    int lineOf(Handle handle) {
        const auto connection = m_endpoint.get_con_from_hdl(handle);
        for (const auto& [line, c] : m_lines)
            if (c == connection) return line;
        return 0;
    }

    void opened(Handle handle) {
        m_lines[++m_last] = m_endpoint.get_con_from_hdl(handle);
        if (m_events.opened) m_events.opened(m_last);
    }

    void closed(Handle handle) {
        const int line = lineOf(handle);
        const auto connection = find(line);
        if (!connection) return;
        // Erased before the event, so a handler that answers on this line reaches nobody. The
        // shared pointer keeps the connection alive for its code and reason.
        m_lines.erase(line);
        if (m_events.closed) m_events.closed(line, connection->get_remote_close_code(), connection->get_remote_close_reason());
    }

    // Does nothing, but the constructor's call must compile for the plain endpoint too.
    static void useTls(websocketpp::server<websocketpp::config::asio>&, const PeerCertificate&) {}
    static void useTls(websocketpp::server<websocketpp::config::asio_tls>& endpoint, const PeerCertificate& own) {
        // Copies the certificate, because the handler runs for each later connection, when the
        // caller's object may be gone.
        endpoint.set_tls_init_handler([own](Handle) {
            auto context = std::make_shared<asio::ssl::context>(asio::ssl::context::tls_server);
            context->use_certificate(asio::buffer(own.certificate), asio::ssl::context::pem);
            context->use_private_key(asio::buffer(own.key), asio::ssl::context::pem);
            return context;
        });
    }
};

}  // namespace

WsPeer::WsPeer(Events events, int port, const PeerCertificate* certificate, const char* address) {
    const asio::ip::tcp::endpoint place(asio::ip::make_address(address), static_cast<unsigned short>(port));
    using Plain = PeerOf<websocketpp::server<websocketpp::config::asio>, Server>;
    using Secure = PeerOf<websocketpp::server<websocketpp::config::asio_tls>, Server>;
    if (certificate)
        m_server = std::make_unique<Secure>(std::move(events), place, certificate);
    else
        m_server = std::make_unique<Plain>(std::move(events), place, certificate);
    // The thread starts last, when the port is known and all handlers are set.
    m_server->thread = std::thread([server = m_server.get()] { server->loop.run(); });
}

WsPeer::~WsPeer() {
    // A frozen loop would never run the task below, and join would wait forever.
    thaw();
    asio::post(m_server->loop, [server = m_server.get()] {
        server->cutAll();
        server->loop.stop();
    });
    m_server->thread.join();
}

int WsPeer::port() const { return m_server->port; }

// If a function of `Events` calls this one, the text is queued immediately. So the client gets the answer to its message before the pong to a later ping.
void WsPeer::send(Line line, std::string text) {
    asio::dispatch(m_server->loop, [server = m_server.get(), line, text = std::move(text)] { server->send(line, text); });
}
void WsPeer::ping(Line line) {
    asio::post(m_server->loop, [server = m_server.get(), line] { server->ping(line); });
}
void WsPeer::close(Line line, int code, std::string reason) {
    asio::post(m_server->loop, [server = m_server.get(), line, code, reason = std::move(reason)] { server->close(line, code, reason); });
}
void WsPeer::cut(Line line) {  // data that was sent just before may get lost
    asio::dispatch(m_server->loop, [server = m_server.get(), line] { server->cut(line); });
}

void WsPeer::freeze() {
    m_server->freeze.lock();
    // The loop finishes what was queued earlier and then blocks here until thaw. A second freeze
    // without a thaw throws at the lock above.
    asio::post(m_server->loop, [server = m_server.get()] { const std::lock_guard<std::mutex> wait(server->frozen); });
}
void WsPeer::thaw() {
    // Without a freeze before it this does nothing, so the destructor can call it in any case.
    if (m_server->freeze.owns_lock()) m_server->freeze.unlock();
}
