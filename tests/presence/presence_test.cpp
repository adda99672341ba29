// Tests the thread that communicates with Discord.
#include "presence/presence_client.h"

#include "presence/presence_frames.h"
#include "tests/support/places.h"
#include "tests/support/wait.h"

#include <cstring>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>
#include <poll.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

using namespace std::chrono_literals;
using nlohmann::json;

namespace {
constexpr const char *Ready = R"({"cmd":"DISPATCH","evt":"READY","data":{"v":1}})", *Id = "12345678901234567890";

// Plays the part of Discord for a client with short waits. listen() offers the socket, answer()
// accepts the client and replies to its first message, hear() and say() exchange single messages,
// and hangUp() ends the connection. The client works in a thread of its own, so its status is
// waited for and not read just once.
class Presence : public testing::Test {
protected:
    ScratchFolder folder;
    int listener = -1, caller = -1;
    PresenceClient client{{.firstRetry = 20ms, .laterRetry = 40ms, .updateInterval = 500ms, .poll = 10ms}};

    Presence() {
        // These could lead the client to a folder outside the test.
        for (const char* variable : {"TMPDIR", "TMP", "TEMP"}) unsetenv(variable);
        setenv("XDG_RUNTIME_DIR", folder.path().c_str(), 1);
    }
    // Closes the sockets first, so that a client that still waits for an answer sees the end of
    // the connection and can stop.
    ~Presence() override {
        hangUp();
        close(listener);
        client.stop(5s);
        unsetenv("XDG_RUNTIME_DIR");
    }

    void listen() {
        sockaddr_un address = {AF_UNIX, {}};
        // The number is not 0, so the client has to try several names.
        std::strcpy(address.sun_path, (folder / "discord-ipc-3").c_str());
        listener = ::socket(AF_UNIX, SOCK_STREAM, 0);
        ASSERT_EQ(bind(listener, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
        ASSERT_EQ(::listen(listener, 4), 0);
    }
    static bool isReadable(int handle) {
        pollfd wait = {handle, POLLIN, 0};
        return poll(&wait, 1, 10000) == 1;
    }
    // The handle becomes -1, so a second call closes nothing, not even a new handle that got the
    // old number.
    void hangUp() { close(std::exchange(caller, -1)); }

    struct Said {
        u32 opcode = 99;
        json text;
    };
    // Each message is a header of two words, the opcode and the length in bytes, followed by JSON.
    // If no header arrives, the opcode stays 99; broken JSON gives a discarded value instead of an
    // exception.
    Said hear() {
        u32 header[2] = {};
        if (!isReadable(caller) || recv(caller, header, sizeof header, MSG_WAITALL) != sizeof header) return {};
        std::string text(header[1], '\0');
        if (header[1]) recv(caller, text.data(), text.size(), MSG_WAITALL);
        return {header[0], json::parse(text, nullptr, false)};
    }
    // A given length replaces the true one in the header, so a test can announce more than it
    // sends.
    void say(u32 opcode, const std::string& text, u32 length = ~0u) {
        const u32 header[2] = {opcode, length == ~0u ? u32(text.size()) : length};
        send(caller, header, sizeof header, MSG_NOSIGNAL);
        send(caller, text.data(), text.size(), MSG_NOSIGNAL);
    }
    void answer(const char* text = Ready, u32 opcode = 1) {
        ASSERT_TRUE(isReadable(listener));
        caller = accept(listener, nullptr, nullptr);
        EXPECT_EQ(hear().text, json({{"client_id", Id}, {"v", 1}}));
        say(opcode, text);
    }
    void expect(RichPresenceStatus status) {
        Wait_Until([&] { return client.status() == status; });
        EXPECT_EQ(int(client.status()), int(status));
    }
};
}  // namespace

TEST_F(Presence, ShowsTheNewestActivityAndRemovesIt) {
    client.setActivity({"Driftwood Shore", "x", 0});
    listen();
    client.configure(true, Id);
    // Taken before the client can send an activity, so the measured time is at least the one
    // between the two activities.
    const auto begin = std::chrono::steady_clock::now();
    answer();
    expect(RichPresenceStatus::Connected);
    const json first = hear().text;
    EXPECT_EQ(first["cmd"], "SET_ACTIVITY");
    EXPECT_EQ(first["nonce"], "1");
    EXPECT_EQ(first["args"]["pid"], getpid());
    const json& activity = first["args"]["activity"];
    EXPECT_EQ(activity["details"], "Driftwood Shore");
    // The state of one character and the start time 0 are left out.
    EXPECT_FALSE(activity.contains("state") || activity.contains("timestamps")) << activity;
    EXPECT_TRUE(activity["buttons"][0].contains("url"));

    // Both are set within the interval of 500 ms, so the first is never sent.
    client.setActivity({"Loopy Drains, Trophy Race", "Checks: 1/9", 5});
    client.setActivity({"Loopy Drains, Trophy Race", "Checks: 2/9", 5});
    const json second = hear().text["args"]["activity"];
    EXPECT_GE(std::chrono::steady_clock::now() - begin, 500ms) << "not more often than the other program likes";
    EXPECT_EQ(second["state"], "Checks: 2/9") << "the newest wins";
    EXPECT_EQ(second["timestamps"]["start"], 5);

    client.configure(false, Id);
    EXPECT_EQ(hear().text["args"]["activity"], nullptr);
    expect(RichPresenceStatus::Off);
}

TEST_F(Presence, AnswersPingsAndRemembersTheFirstRefusal) {
    listen();
    client.configure(true, Id);
    answer();
    say(3, "\"abc\"");
    const Said pong = hear();
    EXPECT_EQ(pong.opcode, 4u);
    EXPECT_EQ(pong.text, "abc");
    say(1, R"({"evt":"ERROR","data":{"message":"child \"activity\" fails"}})");
    say(1, R"({"evt":"ERROR","data":{"message":"another"}})");
    std::string message;
    Wait_Until([&] { return client.lastError(message) >= 2; });
    // Both refusals are counted, but the text stays that of the first.
    EXPECT_EQ(client.lastError(message), 2u);
    EXPECT_EQ(message, "child \"activity\" fails");
}

