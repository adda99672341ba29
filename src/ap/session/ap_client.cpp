// The part of APClient that connects, sends commands and looks up names. ap_client_packets.cpp handles what the server sends.
#include "ap/session/ap_client.h"
#include "ap/session/ap_storage_operation.h"
#include "ap/session/data_package.h"
#include "ap/session/ws.h"
#include "core/log.h"
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <stdexcept>

namespace {

// In milliseconds. Each attempt to connect doubles the wait before the next one, up to the longest. A connection that has lasted for some time resets the wait.
constexpr u32 FirstReconnectInterval = 1500, LongestReconnectInterval = 15000;
constexpr const char* DefaultPort = ":38281";
constexpr const char* Plain = "ws://";
constexpr const char* Secure = "wss://";
constexpr APClient::NetworkVersion HintsSince{0, 6, 3}, PackagesByGameSince{0, 3, 2};

// Wraps after about 49.7 days, so only differences are of use. Unsigned subtraction stays right
// across the wrap: 5 - 4294967291 gives 10.
u32 tickCount() {
    using namespace std::chrono;
    return static_cast<u32>(duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count());
}

// Adds the default port if the address has none. `uri` must contain "://", because the search for
// the host starts behind it. After the scheme, "h/x" becomes "h:38281/x", and "[::1]" becomes
// "[::1]:38281".
std::string withPort(std::string uri) {
    const std::size_t host = uri.find("://") + 3;
    const std::size_t path = std::min(uri.find('/', host), uri.size());
    const std::size_t bracket = uri.find(']', host);  // colons inside "[::1]" don't separate a port
    const std::size_t colon = uri.find(':', bracket < path ? bracket : host);
    // npos is greater than any length, so a missing colon and a colon inside the path both lead to
    // the default port.
    if (colon > path) uri.insert(path, DefaultPort);
    return uri;
}

}  // namespace

// Only stores the address; `poll` makes the first connection. An address without a scheme gets the
// secure one, and m_schemeNotGiven lets switchScheme try the other later. With an empty address
// there is nothing to connect to until renewLine gives one.
APClient::APClient(std::string uuid, std::string game, std::string uri, std::string certificateStore, std::shared_ptr<APDataPackageStore> store)
    : clock(tickCount), m_game(std::move(game)), m_uuid(std::move(uuid)), m_certificateStore(std::move(certificateStore)),
      m_reconnectInterval(FirstReconnectInterval), m_store(store ? std::move(store) : std::make_shared<DefaultDataPackageStore>()),
      m_roomNames(std::make_shared<RoomNames>(m_store)) {
    if (uri.empty()) return;
    m_schemeNotGiven = uri.find("://") == std::string::npos;
    m_uri = withPort(m_schemeNotGiven ? Secure + uri : std::move(uri));
}

APClient::~APClient() = default;

// Must be called regularly: it lets the socket work, removes a closed socket and starts each
// attempt to connect. The state values are ordered, so one comparison tells whether a connection
// stands.
void APClient::poll() {
    // onclose is also a callback of the socket, so it only sets the state; the socket is destroyed
    // here, outside of its own call.
    if (m_socket && m_state == State::DISCONNECTED)
        m_socket.reset();
    else if (m_socket)
        m_socket->poll();

    if (m_state >= State::SOCKET_CONNECTED) return;
    // The same interval limits an attempt in progress and spaces out the attempts. From the first
    // attempt on it grows to 3000, 6000, 12000 and then 15000 ms.
    if (!m_connectNow && clock() - m_lastAttempt <= m_reconnectInterval) return;
    ApClient_Say(m_state == State::SOCKET_CONNECTING ? "Connect timed out. Retrying." : "Reconnecting to server");
    connect_socket();
}

// Closes now but connects in the next `poll`, without the wait. An empty `uri` keeps the present
// address.
void APClient::renewLine(std::string uri) {
    onclose();
    if (!uri.empty()) m_uri = withPort(std::move(uri));
    m_connectNow = true;
}

