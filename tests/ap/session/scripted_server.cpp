/*
 * Plays the server side of a multiworld session for tests, over WebSocket connections that the
 * peer's thread serves. A new connection gets RoomInfo. After that, message() splits each text
 * into commands, and handle() passes them to one method per command, which reads or changes the
 * room and answers through send(). Tests steer it from their own thread through the public methods
 * and the room's fields. The room's lock guards both the room and the client list: opened(),
 * message() and the public methods that touch them take it, while the helpers they call expect it
 * to be held already, because a std::mutex can't be locked twice by one thread.
 */
#include "tests/ap/session/scripted_server.h"
#include "tests/ap/session/fast_clock.h"
#include <algorithm>
#include <stdexcept>

using json = nlohmann::json;

namespace {

json itemJson(const ScriptedItem& item, int player) { return {{"item", item.item}, {"location", item.location}, {"player", player}, {"flags", item.flags}}; }

// Returns the stored value `old` after one operation of a Set command.
json applied(const json& old, const std::string& operation, const json& value) {
    if (operation == "replace") return value;
    // No change is needed here, because set() already starts from the command's default if the key
    // has no stored value.
    if (operation == "default") return old;
    if (operation == "add") {
        // Numbers are added and arrays are joined: 2 and 3 give 5, [1] and [2, 3] give [1, 2, 3].
        if (!old.is_array()) return old.get<i64>() + value.get<i64>();
        json both = old;
        for (const json& element : value) both.push_back(element);
        return both;
    }
    if (operation == "or") return old.get<i64>() | value.get<i64>();
    if (operation == "and") return old.get<i64>() & value.get<i64>();
    if (operation == "max") return std::max(old, value);
    if (operation == "min") return std::min(old, value);
    // The remaining operations edit a copy. An update of {"a": 1, "b": 2} with {"b": 3} gives
    // {"a": 1, "b": 3}. A pop takes a key for an object and an index for an array; an absent key
    // changes nothing, but an index out of range throws.
    json changed = old;
    if (operation == "update")
        for (const auto& [name, member] : value.items()) changed.get_ref<json::object_t&>()[name] = member;  // throws if the stored value is null
    else if (operation == "pop" && old.is_object())
        changed.erase(value.get<std::string>());
    else if (operation == "pop")
        changed.erase(value.get<std::size_t>());
    else
        throw std::runtime_error("unknown operation " + operation);
    return changed;
}

// True if the lists share at least one tag, so an empty list meets nothing.
bool meet(const std::vector<std::string>& a, const std::vector<std::string>& b) {
    return std::any_of(a.begin(), a.end(), [&](const std::string& tag) { return std::find(b.begin(), b.end(), tag) != b.end(); });
}

}  // namespace

// The number must belong to an existing slot, because the search result is used without a check.
// Callers hold the lock, and the reference is good only until `slots` is replaced or resized.
ScriptedSlot& ScriptedRoom::slot(int number) {
    return *std::find_if(slots.begin(), slots.end(), [&](const ScriptedSlot& slot) { return slot.number == number; });
}

ScriptedRoom::Save ScriptedRoom::save() {
    const std::lock_guard guard(lock);
    return {slots, storage};
}

// Placed items, check counts and recorded commands stay as they are. Joined clients keep their
// slot number, so the save must still contain their slots.
void ScriptedRoom::setBack(const Save& save) {
    const std::lock_guard guard(lock);
    slots = save.slots;
    storage = save.storage;
}

std::vector<json> ScriptedRoom::commands(const std::string& cmd) {
    const std::lock_guard guard(lock);
    std::vector<json> found;
    for (const json& command : received)
        if (command["cmd"] == cmd) found.push_back(command);
    return found;
}

ScriptedServer::ScriptedServer(ScriptedRoom& room, int port, const PeerCertificate* certificate)
    : m_room(room), m_peer({[this](int line) { opened(line); },
                            [this](int line, const std::string& text, bool) {
                                message(line, text);
                                // The lock is free again by now, so this hook may use methods that
                                // take it.
                                if (afterMessage) afterMessage();
                            },
                            [this](int line, int, const std::string&) {
                                const std::lock_guard guard(m_room.lock);
                                // Does nothing if message() has already removed the client.
                                m_clients.erase(line);
                            }},
                           port, certificate) {}