TEST_F(Presence, LooksAgainAfterARefusalAndAfterEveryLoss) {
    client.configure(true, Id);
    expect(RichPresenceStatus::NotFound);
    listen();
    answer("{\"code\":4000}", 2);
    expect(RichPresenceStatus::Refused);
    hangUp();
    client.setActivity({"In the main menu", "", 0});
    // Each round needs a new connection, on which the activity must be sent again although it was
    // set just once.
    const auto loses = [this](const std::function<void()>& trouble) {
        answer();
        EXPECT_EQ(hear().text["args"]["activity"]["details"], "In the main menu") << "told anew";
        trouble();
        expect(RichPresenceStatus::NotFound);
        hangUp();
    };
    loses([this] { hangUp(); });
    loses([this] { say(5, ""); });         // an unknown opcode
    loses([this] { say(1, "", 65537); });  // a message that is too long
    loses([this] { say(2, "{}"); });       // Discord announces that it closes the connection
    answer();
    expect(RichPresenceStatus::Connected);
}

TEST_F(Presence, NeverHoldsUpTheProgram) {
    listen();
    client.configure(true, Id);
    ASSERT_TRUE(isReadable(listener));  // the client is connecting, but nobody accepts
    const auto begin = std::chrono::steady_clock::now();
    client.setActivity({"In the main menu", "", 0});
    // Stopping must not wait for the handshake either, which stays unanswered while nobody
    // accepts.
    client.stop(50ms);
    EXPECT_LT(std::chrono::steady_clock::now() - begin, 2500ms) << "the other program may take three seconds for its answer";
}