// onclose comes first because it asks the socket how the connection ended.
void APClient::closeLine() {
    onclose();
    m_socket.reset();
}

void APClient::connect_socket() {
    m_connectNow = false;
    m_socket.reset();
    if (m_uri.empty()) {
        m_state = State::DISCONNECTED;
        return;
    }
    m_state = State::SOCKET_CONNECTING;
    try {
        m_socket = std::make_unique<wslink::WS>(
            m_uri, [this] { onopen(); }, [this] { onclose(); }, messageReader(), [this](const std::string& text) { onerror(text); }, m_certificateStore);
    } catch (const std::exception& error) {
        // The state stays SOCKET_CONNECTING, so `poll` tries again after the interval, with the
        // other scheme if none was given.
        ApClient_Say(std::string("error connecting: ") + error.what());
        if (m_on.socketError) m_on.socketError(error.what());
        switchScheme();
    }
    m_lastAttempt = clock();
    m_reconnectInterval = std::min(m_reconnectInterval * 2, LongestReconnectInterval);
}

// Changes nothing if the address came with a scheme, or once a secure connection has opened.
void APClient::switchScheme() {
    if (!m_schemeNotGiven) return;
    if (m_uri.starts_with(Plain))
        m_uri = Secure + m_uri.substr(std::string_view(Plain).size());
    else if (m_uri.starts_with(Secure))
        m_uri = Plain + m_uri.substr(std::string_view(Secure).size());
}

void APClient::onopen() {
    ApClient_Say("Server connected");
    m_state = State::SOCKET_CONNECTED;
    if (m_uri.starts_with(Secure)) m_schemeNotGiven = false;  // TLS from now on: an attacker who breaks the connection must not cause a login without TLS
    // Answers to requests on the old connection won't come, and counts left over from it would
    // keep askForPackages waiting.
    m_packageRequests = m_packagesOnWay = m_getsOnWay = 0;
    m_packagesToAsk.clear();
    m_serverVersion = {};
    if (m_on.socketConnected) m_on.socketConnected();
}

void APClient::onclose() {
    // Remembered before the state changes, because a failed attempt must not be reported as a
    // disconnection.
    const bool wasOpen = m_state >= State::SOCKET_CONNECTED;
    m_lineEnd = m_socket ? m_socket->howItEnded() : wslink::LineEnd::Lost;
    m_state = State::DISCONNECTED;
    m_seedName.clear();
    if (!wasOpen) return;
    // Measured from the last attempt, so a server that accepts connections and soon drops them
    // doesn't bring the short waits back.
    if (clock() - m_lastAttempt > LongestReconnectInterval) m_reconnectInterval = FirstReconnectInterval;
    ApClient_Say("Server disconnected");
    if (m_on.socketDisconnected) m_on.socketDisconnected();
}

void APClient::onerror(const std::string& text) {
    if (m_state >= State::SOCKET_CONNECTED) return ApClient_Say("Sending failed: " + text);  // `socketError` is for failed attempts to connect
    if (m_on.socketError) m_on.socketError(text);
    // Reads the scheme before switchScheme changes it: after a failed plain attempt the secure one
    // follows in the next `poll`, while after a failed secure attempt the plain one waits for the
    // interval.
    if (m_schemeNotGiven && m_uri.starts_with(Plain) && m_state == State::SOCKET_CONNECTING) m_connectNow = true;
    switchScheme();
}

void APClient::send(const json& command) {
    if (!m_socket) throw std::runtime_error("no connection");
    m_socket->send(json::array({command}).dump());
}

// False means that nothing was sent because the state is too low. The callers then either pass
// this on or queue the request.
bool APClient::sendFrom(State lowest, const json& command) {
    if (m_state < lowest) return false;
    send(command);
    return true;
}

