// Tests the program's WebSocket connections. Compiled as C++17, like all source files whose names begin with "ws".
#include "ap/session/ws.h"
#include "tests/ap/session/slow_lookup.h"
#include "tests/ap/session/ws_peer.h"
#include "tests/support/places.h"
#include "tests/support/wait.h"
#include <asio.hpp>
#include <atomic>
#include <chrono>
#include <exception>
#include <fcntl.h>
#include <fstream>
#include <gtest/gtest.h>
#include <iterator>
#include <mutex>
#include <openssl/evp.h>
#include <thread>
#include <unistd.h>
#include <vector>

using namespace std::string_literals;
using std::chrono::milliseconds;

namespace {

// Adapts a plain notice to a `Reader`, which takes a text and returns a task. The Reader itself
// can run on a thread other than the one that polls, so it only copies the text; `take` runs when
// `poll` runs the task. The task returns true, meaning that the message is finished after one
// call.
wslink::WS::Reader inPoll(wslink::WS::TextNotice take) {
    return [take](const std::string& text) { return [take, text] { return take(text), true; }; };
}

// The client's callbacks run within `poll`, on the test's own thread, so `saw` needs no lock,
// unlike `peerSaw`. `ws` is a member and therefore outlives a peer declared in a test body, unless
// the test resets it.
class Socket : public testing::Test {
protected:
    std::mutex lock;
    std::vector<std::string> peerSaw;  // events of the peer, which its thread adds: hold `lock` to read them
    std::vector<std::string> saw;
    std::unique_ptr<wslink::WS> ws;

    // The times are global. Without this, the short limits of one test would apply to the next.
    void TearDown() override { wslink::g_times = {}; }

    // Writes each event as one line of text, so that a test can compare it as a whole. A close
    // with code 1000 and no reason becomes "close 1000 ", with the space at the end.
    WsPeer::Events events() {
        const auto note = [this](std::string what) {
            const std::lock_guard<std::mutex> guard(lock);
            peerSaw.push_back(std::move(what));
        };
        return {[note](int) { note("open"); }, [note](int, const std::string& text, bool binary) { note((binary ? "binary " : "text ") + text); },
                [note](int, int code, const std::string& reason) { note("close " + std::to_string(code) + " " + reason); }};
    }

    // The new connection is constructed before the assignment destroys the old one. If the
    // constructor throws, `ws` still holds the old connection, but `saw` is already empty.
    void connect(const std::string& address, const std::string& certificateFile = "") {
        saw.clear();
        ws = std::make_unique<wslink::WS>(
            address, [this] { saw.push_back("open"); }, [this] { saw.push_back("close"); },
            inPoll([this](const std::string& text) { saw.push_back("text " + text); }), [this](const std::string& text) { saw.push_back("error " + text); },
            certificateFile);
    }

    // Polls before each check, as the program would in each frame. `ws` is tested every time
    // because a callback may have destroyed it during the last poll.
    template <class Done> bool until(Done done) {
        return Wait_Until([&] {
            if (ws) ws->poll();
            return done();
        });
    }
    // Looks at the last event alone. Wait for the event that ends a sequence and then compare the
    // whole of `saw`; an earlier one can be missed if a single poll delivers several.
    bool untilSaw(const std::string& what) {
        return until([&] { return !saw.empty() && saw.back() == what; });
    }
    bool untilPeerSaw(const std::string& what) {
        return until([&] {
            const std::lock_guard<std::mutex> guard(lock);
            return !peerSaw.empty() && peerSaw.back() == what;
        });
    }
};

// After the handshake this peer reads nothing. It sends pings as fast as possible; if `isSlow` is set, one very slow message comes first.
class DeafPeer {
public:
    // The thread is the last member, so the loop and the acceptor exist before `run` uses them.
    // The socket is already listening when the constructor returns, and `address` can be called at
    // once.
    explicit DeafPeer(bool isSlow = false) : m_isSlow(isSlow), m_acceptor(m_loop, {asio::ip::address_v4::loopback(), 0}), m_thread([this] { run(); }) {}
    // The fixture's `ws` outlives a peer that is local to a test. Such a test must call
    // `ws.reset()` before it ends, or this could wait for a client that is still connected.
    ~DeafPeer() { m_thread.join(); }  // waits until the client has closed the connection
    std::string address() const { return "ws://127.0.0.1:" + std::to_string(m_acceptor.local_endpoint().port()); }

private:
    const bool m_isSlow;
    asio::io_context m_loop;
    asio::ip::tcp::acceptor m_acceptor;
    std::thread m_thread;