std::string ScriptedServer::address(const char* scheme, const char* host) const { return std::string(scheme) + host + ":" + std::to_string(port()); }

int ScriptedServer::connections() {
    const std::lock_guard guard(m_room.lock);
    return static_cast<int>(m_clients.size());
}

// Takes effect at the next Connect; clients that have joined stay joined.
void ScriptedServer::refuseWith(std::string error) {
    const std::lock_guard guard(m_room.lock);
    m_refusal = std::move(error);
}

void ScriptedServer::dropAll() {
    // The clock moves before the connections break, so a client that notices the break already
    // sees the later time.
    g_skippedTime += 60'000;
    const std::lock_guard guard(m_room.lock);
    for (const auto& [line, client] : m_clients) m_peer.cut(line);
}

void ScriptedServer::dropAfter(int commands) {
    const std::lock_guard guard(m_room.lock);
    m_dropAfter = commands;
}

void ScriptedServer::sendAll(const std::string& text) {
    const std::lock_guard guard(m_room.lock);
    for (const auto& [line, client] : m_clients) m_peer.send(line, text);
}

// Takes the lock and leaves the work to give(), which check() also calls while the lock is held.
void ScriptedServer::giveItem(int slot, ScriptedItem item) {
    const std::lock_guard guard(m_room.lock);
    give(slot, item);
}

void ScriptedServer::send(int line, json packet) { m_peer.send(line, json::array({std::move(packet)}).dump()); }

void ScriptedServer::opened(int line) {
    const std::lock_guard guard(m_room.lock);
    // Creates the entry with slot 0; message() ignores lines that have no entry.
    m_clients[line];
    json games = json::array(), checksums = json::object();
    // Lists one game per slot, so a game that two slots play appears twice.
    for (const ScriptedSlot& slot : m_room.slots) games.push_back(slot.game);
    for (const auto& [game, package] : m_room.packages) checksums[game] = package.value("checksum", "");
    send(line, {{"cmd", "RoomInfo"},
                {"version", {{"major", m_room.version[0]}, {"minor", m_room.version[1]}, {"build", m_room.version[2]}, {"class", "Version"}}},
                {"seed_name", m_room.seed},
                {"password", !m_room.password.empty()},
                {"games", games},
                {"datapackage_checksums", checksums}});
}

void ScriptedServer::message(int line, const std::string& text) {
    // Held for the whole message, so other threads that take the lock never see the room between
    // two commands of one message.
    const std::lock_guard guard(m_room.lock);
    const auto client = m_clients.find(line);
    if (client == m_clients.end()) return;
    for (json& command : json::parse(text)) {
        // Recorded before it is handled, so commands that are ignored or fail are kept too.
        if (m_room.keepCommands) m_room.received.push_back(command);
        // The hook can change the room before the command is handled, but must not call methods
        // that take the lock, such as save() or giveItem().
        if (beforeCommand) beforeCommand(line, command);
        try {
            handle(line, client->second, command);
        } catch (const json::exception&) {  // for example if a client wants to increase a value that is a text
            m_clients.erase(client);        // later commands of this client must get no answer
            return m_peer.close(line, 1000, "");
        }
        // Commands count only while a limit is set, and separately for each connection. With a
        // limit of 3, the third command still takes effect, then the connection breaks and the
        // rest of the message is skipped.
        if (m_dropAfter > 0 && ++client->second.commands >= m_dropAfter) return m_peer.cut(line);
    }
}

