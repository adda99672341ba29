// Handles what the multiworld server sends. The connection's thread parses packets, the game's thread runs the resulting tasks.
#include "ap/session/ap_client.h"
#include "ap/session/data_package.h"
#include "ap/session/room_bounds.h"
#include "ap/session/ws.h"
#include "core/json_bounded.h"
#include "core/utf8.h"
#include <algorithm>
#include <cstdlib>
#include <nlohmann/json.hpp>
#include <stdexcept>
#include <utility>

namespace {

using json = nlohmann::json;

constexpr std::size_t LongestMessage = 32'000'000;  // bytes

// Tries the text as plain JSON first and rewrites it with `Json_FromPython` only if that fails, so
// valid messages pay for one parse. The exception doesn't leave the thread: `read` turns it into a
// task.
json parse(const std::string& text) {
    auto packets = Json_ParseBounded(text, LongestMessage);
    if (!packets) packets = Json_ParseBounded(Json_FromPython(text), LongestMessage);
    if (!packets) throw std::runtime_error("no valid JSON, too deeply nested, or too much in it");
    return std::move(*packets);
}

// Returns `list`. Throws if it has more than `most` elements: no honest room sends so many, and reading them would take long.
const json& bounded(const json& list, std::size_t most) {
    // `size()` is 0 for null and 1 for a number or a string, so such values pass here whatever
    // their length. The type is checked only when the caller converts or reads the value.
    if (list.size() > most) throw std::length_error("too long a list");
    return list;
}

// In a room's data storage this program keeps only numbers, and lists and tables of numbers. Any other value comes from another program and is discarded here,
// so that the game's thread spends no time on it.
json reduced(json value) {
    if (value.is_number() || value.is_null()) return value;
    if (!value.is_structured() || value.size() > RoomBounds::Locations) return json::value_t::discarded;
    // Unsuitable parts are replaced, not erased, so positions and keys stay: [1, "a", 2] becomes
    // [1, discarded, 2]. Lists inside lists are discarded as well.
    for (json& part : value)
        if (!part.is_number()) part = json::value_t::discarded;
    return value;
}

// Throws if `text` isn't a string, so a null that `packet[...]` inserted for a missing key ends
// the reading here.
std::string shortText(const json& text, std::size_t most = RoomBounds::Name) { return std::string(Utf8_Cut(text.get_ref<const std::string&>(), most)); }

// A missing or null field gives an empty list. A list that is too long, or an element of the wrong
// type, throws.
template <class T> std::vector<T> listOf(const json& packet, const char* name, std::size_t most) {
    const auto found = packet.find(name);
    return found == packet.end() || found->is_null() ? std::vector<T>{} : bounded(*found, most).get<std::vector<T>>();
}

// A missing field leaves `out` empty, while one that is present must convert to T or the packet
// fails. The limit matters for lists such as `tags`, since a single value has size 1.
template <class T> void take(const json& packet, const char* name, std::optional<T>& out) {
    if (const auto found = packet.find(name); found != packet.end()) out = bounded(*found, RoomBounds::Parts).get<T>();
}

// `flags` may be missing, the other three fields may not. The default is `0u` because `value`
// returns the type of its default, and flags are unsigned.
APClient::NetworkItem readItem(const json& item, i32 index) {
    return {item.at("item").get<i64>(), item.at("location").get<i64>(), item.at("player").get<i32>(), item.value("flags", 0u), index};
}

APClient::Players readPlayers(const json& list) {
    APClient::Players players;
    for (const json& each : bounded(list, RoomBounds::Players)) {
        const APClient::NetworkPlayer player{each.at("team").get<i32>(), each.at("slot").get<i32>(), shortText(each.at("alias")), shortText(each.at("name"))};
        // `emplace` keeps the first entry if the list names the same team and slot twice.
        players.emplace(std::pair(player.team, player.slot), player);
    }
    return players;
}

// JSON object keys are text, so "3" becomes slot 3. A key that doesn't begin with a number becomes
// 0, and if two keys give the same number, the later one wins.
std::map<i32, APClient::NetworkSlot> readSlots(const json& slots) {
    std::map<i32, APClient::NetworkSlot> read;
    for (const auto& [number, slot] : bounded(slots, RoomBounds::Players).items())
        read[std::atoi(number.c_str())] = {shortText(slot.at("name")), shortText(slot.at("game")), slot.at("type").get<i32>(),
                                           bounded(slot.at("group_members"), RoomBounds::Players).get<std::vector<i32>>()};
    return read;
}

}  // namespace