    // Computes the answer that the WebSocket handshake (RFC 6455) demands: the client's key and a
    // fixed GUID, hashed with SHA-1 and encoded as Base64. The 20 bytes of the hash become 28
    // characters and a final zero, so 64 bytes are enough.
    static std::string answerTo(const std::string& request) {
        const std::string name = "Sec-WebSocket-Key: ";
        const std::size_t key = request.find(name) + name.size();
        const std::string text = request.substr(key, request.find('\r', key) - key) + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
        unsigned char digest[EVP_MAX_MD_SIZE], encoded[64];
        unsigned int size = 0;
        EVP_Digest(text.data(), text.size(), digest, &size, EVP_sha1(), nullptr);
        EVP_EncodeBlock(encoded, digest, static_cast<int>(size));
        return "HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Accept: " +
               std::string(reinterpret_cast<char*>(encoded)) + "\r\n\r\n";
    }

    void run() {
        asio::ip::tcp::socket socket(m_loop);
        m_acceptor.accept(socket);
        std::string request;
        asio::read_until(socket, asio::dynamic_buffer(request), "\r\n\r\n");
        asio::write(socket, asio::buffer(answerTo(request)));
        // Serves as both the length byte of a frame and the number of bytes after it. It must stay
        // below 126, because 126 and 127 announce a longer length field, and a ping may carry at
        // most 125 bytes.
        constexpr char Size = 100;
        if (m_isSlow) {
            // 0x81 is the header of a complete text message in one frame. The client thus knows
            // that 100 bytes follow, but they arrive singly, 10 ms apart, and take at least a
            // second.
            asio::write(socket, asio::buffer("\x81"s + Size));
            for (int i = 0; i < Size; ++i) {
                asio::write(socket, asio::buffer("x"s));
                std::this_thread::sleep_for(milliseconds(10));
            }
        }
        std::string pings;
        // 0x89 is the header of a ping. A hundred pings of 102 bytes each go out in one write of
        // 10,200 bytes.
        for (int i = 0; i < 100; ++i) pings += "\x89" + std::string(1, Size) + std::string(Size, 'x');
        // A failed write is the normal way out of this loop: it happens once the client has
        // dropped the connection, and it lets the destructor's join return.
        std::error_code ended;
        while (!ended) asio::write(socket, asio::buffer(pings), ended);
    }
};

std::string at(const char* scheme, const char* host, const WsPeer& peer) { return std::string(scheme) + host + ":" + std::to_string(peer.port()); }

}  // namespace

TEST_F(Socket, CarriesMessagesBothWaysAndTellsTheEnd) {
    WsPeer peer(events());
    connect(at("ws://", "127.0.0.1", peer));
    EXPECT_THROW(ws->send("too early"), std::exception);
    ASSERT_TRUE(untilPeerSaw("open"));
    ASSERT_TRUE(untilSaw("open"));
    ws->send("grün");
    ASSERT_TRUE(untilPeerSaw("text grün"));
    // A zero byte makes the client send a binary message instead of a text. The suffix `s` keeps
    // the zero; a plain literal would end at "a".
    ws->send("a\0b"s);
    ASSERT_TRUE(untilPeerSaw("binary a\0b"s));
    // Text messages must be UTF-8, in which the byte 0xFF can't occur.
    EXPECT_THROW(ws->send("\xFF"), std::exception);
    peer.send(1, "one");
    peer.send(1, "two");
    peer.close(1, 1001, "bye");
    ASSERT_TRUE(untilSaw("close"));
    // Both texts were sent before the peer closed, so they must be delivered before "close", and
    // in their order.
    EXPECT_EQ(saw, (std::vector<std::string>{"open", "text one", "text two", "close"}));
    EXPECT_THROW(ws->send("too late"), std::exception);

    // A bad address is reported by the constructor at once and not later through the error
    // callback.
    EXPECT_THROW(connect("no address"), std::exception);
    EXPECT_THROW(connect(at("ws://", "127.0.0.1", peer) + "/ and more\r\nwords"), std::exception);
}

