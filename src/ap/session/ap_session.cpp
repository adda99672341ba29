// Opens the connection to a room, keeps it alive and ends it.
#include "ap/session/ap_session.h"
#include "ap/session/seed_plan.h"
#include "ap/session/session.h"
#include "ap/session/ws.h"
#include "core/digest.h"
#include "core/log.h"
#include "core/text.h"
#include "states/replay.h"
#include <algorithm>
#include <cstdlib>
#include <nlohmann/json.hpp>

// Builds the client for a room, turns its socket events into a status for the player, and decides
// when failed attempts end. The state is shared through `g_session`, whose `line` part the socket
// handlers change. Joining runs through `ApSession_Reconnect`; after that `ApSession_Poll` has to
// run regularly. The socket handlers only record that a client is to end, and the poll destroys it
// afterwards. Resting or being locked out closes the line but keeps client and seed, so that
// `ApSession_RenewLine` can go on.
ApSession g_session;

namespace {

constexpr int MostAttempts = 3;      // failed attempts to connect after which the session usually gives up; there is no limit once a slot was joined
constexpr u32 ExceptionsALine = 64;  // a broken connection may throw in every frame, so only one of 64 exceptions is logged
constexpr const char* ClientId = "vek-native";
constexpr const char* DefaultAddress = "ws://localhost:38281";
constexpr const char* Secure = "wss://";
constexpr const char* HadTls = "This room had TLS before. If it has none now, write ws:// in front of its address.";

SessionHooks s_hooks;

SessionLine& line() { return g_session.line; }
// Equality is enough because `onSocketError` caps the counter at `MostAttempts`.
bool isExhausted() { return !line().keepsTrying && line().failedAttempts == MostAttempts; }  // true: the limit of failed attempts is reached

std::string withoutScheme(const std::string& address) {
    const std::size_t scheme = address.find("://");
    return scheme == address.npos ? address : address.substr(scheme + 3);
}

std::string hostOf(const std::string& address) {
    std::string host = withoutScheme(address);
    // Without a slash `find` returns npos, and `erase` throws for a position behind the end; the
    // minimum makes it erase nothing instead.
    host.erase(std::min(host.find('/'), host.size()));
    const std::size_t port = host.rfind(':');
    if (port != host.npos && host.find(']', port) == host.npos) host.erase(port);  // colons inside "[::1]" don't separate a port
    return host;
}

std::string normalised(const std::string& address) {
    std::string plain = withoutScheme(address);
    // If there are only slashes, or nothing, the search returns npos, and adding 1 wraps it to 0,
    // so the text becomes empty.
    plain.erase(plain.find_last_not_of('/') + 1);
    for (char& c : plain) {
        if (c >= 'A' && c <= 'Z') c = static_cast<char>(c - 'A' + 'a');
        if (c == '\t' || c == '\n' || c == '\r') c = '_';
    }
    return plain;
}

bool mayUseTls(const std::string& address) { return address.starts_with(Secure) || address.find("://") == address.npos; }

bool speaksOfTls(const std::string& message) {
    return std::ranges::any_of(std::array{"TLS", "tls", "SSL", "ssl", "certificate", "handshake"},
                               [&](const char* word) { return message.find(word) != message.npos; });
}

// Failed is kept while the socket goes on connecting and dropping, so that the player still sees
// the reason.
void setStatusUnlessFailed(ApStatus status) {
    if (line().status != ApStatus::Failed) line().status = status;
}

void onSocketConnected() {
    line().packages->clearChecksum();
    if (line().refused) return;
    line().failedAttempts = 0;
    line().schemes.learn(*line().client);
    setStatusUnlessFailed(ApStatus::Connecting);
    ApLog_Print("[AP NET] socket connected\n");
}

void onSocketDisconnected() {
    // Comes before the early return, so the storage learns of the end of a line even if it was
    // closed on purpose.
    const bool isCauseFound = g_session.storage.endLine(line().client->howLineEnded());
    // In these states the end is final, wanted or already reported, so the status must not go back
    // to Connecting.
    if (line().refused || line().lockedOut || line().status == ApStatus::GaveUp || line().status == ApStatus::Resting) return;
    if (isCauseFound) line().client->connectNow();
    line().admitted = false;
    setStatusUnlessFailed(ApStatus::Connecting);
    ApLog_Print("[AP NET] socket disconnected\n");
    ApLog_WriteLine("[AP NET] socket disconnected (auto-retrying)\n");
}

void tellTlsFailure(const std::string& message) {
    if (!line().mayUseTls || line().tlsFailureTold || !speaksOfTls(message)) return;
    line().tlsFailureTold = true;
    if (line().insistsOnTls) line().statusText = HadTls;
    ApLog_Print("[AP NET] TLS trust store empty/verification failed: %s (trust store: %s)\n", message.c_str(), wslink::TrustStoreName);
}

// Without `keepsTrying`, the first and second failure are only logged and the third sets GaveUp,
// after which `endClientIfAsked` destroys the client. With `keepsTrying`, the first failure
// already sets Unreachable, and further ones don't repeat that message.
void onSocketError(const std::string& message) {
    if (line().refused || isExhausted()) return;
    line().failedAttempts = std::min(line().failedAttempts + 1, MostAttempts);
    ApLog_Print("[AP NET] connect attempt failed: %s\n", message.empty() ? "unknown error" : message.c_str());
    tellTlsFailure(message);
    if (line().status == ApStatus::Connected || line().status == ApStatus::Failed) return;

    const char* const host = line().displayAddress.empty() ? "server" : line().displayAddress.c_str();
    if (isExhausted()) {
        line().status = ApStatus::GaveUp;
        ApLog_Print("[AP NET] cannot reach %s after %d attempts; automatic retries stopped (select Connect to retry)\n", host, line().failedAttempts);
    } else if (line().keepsTrying && line().status != ApStatus::Unreachable) {
        line().status = ApStatus::Unreachable;
        ApLog_Print("[AP NET] cannot reach %s after %d attempts (still retrying)\n", host, line().failedAttempts);
    }
}

// The handlers capture nothing and reach everything through `g_session`. Items, scouted items,
// messages and deaths are dropped until the slot is admitted; confirmed locations are taken
// without that condition.
void installHandlers(APClient& client) {
    client.set_socket_connected_handler(onSocketConnected);
    client.set_socket_disconnected_handler(onSocketDisconnected);
    client.set_socket_error_handler(onSocketError);
    Session_InstallAdmissionHandlers(client);
    client.set_location_checked_handler([](const APClient::Ids& locations) { g_session.checks.confirm(locations); });
    client.set_items_received_handler([](const auto& items) {
        if (line().admitted) g_session.items.take(items);
    });
    client.set_location_info_handler([](const auto& items) {
        if (line().admitted) g_session.items.takeScouted(items);
    });
    client.set_print_json_handler([](const auto& message) {
        if (line().admitted) g_session.messages.add(message);
    });
    client.set_bounced_handler([](const auto& packet) {
        if (line().admitted) g_session.deaths.take(packet);
    });
}

// Forgets what belongs to one connection. Pending checks, the storage and the seed plan are left
// alone; `teardown` clears those when the room is left for good.
void forgetConnection() {
    line().admitted = false;
    line().failedAttempts = 0;
    line().keepsTrying = line().endsRefused = false;
    g_session.items.clear();
    g_session.deaths = {};
    g_session.settings.forget();
}

void endClient() {
    line().client.reset();
    line().resync = true;  // the game must forget the last room's items, if there are any
    ++g_session.checks.generation;
    forgetConnection();
}

void tellRoom(const char* address, const char* slotName) {
    if (s_hooks.roomChanged) s_hooks.roomChanged(address, slotName);
}

// Needs a client, and runs only after `poll` has returned: destroying the client inside one of its
// own handlers would destroy the object that is still running. A locked-out client only loses its
// line, and later polls skip it. GaveUp outlasts the client, so the player can still be told.
void endClientIfAsked() {
    if (line().lockedOut) return line().client->closeLine();
    if (!line().endsRefused && line().status != ApStatus::GaveUp) return;
    // Must come before `endClient`, which clears `endsRefused`. After giving up, the records are
    // kept.
    if (line().endsRefused) Session_ForgetRecords();
    endClient();
    tellRoom(nullptr, nullptr);
}

void teardown() {
    if (line().client) ApLog_WriteLine("[AP NET] client teardown complete\n");
    g_session.memory.write();
    g_session.checks.pending.room.clear();
    g_session.checks.forgetFiles();
    g_session.checks.sent.clear();
    g_session.messages.clear();
    g_session.admission = {};
    g_session.storage = {};
    // Takes the default from a new object. Replacing all of `checks` would also reset `generation`
    // and lose the solo room's journal and seed, which `ApSession_SetSoloRoom` has set.
    g_session.checks.newRoomsLeft = LocationChecks().newRoomsLeft;
    endClient();
    Session_ForgetRecords();
    g_seedPlan.apply(nullptr);  // without a seed the game's own rules apply
    line().status = ApStatus::None;
    line().refused = line().mayUseTls = line().otherSeed = line().lockedOut = false;
    for (std::string* text : {&line().statusText, &line().displayAddress, &line().serverAddress}) text->clear();
}

bool fail(const char* reason) {
    line().status = ApStatus::Failed;
    line().statusText = reason;
    return false;
}

}  // namespace

