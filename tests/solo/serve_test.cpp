// Tests solo rooms, which a server on this computer hosts.
#include "ap/contract/seed.h"
#include "ap/session/session.h"
#include "solo/generate.h"
#include "solo/runtime_events.h"
#include "solo/save_connection.h"
#include "tests/ap/session/scripted_server.h"
#include "tests/solo/solo_place.h"

#include <csignal>
#include <optional>
#include <sstream>
#include <unistd.h>

using Clock = std::chrono::steady_clock;

class SoloServer : public SoloPlace {
protected:
    std::string room;

    // Each test gets a seed of its own. A constructor cannot use ASSERT, so a failed job is
    // reported here and the test itself still runs.
    SoloServer() {
        EXPECT_EQ(finish(Solo_RunListCommand()), SoloJobState::Done) << Solo_GetJobFailureText();
        EXPECT_EQ(finish(SoloGenerate_Generate({.yaml = "solo-runtime/presets/quick.yaml"})), SoloJobState::Done) << Solo_GetJobFailureText();
        room = Solo_GetLastRoomId();
    }
    ~SoloServer() { ApSession_Teardown(); }

    std::string inRoom(const std::string& name) const { return "solo/rooms/" + room + '/' + name; }
    // Polling before each look keeps the session working while the test waits. It returns as soon
    // as the state is seen, so a state that is already there counts at once.
    static bool reaches(SoloSessionState state) {
        return wait([&] {
            ApSession_Poll();
            return Solo_GetState() == state;
        });
    }
    static std::vector<std::string> runtimes() {  // returns the process numbers of the solo runtimes that this test has started
        // Linux lists here the children that the main thread has started, separated by spaces. A
        // child that has ended but was not yet collected has an empty command line, so it is not
        // counted.
        std::istringstream children(WorkFolder::read("/proc/self/task/" + std::to_string(getpid()) + "/children"));
        std::vector<std::string> found;
        for (std::string child; children >> child;)
            if (WorkFolder::read("/proc/" + child + "/cmdline").find("vek_solo.py") != std::string::npos) found.push_back(child);
        return found;
    }
    // Starting itself must succeed, because the failures meant here only show up later, in the
    // state and its text.
    std::string failure() {
        EXPECT_TRUE(SoloServe_Start(room, ""));
        EXPECT_TRUE(reaches(SoloSessionState::Failed)) << int(Solo_GetState());
        return Solo_GetStatusText();
    }
};

TEST_F(SoloServer, IsJoinedStoppedAndStartedAgain) {
    // An id in upper case is refused at once, without a server being started.
    EXPECT_FALSE(SoloServe_Start("0123456789ABCDEF", ""));
    // The second round proves that stopping leaves nothing behind that would block the same room.
    for (int i = 0; i < 2; ++i) {
        ASSERT_TRUE(SoloServe_Start(room, "Player"));
        ASSERT_TRUE(reaches(SoloSessionState::Connected)) << Solo_GetStatusText();
        EXPECT_FALSE(Solo_SetPassword("secret")) << "not while it is served";
        EXPECT_FALSE(SoloRoom_Delete(room));
        Solo_StopSession();
        ASSERT_TRUE(reaches(SoloSessionState::Idle));
        EXPECT_FALSE(std::filesystem::exists(inRoom("session.lock")));
    }
    EXPECT_EQ(Solo_GetStatusText(), "");
}