void ScriptedServer::handle(int line, Client& client, json& command) {
    const std::string cmd = command.at("cmd");
    if (cmd == "Connect") return join(line, client, command);
    if (cmd == "GetDataPackage") {
        json games = json::object();
        // Every requested game needs an entry in `packages`: at() of a std::map throws
        // std::out_of_range, which message() doesn't catch.
        for (const std::string game : command.at("games")) games[game] = m_room.packages.at(game);
        return send(line, {{"cmd", "DataPackage"}, {"data", {{"games", games}}}});
    }
    // Before a client joins, only the two commands above work. Others are ignored without an
    // answer, as are unknown commands after joining.
    if (client.slot == 0) return;
    if (cmd == "ConnectUpdate" && command.contains("tags"))
        client.tags = command["tags"];
    else if (cmd == "LocationChecks")
        check(client, command);
    else if (cmd == "LocationScouts")
        scout(line, client, command);
    else if (cmd == "Bounce")
        bounce(command);
    else if (cmd == "Get")
        get(line, command);
    else if (cmd == "Set")
        set(line, client, command);
    else if (cmd == "SetNotify")
        client.watched.insert(command["keys"].begin(), command["keys"].end());
    else if (cmd == "Sync")
        sendItems(line, m_room.slot(client.slot), 0);
    else if (cmd == "Say") {
        // Chat goes to every connection, including the sender and clients that haven't joined.
        for (const auto& [other, unused] : m_clients)
            send(other, {{"cmd", "PrintJSON"}, {"type", "Chat"}, {"slot", client.slot}, {"message", command["text"]}, {"data", {{{"text", command["text"]}}}}});
    }
}

void ScriptedServer::join(int line, Client& client, const json& command) {
    const auto slot = std::find_if(m_room.slots.begin(), m_room.slots.end(), [&](const ScriptedSlot& s) { return command.at("name") == s.name; });
    // The checks below overwrite this error, so a wrong name, game or password is reported even
    // while refuseWith() is active. The slot comes first, because the other checks read it.
    std::string refusal = m_refusal;
    if (slot == m_room.slots.end())
        refusal = "InvalidSlot";
    else if (command.at("game") != slot->game)
        refusal = "InvalidGame";
    else if (command.at("password") != m_room.password)
        refusal = "InvalidPassword";
    // The connection stays open with slot 0, so the client can try again.
    if (!refusal.empty()) return send(line, {{"cmd", "ConnectionRefused"}, {"errors", {refusal}}});

    client.slot = slot->number;
    client.tags = command.at("tags");
    json players = json::array(), info = json::object();
    for (const ScriptedSlot& s : m_room.slots) {
        players.push_back({{"team", 0}, {"slot", s.number}, {"alias", s.name}, {"name", s.name}});
        info[std::to_string(s.number)] = {{"name", s.name}, {"game", s.game}, {"type", 1}, {"group_members", json::array()}};
    }
    send(line, {{"cmd", "Connected"},
                {"team", 0},
                {"slot", slot->number},
                {"players", players},
                {"slot_info", info},
                {"slot_data", slot->data},
                {"checked_locations", slot->checked},
                {"missing_locations", slot->missing}});
    // Follows Connected, so the client knows its slot before its items arrive.
    if (!slot->items.empty()) sendItems(line, *slot, 0);
}

// Sends the items from position `from` to the end, with that position as index. With 3 items,
// `from` 2 sends one item with index 2, and 0 sends the whole list.
void ScriptedServer::sendItems(int line, const ScriptedSlot& slot, std::size_t from) {
    json items = json::array();
    for (std::size_t i = from; i < slot.items.size(); ++i) items.push_back(itemJson(slot.items[i], slot.items[i].player));
    send(line, {{"cmd", "ReceivedItems"}, {"index", from}, {"items", std::move(items)}});
}

void ScriptedServer::give(int number, const ScriptedItem& item) {
    ScriptedSlot& slot = m_room.slot(number);
    slot.items.push_back(item);
    // The item is already stored, so a later join or Sync still delivers it.
    if (m_room.isMute) return;
    for (const auto& [line, client] : m_clients)
        if (client.slot == number) sendItems(line, slot, slot.items.size() - 1);
}