// Runs on the connection's thread. The reader must not access the client, which may already be destroyed.
struct APClient::PacketReader {
    using Task = std::function<void(APClient&)>;  // runs on the game's thread
    using SeedReader = decltype(APClient::readSlotData);

    // These members are copies or shared owners, so the connection's thread can go on reading
    // after the client is gone.
    const SeedReader readSlotData;
    const std::shared_ptr<RoomNames> names;
    const std::string server, game;
    // This and `entriesLeft` carry over from message to message, so the same reader must serve the
    // whole connection.
    bool wasGreeted = false;
    int entriesLeft = 8;  // how many Connected packets are still accepted: each one brings a whole seed, and an honest server sends one per connection

    std::vector<Task> read(const std::string& text);

private:
    // Each reader does the checking and converting at once and puts the results into the task it
    // returns, so the game's thread only has to store them and call handlers. Packets are not
    // const because the readers move parts out of them, and because `packet["x"]` inserts null for
    // a missing key.
    Task readPacket(json& packet);
    Task readRoomInfo(json& packet);
    Task readConnectionRefused(json& packet);
    Task readConnected(json& packet);
    Task readReceivedItems(json& packet);
    Task readLocationInfo(json& packet);
    Task readRoomUpdate(json& packet);
    Task readDataPackage(json& packet);
    Task readPrint(json& packet);
    Task readPrintJson(json& packet);
    Task readBounced(json& packet);
    Task readRetrieved(json& packet);
    Task readSetReply(json& packet);
};

struct APClient::Message {
    std::vector<PacketReader::Task> tasks;
    // Index of the task to run next; equal to `tasks.size()` when the message is finished.
    std::size_t next = 0;
};

wslink::WS::Reader APClient::messageReader() {
    return [this, reader = PacketReader{readSlotData, m_roomNames, m_uri.substr(m_uri.find("://")), m_game}](const std::string& text) mutable {
        return [this, message = std::make_shared<Message>(Message{reader.read(text)})] { return takeNext(*message); };
    };
}

// Runs one task per call, so the caller can spread a long message over time. Three tasks give
// false, false, true; a message without tasks gives true at once.
bool APClient::takeNext(Message& message) {
    try {
        if (message.next < message.tasks.size()) message.tasks[message.next++](*this);
    } catch (const std::exception& error) {
        ApClient_Say(std::string("onmessage() error: ") + error.what());
        // Later packets may build on the failed one, so the rest of the message is dropped.
        message.next = message.tasks.size();
    }
    return message.next == message.tasks.size();
}

// Errors become a task that throws, so they are reported on the game's thread by `takeNext`, in
// their place in the order. If the second of three packets is faulty, the first one's task still
// runs, then the error is reported, and the third packet is never read.
std::vector<APClient::PacketReader::Task> APClient::PacketReader::read(const std::string& text) {
    std::vector<Task> tasks;
    try {
        json packets = parse(text);
        bounded(packets, RoomBounds::Packets);
        for (json& packet : packets) {
            if (Task task = readPacket(packet)) tasks.push_back(std::move(task));
            packet = nullptr;  // frees memory: a long message would be held twice
        }
    } catch (const std::exception& error) {
        // Only the text is kept, because the exception object ends with this block.
        tasks.push_back([what = std::string(Utf8_Cut(error.what(), RoomBounds::Reason))](APClient&) { throw std::runtime_error(what); });
    }
    return tasks;
}

APClient::PacketReader::Task APClient::PacketReader::readPacket(json& packet) {  // returns an empty task for an unknown command
    using Readers = std::unordered_map<std::string, Task (PacketReader::*)(json&)>;
    static const Readers& readers = *new Readers{
        // never destroyed, because the connection's thread may outlive the program's statics
        {"RoomInfo", &PacketReader::readRoomInfo},         {"ConnectionRefused", &PacketReader::readConnectionRefused},
        {"Connected", &PacketReader::readConnected},       {"ReceivedItems", &PacketReader::readReceivedItems},
        {"LocationInfo", &PacketReader::readLocationInfo}, {"RoomUpdate", &PacketReader::readRoomUpdate},
        {"DataPackage", &PacketReader::readDataPackage},   {"Print", &PacketReader::readPrint},
        {"PrintJSON", &PacketReader::readPrintJson},       {"Bounced", &PacketReader::readBounced},
        {"Retrieved", &PacketReader::readRetrieved},       {"SetReply", &PacketReader::readSetReply},
    };
    // A packet without `cmd` yields null here, and `get` throws, which ends the reading of the
    // message. An unknown command is merely skipped.
    const auto reader = readers.find(packet["cmd"].get<std::string>());
    return reader == readers.end() ? nullptr : (this->*reader->second)(packet);
}