void Session_ForgetRecords() {
    g_session.flags.forget();
    g_session.effects.forget();
    g_session.quenna.forget();
    g_session.padHints.isKnown = false;
}

static const char* reasonToStayAway() {
    if (Replay_IsPlaying()) return "A recorded run is playing";  // in a replay the recorded buttons must not act on a room
    return s_hooks.connectGate ? s_hooks.connectGate() : nullptr;
}

// An existing client counts as success whatever address is given, so the old room must be torn
// down before another is joined. The client gets no slot or password here;
// `ApSession_SetCredentials` has to follow.
bool ap_net_init(const std::string& given) {
    if (line().client) return true;
    if (const char* reason = reasonToStayAway()) {
        ApLog_Print("[AP NET] not connecting: %s\n", reason);
        return fail(reason);
    }
    const std::string address = given.empty() ? DefaultAddress : given;
    line().mayUseTls = mayUseTls(address);
    line().tlsFailureTold = false;
    if (static bool isTold = false; line().mayUseTls && !std::exchange(isTold, true)) ApLog_Print("[AP NET] TLS trust store: %s\n", wslink::TrustStoreName);

    // A static is initialised once, so later connections neither start the thread nor register the
    // teardown again. The comma makes the thread start first; exit handlers run in reverse order,
    // so the teardown runs before anything that `startThread` registered for the exit.
    static const int endsBeforeItsThread = (wslink::startThread(), std::atexit(ApSession_Teardown));
    (void)endsBeforeItsThread;
    if (!line().packages) line().packages = std::make_shared<RefusalDataPackageStore>();
    line().packages->clearChecksum();
    line().client = std::make_unique<APClient>(ClientId, ApGameTitle, address, "", line().packages);
    line().insistsOnTls = line().schemes.prepare(*line().client);
    installHandlers(*line().client);
    ++g_session.checks.generation;
    line().displayAddress = hostOf(address);
    line().serverAddress = normalised(address);
    line().refused = false;
    line().status = ApStatus::Connecting;
    line().statusText.clear();
    return true;
}

