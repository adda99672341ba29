// Solo rooms, which the solo runtime serves on a port of this computer.
#include "ap/asks.h"
#include "ap/contract/seed.h"
#include "ap/session/ap_session.h"
#include "core/files.h"
#include "core/notice.h"
#include "solo/preparation.h"
#include "solo/publication.h"
#include "solo/runtime_events.h"
#include "solo/runtime_files.h"
#include "solo/runtime_job.h"
#include "solo/runtime_process.h"
#include "solo/save_room.h"

#include <SDL3/SDL_timer.h>
#include <algorithm>
#include <optional>

using nlohmann::json;

namespace {

constexpr i32 FirstPort = 38301, LastPort = 38320;
constexpr u64 LongestStartMs = 30'000, LongestJoinMs = 20'000, LongestStopMs = 5'000, RetryMs = 1'200;
constexpr int MostRetries = 3;
constexpr const char* SaveAndExit = "/save\n/exit\n";

struct Seat {
    std::string roomId, player;
};

struct Server {
    i32 port = 0;
    std::string seedName, slot, password;
};

struct Session {
    SoloSessionState state = SoloSessionState::Idle;
    Seat seat;
    Server server;
    std::vector<SoloPlayerRecord> players;  // empty in a room with a single player, and before the server is ready for the first time
    std::string statusText;
    u64 since = 0;      // SDL_GetTicks when the server was started or, after that, when joining the room began
    int restarts = 0;   // how often a server that died was restarted; counted anew after a minute of play
    u64 stoppedAt = 0;  // SDL_GetTicks when the server was asked to end; a server that still runs LongestStopMs later is killed
    u64 retryAt = 0;    // SDL_GetTicks of the next attempt to start the server; 0: none
    int retries = 0;
};

Session s_session;
SoloProcess s_process;
std::optional<Seat> s_next;  // room that starts when the current session has ended
std::string s_password;
bool s_isJoining;  // true while `join` connects; other new connections end the session

using State = SoloSessionState;

// A killed or crashed server may have left its room locked.
void endServer() {
    const bool hasTidied = s_process.child.exitCode() == 0;
    SoloProcess_Reset(s_process);
    if (!hasTidied && s_session.server.port) Plat_Remove(Solo_SoloPath("rooms/" + s_session.seat.roomId + "/session.lock"));
}

void askServerToEnd(State withoutServer) {
    if (s_process.child.started() && !s_process.child.exitCode()) {
        s_process.child.write(SaveAndExit);
        s_session.stoppedAt = SDL_GetTicks();
        s_session.state = State::Stopping;
    } else {
        endServer();
        s_session.state = withoutServer;
    }
}

bool isPlayed() { return ApSession_IsPlayed(s_session.server.seedName, s_session.server.slot); }

void fail(const std::string& message) {
    const bool wasPlayed = isPlayed();
    s_session.statusText = message;
    Solo_Log("session failed: " + message);
    ApSession_Rest();  // a loaded seed stays, and new checks wait until the server runs again
    askServerToEnd(State::Failed);
    if (wasPlayed) Notice_Print("[VEK] %s\n", message.c_str());
}

void watchStop() {
    if (!s_process.hasExited && SDL_GetTicks() - s_session.stoppedAt < LongestStopMs) return;
    if (!s_process.hasExited) Solo_Log("server ignored /exit; ending it");
    endServer();
    s_session.state = s_session.statusText.empty() ? State::Idle : State::Failed;
}

// ---- starting the session

// The password goes through a pipe, because every user of this computer can read a program's arguments.
bool launch() {
    const bool isSecret = !s_password.empty();
    std::vector<std::string> arguments = {isSecret ? "serve-secretly" : "serve", "--room", s_session.seat.roomId, "--game-pid",
                                          std::to_string(Plat_ProcessId())};
    SoloProcess_AddOption(arguments, "--player", s_session.seat.player);
    const std::string log = Solo_SoloPath("rooms/" + s_session.seat.roomId + "/runtime.log");
    if (!LaunchSoloRuntime(s_process, arguments, log, isSecret ? RuntimeScript::Wrapped : RuntimeScript::Plain)) return false;
    if (isSecret) s_process.child.write(s_password + '\n');
    s_session.state = State::Starting;
    s_session.since = SDL_GetTicks();
    return true;
}

void failToStart(const std::string& message) {
    SoloProcess_Reset(s_process);
    fail(message);
}

void launchOrFail() {
    if (!launch()) failToStart(SoloFailureText("start", ""));
}

void launchLater() {
    SoloProcess_Reset(s_process);
    s_session.state = State::Starting;
    s_session.retryAt = SDL_GetTicks() + RetryMs;
}

void retry() {
    if (SDL_GetTicks() < s_session.retryAt) return;
    s_session.retryAt = 0;
    launchOrFail();
}

void takeRefusal(const json& error) {
    std::string kind = Json_Text(error, "kind");
    if (kind.empty()) kind = "internal";
    if (kind == "running" && s_session.retries < MostRetries) {  // after a crash of the game, the old server needs a moment to end
        ++s_session.retries;
        return launchLater();
    }
    const std::string message = Json_Text(error, "message");
    failToStart(SoloFailureText(kind, message));
    Solo_Log("serve refused (" + kind + "): " + message);
}

// ---- the server is ready

const char* checkPlayers(const json& ready, i32 count, i32 slotId) {  // returns an error message; null: the data is valid
    if (count >= 2) {
        s_session.players = SoloJob_ReadPlayers(Json_Member(ready, "slots"));
        if (s_session.players.size() != std::size_t(count)) return "The solo runtime returned an incomplete player list.";
        const auto isOwn = [&](const SoloPlayerRecord& player) { return player.slotId == slotId && player.name == s_session.server.slot; };
        if (std::none_of(s_session.players.begin(), s_session.players.end(), isOwn)) return "The solo runtime returned a different player number.";
    }
    const bool isKnown = count >= 1 && slotId >= 1 && (count == 1 || ready.contains("slot_id"));
    return isKnown ? nullptr : "The solo runtime returned invalid player information.";
}

// Renames the journal of earlier versions. Returns an error message; null: no old journal is left.
const char* moveOldJournal(const std::string& folder, const std::string& journal) {
    constexpr const char* NotMoved = "Could not migrate the saved checks for this player.";
    const std::string old = folder + "checks.journal";
    const PlatKind oldKind = Plat_Stat(old).kind, newKind = Plat_Stat(journal).kind;
    if (oldKind == PlatKind::Missing) return nullptr;
    if (oldKind == PlatKind::Unknown || newKind == PlatKind::Unknown) return NotMoved;
    if (newKind != PlatKind::Missing) return "Both old and new check journals exist. Keep both for recovery.";
    return Plat_MoveNew(old, journal) ? nullptr : NotMoved;
}

void join() {
    const Server& server = s_session.server;
    const std::string address = "ws://127.0.0.1:" + std::to_string(server.port);
    s_isJoining = true;
    if (isPlayed())
        ApSession_RenewLine(address);  // a restarted server may have another port
    else
        ApSession_Reconnect(address, server.slot, server.password);
    s_isJoining = false;
    s_session.state = State::Connecting;
    s_session.since = SDL_GetTicks();
}

const char* checkRoom(const json& ready) {
    const Seat& seat = s_session.seat;
    const bool isOurs = Json_Text(ready, "room_id") == seat.roomId && (seat.player.empty() || s_session.server.slot == seat.player) &&
                        (!ContentPlan_IsSeedLoaded() || isPlayed());
    if (!isOurs) return "The solo runtime opened a different room or player.";
    const i32 port = s_session.server.port;
    return port >= FirstPort && port <= LastPort ? nullptr : "The solo runtime chose a port outside its range.";
}

void takeReady(const json& ready) {
    s_session.server = {Json_Int(ready, "port", 0), Json_Text(ready, "seed_name"), Json_Text(ready, "slot"), Json_Text(ready, "password")};
    const i32 count = Json_Int(ready, "player_count", 1), slotId = Json_Int(ready, "slot_id", 1);
    const std::string folder = Solo_SoloPath("rooms/" + s_session.seat.roomId + "/"), journal = folder + "checks-" + std::to_string(slotId) + ".journal";
    const char* problem = checkRoom(ready);
    if (!problem) problem = checkPlayers(ready, count, slotId);
    if (!problem && count == 1) problem = moveOldJournal(folder, journal);
    if (problem) return fail(problem);
    ApSession_SetSoloRoom(journal, s_session.server.seedName);
    join();
    Solo_Log("server ready on port " + std::to_string(s_session.server.port) + " for room " + s_session.seat.roomId);
}

// ---- watching and steering the session

void takeEvent(const SoloEvent& event) {
    const bool isStarting = s_session.state == State::Starting;
    if (event.kind == SoloEventKind::Stopped) Solo_Log("server stopped (" + Json_Text(event.object, "reason") + ")");
    if (event.kind == SoloEventKind::Error && isStarting) takeRefusal(event.object);
    if (event.kind == SoloEventKind::Ready && isStarting) takeReady(event.object);
}

void watchConnection() {
    const std::string& seed = ApSession_GetRoomSeedName();
    if (!seed.empty() && seed != s_session.server.seedName) return fail("Another program is using port " + std::to_string(s_session.server.port) + ".");
    if (s_session.state != State::Connecting) return;
    if (!seed.empty() && ApSession_IsSlotConnected()) {
        s_session.state = State::Connected;
        Solo_Log("connected to the solo room " + s_session.seat.roomId);
    } else if (ApSession_GetConnectionStatus() == ApStatus::Failed) {
        const std::string& reason = ApSession_GetStatusText();
        fail("The client refused this room" + (reason.empty() ? "." : ": " + reason));
    } else if (SDL_GetTicks() - s_session.since > LongestJoinMs) {
        fail("Could not connect to the solo server.");
    }
}

// False: the room isn't being played, the player has closed the connection, or the server has died too often.
bool startAgain() {
    constexpr int MostRestarts = 3;
    constexpr u64 SoundMs = 60'000;                                                            // a server that has run longer counts as sound
    const bool isWanted = isPlayed() && ApSession_GetConnectionStatus() != ApStatus::Resting;  // Resting: the player has closed the connection
    if (s_session.state == State::Connected && SDL_GetTicks() - s_session.since > SoundMs) s_session.restarts = 0;
    if (!isWanted || s_session.restarts == MostRestarts) return false;
    ++s_session.restarts;
    s_session.retries = 0;
    Solo_Log("the server has died; starting it again");
    endServer();
    s_session.server.port = 0;
    launchLater();
    return true;
}

void watchServer() {
    if (s_session.state == State::Stopping) return watchStop();
    if (s_process.hasExited && startAgain()) return;
    if (s_process.hasExited) return fail("The solo server stopped. Resume the seed to start it again.");
    if (s_session.state != State::Starting) return watchConnection();
    if (SDL_GetTicks() - s_session.since > LongestStartMs) fail(SoloFailureText("runtime", ""));
}

void poll() {
    if (!Solo_IsBusy()) return;
    if (s_session.retryAt) return retry();
    for (const std::string& line : SoloProcess_ReadLines(s_process)) {
        takeEvent(Solo_ParseEvent(line, LongestShortEvent));
        if (!Solo_IsBusy() || s_session.retryAt) return;
    }
    watchServer();
}

void startNext() {
    if (s_next && !Solo_IsBusy()) {
        const Seat seat = *std::exchange(s_next, std::nullopt);
        SoloServe_Start(seat.roomId, seat.player);
    }
}

// Called at the start of `ApSession_Reconnect`. Unless the solo session itself connects, the session ends.
void yieldToOtherConnection() {
    if (s_isJoining) return;
    s_next.reset();
    if (Solo_IsBusy()) {
        Solo_Log("another connection replaces the solo session");
        Solo_StopSession();
    }
    if (s_session.state == State::Failed) s_session = {};
    s_session.statusText.clear();  // the old session must not show its failure over the new connection
    ApSession_SetSoloRoom({}, {});
}

}  // namespace