APClient::PacketReader::Task APClient::PacketReader::readRoomInfo(json& packet) {
    // The flag is set before anything is read, so even a faulty RoomInfo counts as the first.
    if (std::exchange(wasGreeted, true)) throw std::runtime_error("a second RoomInfo");
    NetworkVersion version;
    if (const json& told = packet["version"]; !told.is_null()) version = {told.value("major", 0), told.value("minor", 0), told.value("build", 0)};
    // The captures are evaluated here, on the connection's thread, including
    // `names->readRoomInfo`. Only the body runs on the game's thread.
    return [version, seed = shortText(packet["seed_name"]), checksum = Json_Text(packet["datapackage_checksums"], game),
            listsGames = packet["games"].is_array(), news = names->readRoomInfo(server, packet)](APClient& client) mutable {
        client.m_serverVersion = version;
        client.m_seedName = seed;
        // The states are declared in the order of progress, so `max` can't take the client back
        // from SLOT_CONNECTED.
        client.m_state = std::max(client.m_state, State::ROOM_INFO);
        client.m_store->announce(client.m_game, checksum);
        // Unsent requests are dropped together with their queue, but those already sent will still
        // be answered and must stay counted. With 3 requests of which 1 is on its way, 1 remains.
        client.m_packageRequests = client.m_packagesOnWay;
        client.m_packagesToAsk.clear();
        client.takeNames(news);
        client.m_packageValid = listsGames && news.missing.empty();

        if (client.m_on.roomInfo) client.m_on.roomInfo();
        if (!client.m_packageValid) client.GetDataPackage(news.missing);
    };
}

// Swaps the names in, so the old ones end up in `news` and are freed with the task. For another
// room the whole table is replaced; otherwise only the games in `news` are, and the rest keep
// their names.
void APClient::takeNames(NamesNews& news) {
    if (news.isOtherRoom)
        m_names.swap(news.games);
    else
        for (auto& [game, names] : news.games) m_names[game].swap(names);
    // The queued requests are no longer needed. The count falls by the same number, so 5 requests
    // with 3 unsent leave the 2 that were sent.
    if (news.isFull) {
        m_packageRequests -= int(m_packagesToAsk.size());
        m_packagesToAsk.clear();
    }
    // Comes last, so that the names which could be read are kept. Rethrowing preserves the
    // exception's type, on which the handling in `readDataPackage` depends.
    if (news.problem) std::rethrow_exception(news.problem);
}

APClient::PacketReader::Task APClient::PacketReader::readDataPackage(json& packet) {
    return [news = names->readDataPackage(packet["data"])](APClient& client) mutable {
        client.m_packageValid = false;
        // An answer nobody asked for must not push the count below zero.
        client.m_packagesOnWay = std::max(client.m_packagesOnWay - 1, 0);
        try {
            client.takeNames(news);
        } catch (const json::exception&) {  // one answer was faulty, but the other games still need their names
            // The faulty answer isn't subtracted from `m_packageRequests`, so the names don't
            // count as valid, but the next request can go out.
            client.askForPackages();
            throw;
        }
        // With 2 open requests the count drops to 1 and the next one is asked for; with 1 it drops
        // to 0 and the names are complete.
        if (client.m_packageRequests == 0 || --client.m_packageRequests > 0) return client.askForPackages();
        client.m_packageValid = true;
        if (client.m_on.dataPackageChanged) client.m_on.dataPackageChanged();
    };
}

APClient::PacketReader::Task APClient::PacketReader::readRoomUpdate(json& packet) {
    std::optional<Players> players;
    if (packet["players"].is_array()) players = readPlayers(packet["players"]);
    return [players = std::move(players), checked = listOf<i64>(packet, "checked_locations", RoomBounds::Locations)](APClient& client) mutable {
        Ids fresh;
        for (const i64 location : checked) {
            // `erase` also filters duplicates: if 5 and 7 are missing and the update lists 5, 5,
            // 9, only 5 is reported.
            if (!client.m_missing.erase(location)) continue;  // already checked, or not a location of the slot
            client.m_checked.insert(location);
            fresh.push_back(location);
        }
        if (client.m_on.locationChecked && !fresh.empty()) client.m_on.locationChecked(fresh);
        // The players change after the location handler has run, so that handler still sees the
        // old list, while the room-update handler sees the new one. Without a list in the packet
        // the players stay.
        if (players) client.m_players.swap(*players);
        if (client.m_on.roomUpdate) client.m_on.roomUpdate();
    };
}