void ApSession_SetCredentials(const std::string& slotName, const std::string& password) {
    line().slotName = slotName;
    line().password = password;
    line().failedAttempts = 0;
    line().keepsTrying = false;
    if (line().status == ApStatus::Unreachable || line().status == ApStatus::GaveUp) line().status = ApStatus::Connecting;
}

// Removes everything behind the first word, for example text that was pasted after an address.
static std::string firstWord(std::string_view text) {
    text = Str_Trim(text);
    return std::string(text.substr(0, text.find_first_of(" \t\r\n")));
}

// The order matters: the first hook runs while the old client still exists, and `ap_net_init`
// creates a new client only if the old one is gone. If connecting isn't allowed, the old room is
// left all the same and the room hook gets two nulls.
void ApSession_Reconnect(std::string address, std::string slotName, std::string password) {  // by value, because `teardown` may clear the caller's texts
    address = firstWord(address);
    ApLog_Print("[AP NET] reconnect uri=%s slot=%s\n", address.c_str(), slotName.c_str());
    if (s_hooks.beforeReconnect) s_hooks.beforeReconnect();
    teardown();
    if (!ap_net_init(address)) return tellRoom(nullptr, nullptr);
    ApSession_SetCredentials(slotName, password);
    tellRoom(address.c_str(), slotName.c_str());
}

void ApSession_RenewLine(const std::string& address) {
    if (!line().client) return;
    line().status = ApStatus::Connecting;  // `ApSession_Poll` ignores the client while the status is Resting
    // `ApSession_Poll` also skips a locked-out client, so without this the new line would never be
    // served.
    line().lockedOut = false;
    line().client->renewLine(address);
}