// Other users of the computer can usually read the arguments of a process.
TEST_F(SoloServer, KeepsItsPasswordOutOfItsArguments) {
    // The password begins like an option and contains a space, quotes and a letter outside ASCII,
    // so it only arrives whole if nothing on its way interprets it.
    const std::string password = "--\xC3\xA4 'swordfish'";
    ASSERT_TRUE(Solo_SetPassword(password));
    ASSERT_TRUE(SoloServe_Start(room, "Player"));
    // The result is kept and checked without ending the test, so the server is still stopped and
    // the password set back below.
    const bool isJoined = reaches(SoloSessionState::Connected);
    EXPECT_TRUE(isJoined) << Solo_GetStatusText();
    EXPECT_EQ(g_session.line.password, password);
    const std::vector<std::string> servers = runtimes();
    EXPECT_EQ(servers.size(), 1u);
    // Only the plain word is searched for, because quoting could change the characters around it.
    for (const std::string& server : servers) EXPECT_EQ(WorkFolder::read("/proc/" + server + "/cmdline").find("swordfish"), std::string::npos);
    Solo_StopSession();
    EXPECT_TRUE(reaches(SoloSessionState::Idle)) << "what follows on the same pipe reaches the runtime";
    // The password can be changed again now that the room is idle, unlike while it is served.
    EXPECT_TRUE(Solo_SetPassword(""));
}

TEST_F(SoloServer, IsRefusedWhenItIsNotWhatWasAskedFor) {
    // Each text makes the runtime answer with one wrong value. A player count of 2 alone
    // contradicts the list of players. With two players listed as well, the count is right and the
    // player number is what fails.
    const std::pair<const char*, const char*> cases[] = {
        {R"(serve:room_id="another")", "The solo runtime opened a different room or player."},
        {"serve:port=38300", "The solo runtime chose a port outside its range."},
        {"serve:port=38321", "The solo runtime chose a port outside its range."},
        {"serve:player_count=2", "The solo runtime returned an incomplete player list."},
        {R"(serve:player_count=2;serve:slots=[{"name":"Ann","slot_id":1},{"name":"Bob","slot_id":2}])", "The solo runtime returned a different player number."},
        {"serve:player_count=0", "The solo runtime returned invalid player information."},
        {"serve:slot_id=0", "The solo runtime returned invalid player information."},
        {R"(serve:seed_name="another")", "Another program is using port"},
        {R"(serve:password="wrong")", "The client refused this room"},
        {"serve:crash", "The solo server stopped. Resume the seed to start it again."},
        {"serve:error=runtime=gone", "Solo runtime is damaged. Reinstall or update the client."}};
    for (const auto& [how, text] : cases) {
        // Some messages go on after the part given here, so only their beginning is compared.
        misbehave(how);
        EXPECT_TRUE(failure().starts_with(text)) << how << ": " << Solo_GetStatusText();
    }
    misbehave("");
    // The old journal has no player number in its name and would have to be moved to the name of
    // the new one. If both exist, neither may be overwritten, so joining fails and both keep their
    // lines.
    WorkFolder::write(inRoom("checks.journal"), "1\n");
    WorkFolder::write(inRoom("checks-1.journal"), "2\n");
    EXPECT_EQ(failure(), "Both old and new check journals exist. Keep both for recovery.");
    EXPECT_EQ(WorkFolder::read(inRoom("checks.journal")) + WorkFolder::read(inRoom("checks-1.journal")), "1\n2\n");
}

TEST_F(SoloServer, IsNotJoinedWhenTheOldJournalCannotBeMoved) {
    constexpr uid_t Nobody = 65534;
    WorkFolder::write(inRoom("checks.journal"), "1\n");
    // The server starts with full rights. They are given up only afterwards, so what fails is
    // moving the journal.
    ASSERT_TRUE(SoloServe_Start(room, ""));
    // Only the effective user changes. The real one remains root, which is what allows the way
    // back.
    if (seteuid(Nobody) != 0) GTEST_SKIP() << "only root can give up his rights for a while";
    const bool hasFailed = reaches(SoloSessionState::Failed);
    // The rights return before anything else is checked, because the rest of the test and its
    // cleanup need them.
    ASSERT_EQ(seteuid(0), 0);
    EXPECT_TRUE(hasFailed);
    EXPECT_EQ(Solo_GetStatusText(), "Could not migrate the saved checks for this player.");
    EXPECT_EQ(WorkFolder::read(inRoom("checks.journal")), "1\n");
}