APClient::PacketReader::Task APClient::PacketReader::readConnectionRefused(json& packet) {
    return [errors = listOf<std::string>(packet, "errors", RoomBounds::Parts)](APClient& client) {
        if (client.m_on.slotRefused) client.m_on.slotRefused(errors);
    };
}

APClient::PacketReader::Task APClient::PacketReader::readConnected(json& packet) {
    // Counts down before reading, so faulty packets count too: eight are accepted and the ninth
    // throws.
    if (--entriesLeft < 0) throw std::runtime_error("one Connected too many");
    std::optional<std::map<i32, NetworkSlot>> slots;
    if (packet["slot_info"].is_object()) slots = readSlots(packet["slot_info"]);
    const Ids checked = listOf<i64>(packet, "checked_locations", RoomBounds::Locations),
              missing = listOf<i64>(packet, "missing_locations", RoomBounds::Locations);
    json& slotData = packet["slot_data"];
    // Must come before the task is built, since the capture below moves the slot data out of the
    // packet. The reference stays valid when `packet[...]` inserts keys, because JSON objects are
    // a `std::map`.
    const auto seed = readSlotData ? readSlotData(slotData) : nullptr;
    return [team = packet["team"].get<i32>(), slot = packet["slot"].get<i32>(), players = readPlayers(packet["players"]), slots = std::move(slots), checked,
            checkedSet = std::set(checked.begin(), checked.end()), missingSet = std::set(missing.begin(), missing.end()), seed,
            slotData = std::move(slotData)](APClient& client) mutable {
        // Swapping makes this its own inverse. The first call puts the new values into the client
        // and keeps the old ones in the task, and a second call restores them. Without `slot_info`
        // the client's slot table is left alone both times.
        const auto exchange = [&] {
            std::swap(client.m_team, team);
            std::swap(client.m_slot, slot);
            client.m_players.swap(players);
            client.m_checked.swap(checkedSet);
            client.m_missing.swap(missingSet);
            if (slots) client.m_slotInfo.swap(*slots);
        };
        client.m_state = State::SLOT_CONNECTED;
        exchange();
        client.sendQueuedChecks();
        if (client.m_on.slotConnected) client.m_on.slotConnected(slotData, seed);
        // Resets the flag for the next connection. After a refusal the location handler isn't
        // called and the queued hints stay queued.
        if (std::exchange(client.m_isSlotRefused, false)) return exchange();
        // Passes the whole list, unlike RoomUpdate, which reports only locations that were still
        // missing.
        if (client.m_on.locationChecked && !checked.empty()) client.m_on.locationChecked(checked);
        if (client.m_state != State::SLOT_CONNECTED) return;  // the handlers may have closed the connection
        client.sendQueuedHints();
        client.askForPackages();
    };
}

// Requests leave their queue after they were sent, so that a failure loses none.
void APClient::sendQueuedChecks() {
    if (m_queuedChecks.empty()) return;
    // One command carries all queued locations, ascending and without duplicates because they come
    // from a set.
    LocationChecks({m_queuedChecks.begin(), m_queuedChecks.end()});
    m_queuedChecks.clear();
}

void APClient::sendQueuedHints() {
    // The erase runs only after the body has succeeded. If the second of three groups throws, the
    // first is gone and the other two wait for the next connection. The two loops below work the
    // same way.
    for (; !m_queuedScouts.empty(); m_queuedScouts.erase(m_queuedScouts.begin())) {
        const auto& [createAsHint, locations] = *m_queuedScouts.begin();
        if (!locations.empty()) LocationScouts({locations.begin(), locations.end()}, createAsHint);
    }
    for (; !m_queuedHintUpdates.empty(); m_queuedHintUpdates.erase(m_queuedHintUpdates.begin())) {
        const HintUpdate& update = m_queuedHintUpdates.front();
        UpdateHint(update.player, update.location, update.status);
    }
    for (; !m_queuedHints.empty(); m_queuedHints.erase(m_queuedHints.begin())) {
        // `target` is the pair of player and hint status under which the locations were queued.
        const auto& [target, locations] = *m_queuedHints.begin();
        if (!locations.empty()) CreateHints({locations.begin(), locations.end()}, target.first, target.second);
    }
}