bool SoloServe_Start(const std::string& roomId, const std::string& player) {
    if (!Solo_IsRoomId(roomId) || !Solo_IsRuntimeInstalled()) return false;
    if (Solo_IsBusy()) {
        const bool isSame = s_session.seat.roomId == roomId && s_session.seat.player == player && s_session.state != State::Stopping;
        const bool isLineDown = ApSession_GetConnectionStatus() == ApStatus::None || ApSession_GetConnectionStatus() == ApStatus::Resting;
        const bool wasLeft = Solo_IsJobActive() && s_session.state != State::Starting && isLineDown;
        if (isSame && wasLeft) join();
        if (isSame) return true;
        Solo_StopSession();
        s_next = Seat{roomId, player};
        return true;
    }
    s_next.reset();
    s_session = {};
    s_session.seat = {roomId, player};
    if (const std::string problem = Solo_FindLink(); !problem.empty())
        failToStart(problem);
    else
        launchOrFail();
    return true;
}

void Solo_StopSession() {
    s_next.reset();
    if (!Solo_IsJobActive()) return;
    ApSession_Teardown();
    s_session.statusText.clear();
    askServerToEnd(State::Idle);
}

void Solo_Pump() {
    if (static bool isKnown = false; !std::exchange(isKnown, true)) {
        SaveRoom_SetRoomsFolder(Solo_SoloPath("rooms"));
        ApSession_SetSoloJobQuery(Solo_IsJobActive);
        ApSession_SetReconnectHook(yieldToOtherConnection);
    }
    SoloPublish_PumpStorePublication();
    Preparation_Step();
    SoloJob_Step();
    poll();
    startNext();
}