bool APClient::ConnectSlot(const std::string& name, const std::string& password, int itemsHandling, const Texts& tags, const NetworkVersion& version) {
    if (m_state < State::SOCKET_CONNECTED) return false;
    m_slotName = name;
    send({{"cmd", "Connect"},
          {"game", m_game},
          {"uuid", m_uuid},
          {"name", name},
          {"password", password},
          {"version", {{"major", version.major}, {"minor", version.minor}, {"build", version.build}, {"class", "Version"}}},
          {"items_handling", itemsHandling},
          {"tags", tags}});
    return true;
}

bool APClient::ConnectUpdate(bool sendItemsHandling, int itemsHandling, bool sendTags, const Texts& tags) {
    if (!sendItemsHandling && !sendTags) return false;
    json command{{"cmd", "ConnectUpdate"}};
    if (sendItemsHandling) command["items_handling"] = itemsHandling;
    if (sendTags) command["tags"] = tags;
    return sendFrom(State::SOCKET_CONNECTED, command);
}

bool APClient::LocationChecks(const Ids& locations) {
    if (!sendFrom(State::SLOT_CONNECTED, {{"cmd", "LocationChecks"}, {"locations", locations}})) m_queuedChecks.insert(locations.begin(), locations.end());
    // Without this flag, the locations count as checked at once, before the server has confirmed
    // them.
    if (m_checksAwaitServer) return true;
    for (const i64 location : locations) {
        m_checked.insert(location);
        m_missing.erase(location);
    }
    return true;
}

bool APClient::LocationScouts(const Ids& locations, int createAsHint) {
    const json command{{"cmd", "LocationScouts"}, {"locations", locations}, {"create_as_hint", createAsHint}};
    // Queued separately for each `createAsHint`, since one command carries one value for all its
    // locations.
    if (!sendFrom(State::SLOT_CONNECTED, command)) m_queuedScouts[createAsHint].insert(locations.begin(), locations.end());
    return true;
}

// Unlike checks and scouts, this isn't queued: before the slot is connected, the caller gets false
// and has to repeat it.
bool APClient::StatusUpdate(int status) { return sendFrom(State::SLOT_CONNECTED, {{"cmd", "StatusUpdate"}, {"status", status}}); }

bool APClient::Sync() { return sendFrom(State::SLOT_CONNECTED, {{"cmd", "Sync"}}); }

bool APClient::Say(const std::string& text) { return sendFrom(State::ROOM_INFO, {{"cmd", "Say"}, {"text", text}}); }

bool APClient::Bounce(const json& data, const Texts& games, const std::vector<int>& slots, const Texts& tags) {
    json command{{"cmd", "Bounce"}, {"data", data}};
    if (!games.empty()) command["games"] = games;
    if (!slots.empty()) command["slots"] = slots;
    if (!tags.empty()) command["tags"] = tags;
    return sendFrom(State::ROOM_INFO, command);
}

bool APClient::Get(const Texts& keys, const json& extras) {
    json command{{"cmd", "Get"}, {"keys", keys}};
    if (!extras.is_null()) command.update(extras);
    const bool isSent = sendFrom(State::SLOT_CONNECTED, command);
    // A Get without keys is counted, because askForPackages holds its requests back until
    // m_getsOnWay is 0 again.
    m_getsOnWay += isSent && keys.empty();
    return isSent;
}

bool APClient::Set(const std::string& key, const json& initial, bool wantReply, const std::vector<DataStorageOperation>& operations, const json& extras) {
    json steps = json::array();
    // The order is kept, as the result depends on it: starting from 2, adding 3 and then
    // multiplying by 4 gives 20, the reverse 11.
    for (const DataStorageOperation& step : operations) steps.push_back({{"operation", step.operation}, {"value", step.value}});
    json command{{"cmd", "Set"}, {"key", key}, {"default", initial}, {"want_reply", wantReply}, {"operations", std::move(steps)}};
    if (!extras.is_null()) command.update(extras);
    return sendFrom(State::SLOT_CONNECTED, command);
}

