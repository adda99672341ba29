// Connections through the WebSocket library. One worker thread runs all connections and puts their events into mailboxes.
#include "ap/session/ws_mailbox.h"
#include "core/log.h"
#include <algorithm>
#include <asio/ssl/host_name_verification.hpp>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <fcntl.h>
#include <future>
#include <optional>
#include <sstream>
#include <thread>
#include <time.h>
#include <utility>
#include <websocketpp/client.hpp>
#include <websocketpp/config/asio_client.hpp>

namespace wslink {

Times g_times;

namespace {

using asio::ip::tcp;
using Addresses = tcp::resolver::results_type;
using std::chrono::milliseconds;

constexpr const char* AnswerPing = "answer";
constexpr milliseconds PollTime{3};  // how long one poll handles events, unless Times::answer is longer; the remaining events wait for the next poll

// A connection that can delay its next read, and knows whether a write is unfinished. The library's own way to pause may start two reads at the same time.
template <class Config> class PatientConnection : public websocketpp::transport::asio::connection<Config> {
    using Base = websocketpp::transport::asio::connection<Config>;

public:
    using Base::Base;

    void hold() { m_isHeld = true; }
    bool isHeld() const { return m_isHeld; }
    void goOn() {
        m_isHeld = false;
        if (const auto read = std::exchange(m_next, nullptr)) read();
    }
    void forgetNextRead() { m_next = nullptr; }  // call when the connection ends: a stored read would keep it alive for ever

    void async_read_at_least(std::size_t least, char* buffer, std::size_t size, websocketpp::transport::read_handler done) {
        const auto read = [=] {  // `this` is safe: the library's handler keeps the connection alive
            Base::async_read_at_least(least, buffer, size, [this, done](const std::error_code& error, std::size_t bytes) {
                m_hasRead = m_hasRead || bytes > 0;
                done(error, bytes);
            });
        };
        if (!m_isHeld) return read();
        m_next = read;
    }

    bool takeHasRead() { return std::exchange(m_hasRead, false); }  // true if anything from the peer was read since the last call
    bool isWriting() const { return m_isWriting; }
    std::function<void()> whenWritten;

    using Base::async_write;  // the overload that the handshake uses
    void async_write(const std::vector<websocketpp::transport::buffer>& buffers, websocketpp::transport::write_handler done) {
        m_isWriting = true;
        Base::async_write(buffers, [this, done](const std::error_code& error) {  // `this` is safe: the library's handler keeps the connection alive
            m_isWriting = false;
            done(error);
            if (!error && whenWritten) whenWritten();
        });
    }

private:
    bool m_isHeld = false, m_isWriting = false, m_hasRead = false;
    std::function<void()> m_next;
};

// Connects to addresses that were looked up before. The library would look up host names one after another, so that a dead name server would even delay a
// connection to this computer.
template <class Config> class Transport : public websocketpp::transport::asio::endpoint<Config> {
public:
    using ConnectionPtr = typename websocketpp::transport::asio::endpoint<Config>::transport_con_ptr;
    using transport_con_type = PatientConnection<Config>;  // the library looks for this name, and creates connections of this type

    Addresses addresses;  // addresses of the server to which the next connection goes

    void async_connect(ConnectionPtr connection, websocketpp::uri_ptr uri, websocketpp::transport::connect_handler done) {
        connection->set_uri(uri);
        connectTo(std::move(connection), addresses.begin(), std::move(done));
    }

private:
    // Tries one address after another. While others are left, an address gets only two seconds: many computers know an IPv6 address of the server, but can't
    // reach it.
    static void connectTo(ConnectionPtr connection, Addresses::iterator address, websocketpp::transport::connect_handler done) {
        constexpr long WhileOthersAreLeft = 2000;  // milliseconds for one address while there are others to try
        struct Attempt {
            bool isOver = false, isLate = false;
        };
        const auto next = std::next(address);
        const bool isLast = next == Addresses::iterator();
        const auto attempt = std::make_shared<Attempt>();
        auto& socket = connection->get_raw_socket();
        std::error_code ignored;
        socket.close(ignored);  // a socket that was opened for an IPv6 address can't connect to an IPv4 address
        const auto timer =
            connection->set_timer(isLast ? Config::timeout_connect : WhileOthersAreLeft, [connection, attempt](const std::error_code& cancelled) {
                if (cancelled || attempt->isOver) return;
                attempt->isLate = true;
                std::error_code unused;
                connection->get_raw_socket().close(unused);
            });
        socket.async_connect(address->endpoint(), [=](const std::error_code& error) {
            attempt->isOver = true;
            timer->cancel();
            if (error == asio::error::operation_aborted && !attempt->isLate) return;
            if (error && !isLast) return connectTo(connection, next, done);
            if (!error) fcntl(connection->get_raw_socket().native_handle(), F_SETFD, FD_CLOEXEC);  // programs that the game starts must not inherit the socket
            done(attempt->isLate ? make_error_code(websocketpp::transport::error::timeout) : error);
        });
    }
};

struct client_config : websocketpp::config::asio_client {
    using transport_type = Transport<transport_config>;
};
struct tls_client_config : websocketpp::config::asio_tls_client {
    using transport_type = Transport<transport_config>;
};
using PlainClient = websocketpp::client<client_config>;
using SecureClient = websocketpp::client<tls_client_config>;

class LibraryLog : public std::stringbuf {  // writes the library's messages to the program's log, one line at each flush
    int sync() override {
        ApLog_Print("wslink: %s", str().c_str());
        str({});
        return 0;
    }
};

class Worker {  // the thread that runs all connections; never destroyed, because a look-up may still finish while the program ends
public:
    asio::io_context loop;
    LibraryLog lines;
    std::ostream log{&lines};
    PlainClient plain;
    SecureClient secure;