TEST_F(Socket, NobodyIsCalledOutsidePollAndACallbackMayDestroyIt) {
    WsPeer peer(events());
    connect(at("ws://", "127.0.0.1", peer));
    // Calls `Wait_Until` directly, because `until` would poll and so permit the callbacks whose
    // absence is checked here.
    ASSERT_TRUE(Wait_Until([this] {
        const std::lock_guard<std::mutex> guard(lock);
        return !peerSaw.empty();
    }));
    std::this_thread::sleep_for(milliseconds(20));
    EXPECT_TRUE(saw.empty());
    ws.reset();
    ASSERT_TRUE(untilPeerSaw("close 1000 "));

    int messages = 0;
    ws = std::make_unique<wslink::WS>(
        at("ws://", "127.0.0.1", peer), nullptr, [&] { ADD_FAILURE() << "called after its end"; }, inPoll([&](const std::string&) {
            // Destroys the connection from inside its own `poll`. The other two messages must then
            // be dropped and the close callback must stay silent, so `messages` ends at 1.
            ++messages;
            ws.reset();
        }),
        nullptr, "");
    ASSERT_TRUE(untilPeerSaw("open"));  // the second connection is open; the last event before was the first connection's close
    // Sends three messages, all to connection 2, the second that this peer has accepted.
    for (int line : {2, 2, 2}) peer.send(line, "x");
    ASSERT_TRUE(until([&] { return !ws; }));
    EXPECT_EQ(messages, 1);
    EXPECT_TRUE(untilPeerSaw("close 1000 "));
}

TEST_F(Socket, ChecksCertificateAndHostNameExceptOnThisMachine) {
    const PeerCertificate own = PeerCertificate_Make();
    const ScratchFolder folder;
    const std::string trusted = folder / "trusted.pem";
    // The temporary stream closes the file at the end of this statement, so the certificate is on
    // disk before a client reads it.
    std::ofstream(trusted) << own.certificate;

    const struct {
        const char* host;
        std::string trust;
        bool opens;
    } cases[] = {
        {"localhost", "", true},         // certificates aren't checked for localhost
        {"127.0.0.2", trusted, true},    // the certificate names this address
        {"127.0.0.2", "", false},        // the system doesn't trust the signer
        {"127.0.0.3", trusted, false},   // trusted, but made for another address
        {"127.0.0.2", "missing", false}  // no such file: uses the system's certificates
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.host + (" " + c.trust));
        // The peer must listen on the address that the client will use; for "localhost" that is
        // 127.0.0.1. `std::string` makes this a comparison of texts, not of pointers.
        WsPeer peer(events(), 0, &own, c.host == std::string("localhost") ? "127.0.0.1" : c.host);
        connect(at("wss://", c.host, peer), c.trust);
        if (c.opens) {
            ASSERT_TRUE(untilSaw("open"));
            peer.send(1, "private");
            continue;
        }
        ASSERT_TRUE(untilSaw("close"));
        // There must be no "open" before the error: the program must not take an unchecked
        // connection for a usable one.
        EXPECT_EQ(saw, (std::vector<std::string>{"error TLS handshake failed", "close"}));
    }
}

TEST_F(Socket, AHangingLookUpHoldsNobody) {
    const WsPeer peer(events());
    StuckLookups stuck;
    // Lets the client give up while the look-up is still stuck. The look-up itself isn't ended by
    // this and is still counted below.
    wslink::g_times.lookUp = 30;
    connect("ws://nowhere.stuck:1");
    ASSERT_TRUE(until([&] { return stuck.waiting() == 1; }));
    ASSERT_TRUE(untilSaw("close"));
    EXPECT_EQ(saw.size(), 2u);  // an error, and then the end of the connection

    wslink::g_times = {};
    connect("ws://nowhere.stuck:1");  // this connection is destroyed while its look-up is waiting
    ASSERT_TRUE(until([&] { return stuck.waiting() == 2; }));
    // Replaces the connection whose look-up hangs. "localhost" is a name too, and it must open
    // although two look-ups are still waiting, as the last check confirms.
    connect(at("ws://", "localhost", peer));
    EXPECT_TRUE(untilSaw("open"));
    EXPECT_EQ(stuck.waiting(), 2);
}