void ScriptedServer::check(const Client& client, const json& command) {
    if (m_room.isDeaf) return;
    ScriptedSlot& slot = m_room.slot(client.slot);
    std::vector<i64> fresh;
    for (const i64 location : command.at("locations")) {
        ++m_room.checkCount[location];
        // Skips locations that are unknown or already checked, so a repeated check is counted but
        // never gives its item twice. If 10 is missing and 12 is checked, a check of both leaves
        // only 10 in `fresh`.
        if (!slot.missing.erase(location)) continue;
        slot.checked.insert(location);
        fresh.push_back(location);
    }
    if (fresh.empty()) return;
    for (const auto& [line, other] : m_clients)
        if (other.slot == client.slot) send(line, {{"cmd", "RoomUpdate"}, {"checked_locations", fresh}});
    for (const i64 location : fresh) {
        const auto placed = m_room.placed.find(location);
        // `player` changes its meaning here: in `placed` it is the receiver, in a slot's items the
        // finder. If slot 1 checks location 100, which holds item 7 for slot 2, slot 2 gets {7,
        // 100, 1}.
        if (placed != m_room.placed.end()) give(placed->second.player, {placed->second.item, location, client.slot, placed->second.flags});
    }
}

void ScriptedServer::scout(int line, const Client& client, const json& command) {
    json found = json::array();
    for (const i64 location : command.at("locations")) {
        // Each scouted location must be in `placed`, otherwise at() throws an exception that
        // message() doesn't catch.
        const ScriptedItem& item = m_room.placed.at(location);
        found.push_back(itemJson(item, item.player));
        if (command.at("create_as_hint") == 0) continue;
        const json part = {{"type", "item_id"}, {"text", std::to_string(item.item)}, {"player", item.player}};
        // Hints go out one per location, before the LocationInfo. Their item names the scouting
        // slot as `player`, and the receiver stands in `receiving`.
        send(line,
             {{"cmd", "PrintJSON"}, {"type", "Hint"}, {"receiving", item.player}, {"found", false}, {"item", itemJson(item, client.slot)}, {"data", {part}}});
    }
    send(line, {{"cmd", "LocationInfo"}, {"locations", found}});
}

void ScriptedServer::bounce(json command) {
    command["cmd"] = "Bounced";
    // A list that the command lacks matches nobody.
    const auto has = [&](const char* list, const json& value) {
        return command.contains(list) && std::find(command[list].begin(), command[list].end(), value) != command[list].end();
    };
    for (const auto& [line, client] : m_clients) {
        if (client.slot == 0) continue;
        const bool tagged = command.contains("tags") && meet(client.tags, command["tags"]);
        // One match is enough, and a client gets the packet once even if several match. The sender
        // gets it too if it matches.
        if (tagged || has("slots", client.slot) || has("games", m_room.slot(client.slot).game)) send(line, command);
    }
}

void ScriptedServer::get(int line, json command) {
    json values = json::object();
    // A key without a stored value is answered with null.
    for (const std::string key : command.at("keys")) values[key] = m_room.storage.contains(key) ? m_room.storage[key] : json();
    // The reply is the changed request, so extra fields of the client come back to it.
    command["cmd"] = "Retrieved";
    command["keys"] = values;
    send(line, command);
}

void ScriptedServer::set(int line, const Client& client, json command) {
    const std::string key = command.at("key");
    const auto stored = m_room.storage.find(key);
    const json old = stored == m_room.storage.end() ? command.at("default") : stored->second;
    json value = old;
    // Each step works on the result of the one before: from 0, add 5 and then max 3 give 5. If a
    // step throws, the storage keeps its old value, because it is written only afterwards.
    for (const json& step : command.at("operations")) value = applied(value, step.at("operation"), step.at("value"));
    m_room.storage[key] = value;

    command["cmd"] = "SetReply";
    command["value"] = value;
    command["original_value"] = old;
    command["slot"] = client.slot;
    // Watchers are told even if the value stayed the same. A sender that also watches the key gets
    // a single reply.
    for (const auto& [other, watcher] : m_clients)
        if (watcher.watched.contains(key) || (other == line && command.at("want_reply"))) send(other, command);
}