void ApSession_Rest() {
    if (!line().client || !g_seedPlan.isLoaded()) return ApSession_Teardown();
    // Set before `closeLine`, so that a disconnect event that follows finds Resting and doesn't
    // set Connecting.
    line().status = ApStatus::Resting;
    // Has to happen here, because `onSocketDisconnected` returns early while the status is
    // Resting.
    line().admitted = false;
    line().statusText.clear();
    line().client->closeLine();
    ApLog_WriteLine("[AP NET] the line has ended; what is won waits for the room\n");
}

void ApSession_Poll() {
    if (line().client && line().status != ApStatus::Resting && !line().lockedOut) {
        Session_Send("poll", [] {
            line().client->poll();
            return true;
        });
        endClientIfAsked();
    }
    // These run without a client too, and while resting or locked out, so their work doesn't
    // depend on a line.
    g_session.checks.watch();
    g_session.flags.write();
    g_session.quenna.watch();
    g_session.memory.watch();
}

void ApSession_Teardown() {
    teardown();
    tellRoom(nullptr, nullptr);
}

bool ApSession_End() { return wslink::endThread(); }

bool ApSession_TakeRoomLeft() { return std::exchange(line().resync, false); }

void ApSession_SetConnectGate(const char* (*gate)()) { s_hooks.connectGate = gate; }
void ApSession_SetReconnectHook(void (*before)()) { s_hooks.beforeReconnect = before; }
void ApSession_SetRoomChangedHook(void (*changed)(const char*, const char*)) { s_hooks.roomChanged = changed; }
void ApSession_SetSoloJobQuery(bool (*isRunning)()) { s_hooks.soloJobRuns = isRunning; }
bool ApSession_IsSoloJobActive() { return s_hooks.soloJobRuns && s_hooks.soloJobRuns(); }

void ApSession_SetSoloRoom(const std::string& journalPath, const std::string& seedName) {
    g_session.checks.soloJournal = journalPath;
    g_session.checks.soloSeed = seedName;
}

static const std::string& textOfClient(const std::string& (APClient::*text)() const) {
    static const std::string none;
    return line().client ? (*line().client.*text)() : none;
}

ApStatus ApSession_GetConnectionStatus() { return line().status; }
const std::string& ApSession_GetStatusText() { return line().statusText; }
// `endClient` clears `admitted` together with the client, so testing it first protects the
// dereference.
bool ApSession_IsSlotConnected() { return line().admitted && line().client->state() == APClient::State::SLOT_CONNECTED; }
bool ApSession_IsOtherSeedThere() { return line().otherSeed; }
bool ApSession_IsLockedOut() { return line().lockedOut; }

bool ApSession_IsPlayed(const std::string& seedName, const std::string& slotName) {
    return line().client && g_seedPlan.isLoaded() && g_session.admission.last.seed == seedName && ApSession_GetSlotName() == slotName;
}

int ApSession_GetSlotNumber() { return line().client ? line().client->slot() : -1; }
int ApSession_GetPlayerCount() { return line().client ? int(line().client->players().size()) : 0; }
const std::string& ApSession_GetDisplayAddress() { return line().displayAddress; }
const std::string& ApSession_GetServerAddress() { return line().serverAddress; }
const std::string& ApSession_GetRoomSeedName() { return textOfClient(&APClient::seedName); }
const std::string& ApSession_GetSlotName() { return textOfClient(&APClient::slotName); }

std::optional<u64> ApSession_GetRoomSlotHash() {
    const std::string &seed = ApSession_GetRoomSeedName(), &slotName = ApSession_GetSlotName();
    if (seed.empty() || slotName.empty()) return {};
    // The innermost call runs first: seed, separator, slot name. The separator keeps seed "ab"
    // with slot "c" apart from seed "a" with slot "bc".
    return Fnv1a64(Bytes_Of(slotName), Fnv1a64(Bytes_Of("\x1F"), Fnv1a64(Bytes_Of(seed))));
}

std::optional<u64> ApSession_GetRoomFeedToken() { return line().admitted ? g_session.admission.feedToken : std::nullopt; }

bool ApSession_IsPlayerOnThisGame(int slot) { return line().client && line().client->get_player_game(slot) == ApGameTitle; }

void ApSession_LogNetworkException(const char* label, const char* message) {
    static u32 count;
    // The counter rises even when nothing is logged, so occurrences 1, 65, 129 and so on appear.
    // It is shared by all labels, and its wrap at 2^32 keeps the rhythm because 64 divides that
    // number.
    if (count++ % ExceptionsALine != 0) return;
    ApLog_Print("[AP NET] network exception in %s (server connection lost? retrying in background): %s (occurrence %u)\n", label, message, count);
}