TEST_F(Socket, HangsUpOnAPeerThatAnswersNoPing) {
    WsPeer peer(events());
    wslink::g_times.ping = 700;
    wslink::g_times.pong = 600;
    connect(at("ws://", "127.0.0.1", peer));
    ASSERT_TRUE(untilSaw("open"));
    // Nobody polls during this time, so pings and their answers must work without `poll`. The
    // first ping is due after 700 ms and the second at about 1400 ms.
    std::this_thread::sleep_for(milliseconds(1700));  // time for two pings and their answers
    ws->poll();
    ASSERT_EQ(saw.size(), 1u);

    peer.freeze();
    // At worst the next ping is due after 700 ms and its answer 600 ms later. These 1300 ms fit
    // well into 2200 ms, so the client has given up before the peer thaws and reads the reason.
    std::this_thread::sleep_for(milliseconds(2200));
    peer.thaw();
    EXPECT_TRUE(untilPeerSaw("close 1011 ping timeout"));
    EXPECT_TRUE(untilSaw("close"));
}

TEST_F(Socket, TheOwnPingWaitsForThePeersPings) {
    std::atomic<int> pings = 0;
    WsPeer::Events watched = events();
    watched.pinged = [&pings] { ++pings; };
    WsPeer peer(watched);
    wslink::g_times.ping = 1500;
    connect(at("ws://", "127.0.0.1", peer));
    ASSERT_TRUE(untilSaw("open"));
    // 45 pings at 40 ms each take at least 1800 ms, longer than the 1500 ms after which the client
    // would send its own ping. Each arriving ping must start that time anew, so the peer counts
    // none.
    for (int i = 0; i < 45; ++i) {
        peer.ping(1);
        std::this_thread::sleep_for(milliseconds(40));
    }
    ws->poll();
    EXPECT_EQ(saw.size(), 1u);
    EXPECT_EQ(pings, 0);
}

// In contrast to the peer above, this one doesn't read the client's answers. Its flood of pings
// must not keep the connection alive.
TEST_F(Socket, HangsUpOnAPeerThatOnlyPings) {
    DeafPeer peer;
    wslink::g_times.ping = wslink::g_times.pong = 100;
    connect(peer.address());
    EXPECT_TRUE(untilSaw("close"));
    EXPECT_EQ(saw.front(), "open");
    ws.reset();
}

// The message takes at least a second, ten times the limits set here. Its bytes must count as a
// sign of life even before it is complete.
TEST_F(Socket, WaitsForASlowMessage) {
    wslink::g_times.ping = wslink::g_times.pong = 100;
    const DeafPeer peer(true);
    connect(peer.address());
    EXPECT_TRUE(untilSaw("text " + std::string(100, 'x')));
    ws.reset();
}

TEST_F(Socket, LeavesADeadPeerBehind) {
    WsPeer peer(events());
    wslink::g_times.close = 20;
    connect(at("ws://", "127.0.0.1", peer));
    ASSERT_TRUE(untilSaw("open"));
    peer.freeze();
    const ScratchFolder folder;
    // Redirects the file descriptor itself, so the client's message is caught whichever way it is
    // written. `console` keeps the old target for restoring it.
    const int console = dup(STDERR_FILENO), file = open((folder / "said").c_str(), O_CREAT | O_WRONLY | O_CLOEXEC, 0600);
    dup2(file, STDERR_FILENO);
    ws.reset();
    // The frozen peer doesn't answer the closing message, so the time limit of 20 must run out.
    // The file is read repeatedly, since the report may come after `reset` has returned.
    const bool isTold = Wait_Until([&] {
        std::ifstream said(folder / "said");
        return std::string(std::istreambuf_iterator<char>(said), {}).find("wslink: disconnect timed out.") != std::string::npos;
    });
    dup2(console, STDERR_FILENO);
    close(console);
    close(file);
    EXPECT_TRUE(isTold);
    peer.thaw();
}