TEST_F(SoloServer, IsKilledWhenItDoesNotListen) {
    misbehave("serve:deaf");
    ASSERT_TRUE(SoloServe_Start(room, ""));
    ASSERT_TRUE(reaches(SoloSessionState::Connected)) << Solo_GetStatusText();
    const auto start = Clock::now();
    Solo_StopSession();
    ASSERT_TRUE(reaches(SoloSessionState::Idle));
    const auto took = Clock::now() - start;
    // The server gets at least five seconds to end by itself before it is killed. The upper limit
    // shows that the wait does end.
    EXPECT_GE(took, std::chrono::seconds(5));
    EXPECT_LT(took, std::chrono::seconds(20));
    EXPECT_FALSE(std::filesystem::exists(inRoom("session.lock"))) << "or the seed could not be deleted";
}

TEST_F(SoloServer, IsWaitedForWhileAnotherGameStillHasTheRoom) {
    misbehave("serve:error=running=This room is already being served.");
    const auto start = Clock::now();
    EXPECT_EQ(failure(), "This room is already being served.");
    // A room that is still being served is tried again before it counts as failed: three waits of
    // 1200 ms make at least 3.6 seconds.
    EXPECT_GE(Clock::now() - start, std::chrono::milliseconds(3 * 1200));
}

TEST_F(SoloServer, EndsBeforeTheNextOneBegins) {
    const std::string one = R"(["Player")";
    std::string file = WorkFolder::read(inRoom("room.json"));
    // The new name goes right behind the first, so the list begins with "Player", "Ann" and the
    // room has two players.
    WorkFolder::write(inRoom("room.json"), file.insert(file.find(one) + one.size(), R"(, "Ann")"));
    ASSERT_TRUE(SoloServe_Start(room, ""));
    ASSERT_TRUE(reaches(SoloSessionState::Connected)) << Solo_GetStatusText();
    // Starting for another player is allowed while the first server still runs. The state is
    // Starting at once, although the old server has to end first.
    ASSERT_TRUE(SoloServe_Start(room, "Ann"));
    EXPECT_EQ(Solo_GetState(), SoloSessionState::Starting);
    EXPECT_TRUE(reaches(SoloSessionState::Connected)) << Solo_GetStatusText();
    EXPECT_EQ(ApSession_GetSlotName(), "Ann");
    ASSERT_TRUE(SoloServe_Start(room, ""));
    // Stopping also drops a start that is still waiting for the old server to end.
    Solo_StopSession();
    EXPECT_TRUE(reaches(SoloSessionState::Idle)) << "nothing begins after that";
}

TEST_F(SoloServer, CanBeJoinedAgainAfterLeaving) {
    ASSERT_TRUE(SoloServe_Start(room, ""));
    ASSERT_TRUE(reaches(SoloSessionState::Connected)) << Solo_GetStatusText();
    // This leaves the session but not the server. The next start finds it running, so the state is
    // Connecting and not Starting.
    ApSession_Teardown();
    ASSERT_TRUE(SoloServe_Start(room, ""));
    EXPECT_EQ(Solo_GetState(), SoloSessionState::Connecting);
    EXPECT_TRUE(reaches(SoloSessionState::Connected)) << Solo_GetStatusText();
}