    static Worker& get() {
        static Worker* const worker = new Worker;
        return *worker;
    }
    inline static bool isStarted = false;

    bool finish() {  // waits for connections that are being closed. False: the thread still runs
        constexpr milliseconds ForTheLastMessage{300};
        if (!m_thread.joinable()) return true;
        m_work.reset();
        m_finished.wait_for(milliseconds(g_times.close + 100));
        loop.stop();
        if (m_finished.wait_for(ForTheLastMessage) != std::future_status::ready) return false;
        m_thread.join();
        return true;
    }

private:
    asio::executor_work_guard<asio::io_context::executor_type> m_work{loop.get_executor()};
    std::promise<void> m_promise;
    std::future<void> m_finished = m_promise.get_future();
    std::thread m_thread;

    Worker() {
        isStarted = true;
        makeStatics();
        setUp(plain);
        setUp(secure);
        m_thread = std::thread([this] { run(); });
        std::atexit([] {  // for a program that ends without calling endThread()
            if (!get().finish()) std::_Exit(EXIT_FAILURE);
        });
    }

    // The thread may still use TLS and error categories while the program ends. Their static objects are created here, before finish() is registered, so that
    // they are destroyed only after finish() has run.
    static void makeStatics() {
        tzset();  // the library's first log line would otherwise read the environment, which other threads may be changing
        const asio::ssl::context tls(asio::ssl::context::tls);
        namespace ws = websocketpp;
        for (const auto category : {&ws::error::get_category, &ws::transport::error::get_category, &ws::transport::asio::error::get_category,
                                    &ws::transport::asio::socket::get_socket_category, &ws::processor::error::get_processor_category,
                                    &asio::error::get_system_category, &asio::error::get_netdb_category, &asio::error::get_addrinfo_category,
                                    &asio::error::get_misc_category, &asio::error::get_ssl_category, &asio::ssl::error::get_stream_category})
            category();
    }

    template <class Client> void setUp(Client& client) {
        using namespace websocketpp::log;
        client.clear_access_channels(alevel::all);
        client.set_access_channels(alevel::app);
        client.clear_error_channels(elevel::all);
        client.set_error_channels(elevel::warn | elevel::rerror | elevel::fatal);
        client.get_alog().set_ostream(&log);
        client.get_elog().set_ostream(&log);
        client.init_asio(&loop);
    }