TEST_F(Socket, AMessageThatTakesLongGoesOnInTheNextFrame) {
    constexpr int Parts = 100;
    WsPeer peer(events());
    int taken = 0;
    std::vector<std::string> done;
    ws = std::make_unique<wslink::WS>(
        at("ws://", "127.0.0.1", peer), nullptr, nullptr,
        [&](const std::string& text) {
            return [&, text] {
                std::this_thread::sleep_for(milliseconds(1));
                // A task that returns false is called again later. `taken` counts over both
                // messages: calls 1 to 100 belong to "one" and 101 to 200 to "two", provided that
                // the second waits for the first.
                if (++taken % Parts) return false;
                done.push_back(text);
                return true;
            };
        },
        nullptr, "");
    ASSERT_TRUE(untilPeerSaw("open"));
    peer.send(1, "one");
    peer.send(1, "two");
    ASSERT_TRUE(until([&] { return taken > 0; }));
    // `until` stops after the first poll that ran the task. Had that poll stayed until the message
    // was finished, `taken` would be at least 100.
    EXPECT_LT(taken, Parts / 2);
    ASSERT_TRUE(until([&] { return done.size() == 2; }));
    EXPECT_EQ(done, (std::vector<std::string>{"one", "two"}));
}

TEST_F(Socket, TheProgramsEndWaitsForNoMessageThatIsStillRead) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");  // EXPECT_EXIT then uses a new process, in which no thread has been started yet
    const auto endWhileReading = [this] {
        WsPeer peer(events());
        std::atomic<bool> isReading{false};
        ws = std::make_unique<wslink::WS>(
            at("ws://", "127.0.0.1", peer), nullptr, nullptr,
            [&](const std::string&) -> wslink::WS::Task {
                isReading = true;
                // This loop is in the Reader itself, not in a task, and it starts without a poll.
                // So it occupies the client's background work and can't be finished by anyone.
                for (;;) std::this_thread::sleep_for(milliseconds(100));
            },
            nullptr, "");
        untilPeerSaw("open");
        peer.send(1, "endless");
        Wait_Until([&] { return isReading.load(); });
        ws.reset();
        // Code 7 means that `endThread` returned false instead of waiting for the endless Reader.
        // `_Exit` skips destructors, as that Reader still uses local variables of this function.
        std::_Exit(wslink::endThread() ? 1 : 7);
    };
    EXPECT_EXIT(endWhileReading(), testing::ExitedWithCode(7), "");
}

// The client needs a millisecond for each message, while the peer sends as fast as possible.
TEST_F(Socket, AFloodTakesOnlyItsShareOfAFrameAndWaitsAtThePeer) {
    constexpr std::size_t Size = 256 << 10, Messages = 160;  // together 40 MiB
    WsPeer peer(events());
    std::size_t taken = 0;
    bool closed = false;
    const auto flood = [&](int line) {
        taken = 0;
        ws = std::make_unique<wslink::WS>(
            at("ws://", "127.0.0.1", peer), nullptr, [&] { closed = true; }, inPoll([&](const std::string&) {
                ++taken;
                std::this_thread::sleep_for(milliseconds(1));
            }),
            nullptr, "");
        EXPECT_TRUE(untilPeerSaw("open"));
        for (std::size_t i = 0; i < Messages; ++i) peer.send(line, std::string(Size, 'x'));
        std::this_thread::sleep_for(milliseconds(1500));  // nobody polls meanwhile
        ws->poll();
        // At a millisecond for each message, one poll must stop after fewer than 20, although 1500
        // ms of messages had time to gather.
        EXPECT_LT(taken, 20u);
    };
    flood(1);
    EXPECT_TRUE(until([&] { return taken == Messages; }));
    flood(2);
    peer.cut(2);
    EXPECT_TRUE(until([&] { return closed; }));
    // Had the client stored the whole flood, all 160 messages would survive the cut. Fewer than
    // 120 show that a good part was still waiting at the peer.
    EXPECT_LT(taken, Messages * 3 / 4);
}