// Another program gets the killed server's port before the restart.
TEST_F(SoloServer, LeavesItsSeedWhenItDiesAndComesBackOnAnotherPort) {
    ASSERT_TRUE(SoloServe_Start(room, ""));
    ASSERT_TRUE(reaches(SoloSessionState::Connected)) << Solo_GetStatusText();
    const std::string before = g_session.line.client->uri();
    // Any location that is still missing will do. Its check is sent while no server runs and must
    // reach the next one.
    const i64 won = *g_session.line.client->missingLocations().begin();
    const auto killServer = [] {
        for (const std::string& server : runtimes()) kill(std::stoi(server), SIGKILL);
        return reaches(SoloSessionState::Starting);
    };
    ASSERT_TRUE(killServer());
    // The seed stays bound between two servers, so the game goes on and the check is accepted and
    // waits.
    EXPECT_TRUE(ContentPlan_IsBound());
    EXPECT_TRUE(ApSession_SendCheck(won));

    ScriptedRoom strange;
    strange.packages["Archipelago"] = strange.packages["Velocity Edge Karts"] = {{"checksum", "none"}};
    std::optional<ScriptedServer> thief;
    ASSERT_TRUE(Wait_Until([&] {
        // The constructor throws as long as the port is taken, which leaves the optional empty,
        // and the next look tries again. The port is what follows the last colon of the old
        // address.
        try {
            thief.emplace(strange, std::stoi(before.substr(before.rfind(':') + 1)));
        } catch (const std::exception&) {}  // the port is still used by the old server
        return thief.has_value();
    }));
    const auto hasCheck = [] {
        ApSession_Poll();
        return ApSession_CountWaitingChecks() == 0;
    };
    ASSERT_TRUE(reaches(SoloSessionState::Connected)) << Solo_GetStatusText();
    // The thief holds the old port, so the new server must have chosen another one and the client
    // must have followed it.
    EXPECT_NE(g_session.line.client->uri(), before);
    EXPECT_TRUE(wait(hasCheck));

    // With the one above, these are three deaths that the server comes back from. The fourth one
    // is final.
    for (int i = 0; i < 2; ++i) ASSERT_TRUE(killServer() && reaches(SoloSessionState::Connected));
    for (const std::string& server : runtimes()) kill(std::stoi(server), SIGKILL);
    ASSERT_TRUE(reaches(SoloSessionState::Failed)) << "one that dies again and again";
    EXPECT_EQ(Solo_GetStatusText(), "The solo server stopped. Resume the seed to start it again.");
    EXPECT_TRUE(ContentPlan_IsBound());
    // A start by the player works even after that, and the check from the beginning is still known
    // to the room.
    ASSERT_TRUE(SoloServe_Start(room, ""));
    ASSERT_TRUE(reaches(SoloSessionState::Connected)) << Solo_GetStatusText();
    EXPECT_TRUE(wait([won] {
        ApSession_Poll();
        return ApSession_IsLocationChecked(won);
    }));
}

TEST_F(SoloServer, IsNotTakenForTheRoomThatWasPlayedBefore) {
    const auto hasFailed = [] {
        ApSession_Poll();
        return SaveConnection_HasFailed();
    };
    // Nothing answers at this port, so the failure of an earlier room is on record before the solo
    // room is chosen.
    ApSession_Reconnect("ws://127.0.0.1:1", "Player", "");
    ASSERT_TRUE(wait(hasFailed));
    SaveRoomRecord record{};
    record.kind = SaveRoomKind::Solo;
    // Copying adds no closing zero. The record is zeroed and its last byte is left out, so the id
    // ends properly.
    room.copy(record.room_id, sizeof record.room_id - 1);
    SaveConnection_Choose(1, record);
    ASSERT_EQ(ApSession_ConnectFromSave(1), SaveConnection::Started);
    // The old failure must be gone as soon as the new connection starts, or it would be taken for
    // a failure of the solo room.
    EXPECT_FALSE(SaveConnection_HasFailed());
    EXPECT_TRUE(reaches(SoloSessionState::Connected)) << Solo_GetStatusText();
    SaveConnection_Leave();
}

TEST_F(SoloServer, GivesWayToAnyOtherRoom) {
    ASSERT_TRUE(SoloServe_Start(room, ""));
    ASSERT_TRUE(reaches(SoloSessionState::Connected)) << Solo_GetStatusText();
    ApSession_Reconnect("ws://127.0.0.1:1", "Player", "");
    // Connecting elsewhere stops the server without a call to Solo_StopSession.
    EXPECT_EQ(Solo_GetState(), SoloSessionState::Stopping);
    ASSERT_TRUE(reaches(SoloSessionState::Idle));
}