    void run() {
        for (;;) {
            try {
                loop.run();
                break;
            } catch (const std::exception& error) { ApLog_Print("wslink: %s\n", error.what()); }
        }
        m_promise.set_value();
    }
};

X509_STORE* systemTrust() {  // the system's trusted certificates, read only once; null: they can't be read
    static X509_STORE* const store = [] {
        X509_STORE* made = X509_STORE_new();
        if (made && X509_STORE_set_default_paths(made) == 1) return made;
        X509_STORE_free(made);
        ApLog_Print("Error in ssl init: could not open the %s\n", TrustStoreName);
        return static_cast<X509_STORE*>(nullptr);
    }();
    return store;
}

bool isLocal(const std::string& host) { return host == "localhost" || host == "127.0.0.1" || host == "::1"; }

std::shared_ptr<asio::ssl::context> makeTlsContext(const std::string& host, const std::string& certificateFile) {
    using asio::ssl::context;
    auto made = std::make_shared<context>(context::tls);
    made->set_options(context::default_workarounds | context::no_sslv3 | context::no_tlsv1 | context::no_tlsv1_1);
    if (isLocal(host)) return made;

    std::error_code error;
    if (!certificateFile.empty()) made->load_verify_file(certificateFile, error);
    if (error) ApLog_Print("Error in ssl init: load store: %s\n", error.message().c_str());
    if (error || certificateFile.empty()) {
        if (X509_STORE* trusted = systemTrust()) SSL_CTX_set1_cert_store(made->native_handle(), trusted);
    }
    made->set_verify_mode(asio::ssl::verify_peer);
    made->set_verify_callback(asio::ssl::host_name_verification(host));
    return made;
}

// The worker's side of a connection. All functions from send() on run on the worker.
template <class Client> class Line final : public Link, public std::enable_shared_from_this<Line<Client>> {
public:
    Line(Client& client, websocketpp::uri_ptr uri, std::string certificateFile)
        : m_client(client), m_uri(std::move(uri)), m_certificateFile(std::move(certificateFile)), m_times(g_times), m_timer(Worker::get().loop) {}

    void lookUp() override {
        std::thread([self = this->shared_from_this()] {
            asio::io_context own;
            std::error_code error;
            const Addresses found = tcp::resolver(own).resolve(self->m_uri->get_host(), self->m_uri->get_port_str(), tcp::resolver::address_configured, error);
            asio::post(Worker::get().loop, [self, error, found] { self->found(error, found); });
        }).detach();
        asio::post(Worker::get().loop, [self = this->shared_from_this()] {
            if (self->m_phase == Phase::LookUp) self->after(self->m_times.lookUp, [self] { self->lookUpLate(); });
        });
    }

    void send(std::string text, websocketpp::frame::opcode::value kind) override {
        if (m_connection && m_connection->get_buffered_amount() > MostUnsent) hangUp("nothing is read");
        if (m_connection) m_connection->send(text, kind);  // errors are ignored here, because the end of the connection is reported separately
    }

    void leave() override {
        if (!m_connection) return end();
        goOn();  // reading may be paused, but the peer's answer must be read
        std::error_code error;
        m_connection->close(websocketpp::close::status::normal, "", error);
        if (error) return cut();  // the connection is not open yet, or already closing
        after(m_times.close, [self = this->shared_from_this()] {
            ApLog_Print("wslink: disconnect timed out. Possibly disconnecting while handling an event.\n");
            self->cut();
        });
    }

    void goOn() override {
        if (m_connection) m_connection->goOn();
    }
    void askForAnswer() override {
        std::error_code error;
        if (m_connection) m_connection->ping(AnswerPing, error);
    }

private:
    enum class Phase { LookUp, Connection, Ended };

    Client& m_client;
    const websocketpp::uri_ptr m_uri;
    const std::string m_certificateFile;
    const Times m_times;
    asio::steady_timer m_timer;  // used for the look-up, then for pings, then for closing
    Phase m_phase = Phase::LookUp;
    typename Client::connection_ptr m_connection;
    std::optional<std::string> m_unanswered;  // text of the peer's last ping that arrived during a write and has no answer yet

    template <class F> void after(int time, F action) {
        m_timer.expires_after(milliseconds(time));
        m_timer.async_wait([action = std::move(action)](const std::error_code& cancelled) {
            if (!cancelled) action();
        });
    }

    void end() {
        m_phase = Phase::Ended;
        open = false;
        m_timer.cancel();
        if (m_connection) m_connection->forgetNextRead();
        if (m_connection) m_connection->whenWritten = nullptr;
        m_connection.reset();
    }

    void fail(const std::error_code& error) {
        end();
        tell(EventKind::Error, error.message());
        tell(EventKind::Closed);
    }

    void cut() {  // ends the connection without a closing message
        const auto connection = m_connection;
        end();
        if (!connection) return;
        std::error_code ignored;
        connection->get_raw_socket().close(ignored);
        connection->terminate(make_error_code(websocketpp::error::operation_canceled));
    }

    void found(const std::error_code& error, const Addresses& addresses) {
        if (m_phase != Phase::LookUp || dropped) return;
        m_timer.cancel();
        if (error) return fail(error);
        m_phase = Phase::Connection;
        prepareTls(m_client);
        std::error_code refused;
        m_connection = m_client.get_connection(m_uri, refused);
        if (refused) return fail(refused);
        installHandlers();
        m_client.addresses = addresses;
        m_client.connect(m_connection);
    }

    void lookUpLate() {
        if (m_phase == Phase::LookUp) fail(make_error_code(websocketpp::transport::error::timeout));
    }

    void prepareTls(PlainClient&) {}
    void prepareTls(SecureClient& client) {  // call before `get_connection`, which calls the handler that is set here
        client.set_tls_init_handler([this](websocketpp::connection_hdl) -> std::shared_ptr<asio::ssl::context> {
            try {
                return makeTlsContext(m_uri->get_host(), m_certificateFile);
            } catch (const std::exception& error) {
                ApLog_Print("Error in ssl init: %s\n", error.what());
                return nullptr;
            }
        });
    }

    void installHandlers() {
        using Handle = websocketpp::connection_hdl;
        const auto self = this->shared_from_this();  // keeps this object alive as long as the connection
        m_connection->set_pong_timeout(m_times.pong);
        m_connection->set_open_handler([self](Handle) { self->opened(); });
        m_connection->set_message_handler([self](Handle, typename Client::message_ptr message) {
            if (!self->tellMessage(message->get_payload()) && self->m_connection) self->m_connection->hold();
        });
        m_connection->set_close_handler([self](Handle) {
            namespace code = websocketpp::close::status;
            const auto own = self->m_connection ? self->m_connection->get_local_close_code() : code::blank;
            const auto peers = self->m_connection ? self->m_connection->get_remote_close_code() : code::blank;
            if (peers == code::normal) self->howItEnded = LineEnd::Closed;  // with any other code the server may have given up a slow connection
            if (own == code::message_too_big) self->howItEnded = LineEnd::TooMuch;
            self->end();
            self->tell(EventKind::Closed);
        });
        m_connection->set_fail_handler([self](Handle) {
            if (self->m_connection) self->fail(self->m_connection->get_ec());
        });
        m_connection->set_ping_handler([self](Handle, const std::string& text) { return self->pinged(text); });
        m_connection->whenWritten = [self] { self->answerPing(); };
        m_connection->set_pong_handler([self](Handle, const std::string& text) {
            if (text == AnswerPing) self->answered();
        });
        m_connection->set_pong_timeout_handler([self](Handle, const std::string&) {
            if (!self->m_connection || self->m_connection->isHeld()) return;  // while reading is paused, the answer waits unread
            if (self->m_connection->takeHasRead()) return self->ping();       // on a slow line the answer waits behind a long message
            self->hangUp("ping timeout");
        });
    }

    void opened() {
        if (dropped) return;  // leave() has already been requested
        open = true;
        tell(EventKind::Opened);
        pingLater();
    }

    // True: the library may answer the peer's ping now. False during an unfinished write, since answers would pile up if the peer accepts no data. After the
    // write `answerPing` answers the last ping.
    bool pinged(const std::string& text) {
        if (m_connection) m_connection->takeHasRead();  // a ping must not count as a sign that the peer still reads
        if (m_connection && m_connection->isWriting()) {
            m_unanswered = text;
            return false;
        }
        if (!dropped) pingLater();
        return true;
    }

    void answerPing() {
        std::error_code closing;
        if (m_connection && m_unanswered) m_connection->pong(*std::exchange(m_unanswered, std::nullopt), closing);
    }

    void pingLater() {
        after(m_times.ping, [self = this->shared_from_this()] { self->ping(); });
    }

    void ping() {
        if (!m_connection || dropped) return;
        std::error_code error;
        m_connection->takeHasRead();
        m_connection->ping("", error);
        if (error) {
            tell(EventKind::Error, error.message());
            hangUp("send failed");
        }
        pingLater();
    }

    void hangUp(const char* reason) {
        if (m_connection && m_connection->isWriting()) return cut();  // a closing message would wait behind all unsent data
        std::error_code closingAlready;
        if (m_connection) m_connection->close(websocketpp::close::status::internal_endpoint_error, reason, closingAlready);
    }
};

}  // namespace

void startThread() { Worker::get(); }
void freeLater(std::shared_ptr<void> large) {
    asio::post(Worker::get().loop, [large = std::move(large)] {});
}
bool endThread() { return !Worker::isStarted || Worker::get().finish(); }

static bool holdsBlanks(const std::string& address) {  // true if the address has spaces or control characters, which would break the HTTP request
    return std::any_of(address.begin(), address.end(), [](unsigned char c) { return c <= ' ' || c == 0x7F; });
}

WS::WS(const std::string& address, Notice onOpen, Notice onClose, Reader onMessage, TextNotice onError, const std::string& certificateFile) {
    const auto uri = std::make_shared<websocketpp::uri>(address);
    if (!uri->get_valid() || holdsBlanks(address)) throw std::system_error(make_error_code(websocketpp::error::invalid_uri));
    Worker& worker = Worker::get();
    if (uri->get_secure())
        m_link = std::make_shared<Line<SecureClient>>(worker.secure, uri, certificateFile);
    else
        m_link = std::make_shared<Line<PlainClient>>(worker.plain, uri, certificateFile);
    m_link->onOpen = std::move(onOpen);
    m_link->onClose = std::move(onClose);
    m_link->onMessage = std::move(onMessage);
    m_link->onError = std::move(onError);
    m_link->lookUp();
}

WS::~WS() {
    m_link->dropped = true;
    asio::post(Worker::get().loop, [link = std::move(m_link)] { link->leave(); });
}

void WS::send(std::string text) {
    namespace opcode = websocketpp::frame::opcode;
    const auto kind = text.find('\0') == std::string::npos ? opcode::text : opcode::binary;
    if (!m_link->open) throw websocketpp::exception(make_error_code(websocketpp::error::invalid_state));
    if (kind == opcode::text && !websocketpp::utf8_validator::validate(text)) throw websocketpp::exception(make_error_code(websocketpp::error::invalid_utf8));
    m_link->isAnswerDue = true;
    asio::post(Worker::get().loop, [link = m_link, text = std::move(text), kind]() mutable { link->send(std::move(text), kind); });
}

LineEnd WS::howItEnded() const { return m_link->howItEnded; }

// Waits for the peer's answers to everything that was sent. The peer answers in order, so the answer to one more ping is enough.
static void awaitAnswer(const std::shared_ptr<Link>& link) {
    if (!std::exchange(link->isAnswerDue, false)) return;
    link->await([&link] { return link->open || link->waiting(); });
    link->isAnswered = false;
    asio::post(Worker::get().loop, [link] { link->askForAnswer(); });
    link->await([&link] { return link->isAnswered || !link->open; });
}

void WS::poll() {
    if (g_times.answer) awaitAnswer(m_link);
    if (m_link->waiting() == 0) return;
    std::shared_ptr<Link> link = m_link;  // keeps the link alive, because a callback may destroy this WS
    const auto end = std::chrono::steady_clock::now() + std::max(PollTime, milliseconds(g_times.answer));
    std::size_t left = link->waiting();
    do {
        if (!link->deliver(link->first())) continue;
        freeLater(std::make_shared<Event>(link->take()));
        --left;
    } while (left > 0 && !link->dropped && std::chrono::steady_clock::now() < end);
    if (link->dropped) return freeLater(std::move(link));
    if (link->hasRoomAgain()) asio::post(Worker::get().loop, [link] { link->goOn(); });
}

}  // namespace wslink