void Solo_ShutdownAll() {
    constexpr u32 StepMs = 20;
    s_next.reset();
    SoloJob_Cancel();
    SoloInstalls_StopStorePublication();
    Solo_StopSession();
    for (poll(); s_session.state == State::Stopping; poll()) SDL_Delay(StepMs);
    if (s_session.state == State::Failed) s_session.state = State::Idle;
}

// ---- questions, and the password

SoloSessionState Solo_GetState() { return s_next ? State::Starting : s_session.state; }
const std::string& Solo_GetStatusText() { return s_session.statusText; }
const std::string& Solo_GetSessionRoomId() { return s_session.seat.roomId; }
bool Solo_IsBusy() { return s_session.state != State::Idle && s_session.state != State::Failed; }
bool Solo_IsJobActive() { return Solo_IsBusy() && s_session.state != State::Stopping; }
const std::string& Solo_GetPassword() { return s_password; }

bool Solo_SetPassword(const std::string& password) {
    constexpr std::size_t Longest = 63;
    if (password.size() > Longest || Solo_IsBusy()) return false;
    s_password = password;
    return true;
}

i32 Solo_SaveSlotOfPlayer(i32 slotNumber) {
    if (s_session.state != State::Connected || s_session.players.size() < 2) return -1;
    const auto found = std::find_if(s_session.players.begin(), s_session.players.end(), [&](const auto& player) { return player.slotId == slotNumber; });
    return found == s_session.players.end() ? -1 : SaveRoom_FindSoloSlot(s_session.seat.roomId.c_str(), found->name.c_str());
}