static std::vector<APClient::NetworkItem> readItems(const json& list, i32 index, i32 step) {
    std::vector<APClient::NetworkItem> items;
    // `exchange` gives the current index and advances it: start 10 and step 1 number the items 10,
    // 11, 12, while start -1 and step 0 mark all of them as only mentioned.
    for (const json& item : bounded(list, RoomBounds::Items)) items.push_back(readItem(item, std::exchange(index, index + step)));
    return items;
}

APClient::PacketReader::Task APClient::PacketReader::readReceivedItems(json& packet) {
    const i32 index = packet["index"].get<i32>();
    // The sign is tested first, because a negative index would turn into a huge number when
    // converted to `size_t`. The limit applies to the end of the range, so a few items at a very
    // high index are refused too.
    if (index < 0 || std::size_t(index) + packet["items"].size() > RoomBounds::Items) throw std::length_error("too many items");
    return [items = readItems(packet["items"], index, 1)](APClient& client) {
        if (client.m_on.itemsReceived) client.m_on.itemsReceived(items);
    };
}

APClient::PacketReader::Task APClient::PacketReader::readLocationInfo(json& packet) {
    return [items = readItems(packet["locations"], -1, 0)](APClient& client) {
        if (client.m_on.locationInfo) client.m_on.locationInfo(items);
    };
}

APClient::PacketReader::Task APClient::PacketReader::readPrint(json& packet) {
    return [text = packet["text"].get<std::string>()](APClient& client) {
        if (client.m_on.print) client.m_on.print(text);
    };
}

APClient::PacketReader::Task APClient::PacketReader::readPrintJson(json& packet) {
    PrintJSONArgs args;
    for (const json& part : bounded(packet["data"], RoomBounds::MessageParts)) {
        TextNode node{
            part.value("type", ""),      "", std::string(Utf8_Cut(part.value("text", ""), RoomBounds::Text)), part.value("player", 0), part.value("flags", 0u),
            part.value("hint_status", 0)};
        // Read separately because `value` would throw for a color that isn't text. Here such a
        // color just stays empty.
        if (const auto color = part.find("color"); color != part.end() && color->is_string()) node.color = color->get<std::string>();
        args.data.push_back(std::move(node));
    }
    args.type = packet.value("type", "");
    take(packet, "receiving", args.receiving);
    // An item that is present must be complete, or the whole packet fails.
    if (const auto item = packet.find("item"); item != packet.end()) args.item = readItem(*item, -1);
    take(packet, "found", args.found);
    take(packet, "team", args.team);
    take(packet, "slot", args.slot);
    take(packet, "message", args.message);
    take(packet, "tags", args.tags);
    take(packet, "countdown", args.countdown);
    return [args = std::move(args)](APClient& client) {
        if (client.m_on.printJson) client.m_on.printJson(args);
    };
}

APClient::PacketReader::Task APClient::PacketReader::readBounced(json& packet) {
    // `packet[...]` adds `tags` and `data` as null if the sender left them out, so the handler
    // finds both keys in any case.
    bounded(packet["tags"], RoomBounds::Parts);
    if (json& data = packet["data"]; data.is_object())
        for (json& value : data)
            if (value.is_string()) value = shortText(value, RoomBounds::Text);
    return [packet = std::move(packet)](APClient& client) {
        if (client.m_on.bounced) client.m_on.bounced(packet);
    };
}

APClient::PacketReader::Task APClient::PacketReader::readRetrieved(json& packet) {
    bounded(packet["keys"], RoomBounds::Parts);
    // Values are replaced in place, so the handler still gets each key, even if its value was
    // discarded.
    for (json& value : packet["keys"]) value = reduced(std::move(value));
    return [values = std::move(packet["keys"])](APClient& client) {
        if (client.m_on.retrieved) client.m_on.retrieved(values);
        // An empty answer belongs to a `Get` without keys, which only marks that the values
        // requested earlier have arrived. After that, further names may be asked for.
        if (!values.empty() || client.m_getsOnWay == 0) return;
        --client.m_getsOnWay;
        client.askForPackages();
    };
}

APClient::PacketReader::Task APClient::PacketReader::readSetReply(json& packet) {
    // `value` is required, so `at` throws without it. `original_value` may be missing and then
    // becomes null.
    return [key = packet["key"].get<std::string>(), value = reduced(std::move(packet.at("value"))),
            before = reduced(std::move(packet["original_value"]))](APClient& client) {
        if (client.m_on.setReply) client.m_on.setReply(key, value, before);
    };
}