bool APClient::SetNotify(const Texts& keys) { return sendFrom(State::SLOT_CONNECTED, {{"cmd", "SetNotify"}, {"keys", keys}}); }

bool APClient::CreateHints(const Ids& locations, int player, int status) {
    if (m_serverVersion < HintsSince) return false;
    if (player == OwnSlot) player = m_slot;
    json command{{"cmd", "CreateHints"}, {"locations", locations}, {"player", player}};
    if (status != NoStatus) command["status"] = status;
    // The key holds player and status, so hints with different values aren't mixed in one command.
    if (!sendFrom(State::SLOT_CONNECTED, command)) m_queuedHints[{player, status}].insert(locations.begin(), locations.end());
    return true;
}

bool APClient::UpdateHint(int player, i64 location, int status) {
    const json command{{"cmd", "UpdateHint"}, {"player", player}, {"location", location}, {"status", status}};
    if (!sendFrom(State::SLOT_CONNECTED, command)) m_queuedHintUpdates.push_back({status, location, player});
    return true;
}

// Splits the list into small requests and queues them. Three games make requests of 2 and 1; two
// games make two requests of 1. An empty list counts as done.
bool APClient::GetDataPackage(const Texts& games) {
    if (m_state < State::ROOM_INFO) return false;
    if (games.empty()) return true;
    if (m_serverVersion < PackagesByGameSince) {
        const char* const refusal = "GetDataPackage for AP before 0.3.2 is not supported anymore";
        ApLog_Print("APClient: %s!\n", refusal);
        throw std::runtime_error(refusal);
    }
    const std::size_t batch = games.size() <= 2 ? 1 : 2;  // games in each request: few, to keep the answers small
    for (std::size_t first = 0; first < games.size(); first += batch) {
        const auto begin = games.begin() + static_cast<std::ptrdiff_t>(first);
        const auto end = games.begin() + static_cast<std::ptrdiff_t>(std::min(first + batch, games.size()));
        m_packagesToAsk.emplace_back(begin, end);
        ++m_packageRequests;
    }
    askForPackages();
    return true;
}

// Requests for names wait until the slot is connected and has its stored values. Only a few are on their way at a time, so that answers to other requests don't
// wait for long.
void APClient::askForPackages() {
    constexpr int MostAtOnce = 2;
    // Sends until two requests are on their way and then stops, so it has to be called again when
    // an answer has lowered m_packagesOnWay or when m_getsOnWay reaches 0.
    if (m_state < State::SLOT_CONNECTED || m_getsOnWay > 0) return;
    for (; !m_packagesToAsk.empty() && m_packagesOnWay < MostAtOnce; ++m_packagesOnWay) {
        send({{"cmd", "GetDataPackage"}, {"games", m_packagesToAsk.front()}});
        m_packagesToAsk.pop_front();
    }
}

// Looks in the given game first, then in the names under "Archipelago". The result is a view, not
// a copy, so it must not outlive the tables in m_names.
std::string_view APClient::findName(Table table, i64 id, const std::string& game) const {
    for (const std::string& owner : {game, std::string("Archipelago")}) {
        const auto names = m_names.find(owner);
        if (names == m_names.end()) continue;
        if (const auto name = ((*names->second).*table).find(id)) return *name;
    }
    return "Unknown";
}

std::string_view APClient::get_item_name(i64 item, const std::string& game) const { return findName(&GameNames::items, item, game); }
std::string_view APClient::get_location_name(i64 location, const std::string& game) const { return findName(&GameNames::locations, location, game); }

const std::string& APClient::get_player_game(i32 slot) const {
    // Static, because the function returns references that must stay valid after the call. An
    // unknown slot gives the empty string.
    static const std::string server = "Archipelago", nobody;
    if (slot == 0) return server;
    const auto found = m_slotInfo.find(slot);
    return found == m_slotInfo.end() ? nobody : found->second.game;
}
