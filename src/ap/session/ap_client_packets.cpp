// What the server sends. Whatever is wrong with a message ends that message: the client stays connected and keeps what came before.
#include "ap/session/ap_client.h"
#include "ap/session/data_package.h"
#include "ap/session/room_bounds.h"
#include "ap/session/ws.h"
#include "core/json_bounded.h"
#include "core/utf8.h"
#include <algorithm>
#include <cstdlib>
#include <deque>
#include <nlohmann/json.hpp>
#include <stdexcept>

namespace {

using json = nlohmann::json;

constexpr std::size_t LongestMessage = 32'000'000;  // what the socket lets through

json parse(const std::string& text) {
    if (auto packets = Json_ParseBounded(text, LongestMessage)) return std::move(*packets);
    const auto keepNothing = [](int, json::parse_event_t, json&) { return false; };
    std::ignore = json::parse(text, keepNothing);  // throws what is wrong with it, in the library's words
    throw std::runtime_error("too deeply nested, or too much in it");
}

void tellBroken(const char* what) { ApClient_Say(std::string("onmessage() error: ") + what); }

// A list that no honest room sends ends its message before it costs time.
const json& bounded(const json& list, std::size_t most) {
    if (list.size() > most) throw std::length_error("too long a list");
    return list;
}

std::string shortText(const json& text) { return std::string(Utf8_Cut(text.get_ref<const std::string&>(), RoomBounds::Name)); }

template <class T> std::vector<T> listOf(const json& packet, const char* name, std::size_t most) {
    const auto found = packet.find(name);
    return found == packet.end() || found->is_null() ? std::vector<T>{} : bounded(*found, most).get<std::vector<T>>();
}

template <class T> void take(const json& packet, const char* name, std::optional<T>& out) {
    if (const auto found = packet.find(name); found != packet.end()) out = bounded(*found, RoomBounds::Parts).get<T>();
}

APClient::NetworkItem readItem(const json& item, i32 index) {
    return {item.at("item").get<i64>(), item.at("location").get<i64>(), item.at("player").get<i32>(), item.value("flags", 0u), index};
}

bool holdsText(const json& object, const char* name, const std::string& text) {
    const auto found = object.find(name);
    return found != object.end() && found->is_string() && found->get_ref<const std::string&>() == text;
}

const json& objectOr(const json& packet, const char* name, const json& none) {
    const auto found = packet.find(name);
    return found != packet.end() && found->is_object() ? *found : none;
}

}  // namespace

struct APClient::Message {  // as the connection's thread has read it
    json packets;
    std::deque<std::shared_ptr<SeedReading>> seeds = {};  // one for each Connected
    std::deque<NamesNews> names = {};                     // one for each RoomInfo and DataPackage
};

// A room's first words are a megabyte long, and what they say takes as long again to work out. So the connection's thread reads them; it knows nothing
// else of the client, which may be gone by then.
wslink::WS::Reader APClient::messageReader() {
    return [this, readSlotData = readSlotData, names = m_roomNames, server = m_uri.substr(m_uri.find("://"))](const std::string& text) -> wslink::WS::Notice {
        static const json& nothing = *new json;  // that thread may outlive the program's statics
        try {
            const auto message = std::make_shared<Message>(Message{parse(text)});
            for (json& packet : message->packets) {
                if (readSlotData && holdsText(packet, "cmd", "Connected")) message->seeds.push_back(readSlotData(objectOr(packet, "slot_data", nothing)));
                if (holdsText(packet, "cmd", "RoomInfo")) message->names.push_back(names->readRoomInfo(server, packet));
                if (holdsText(packet, "cmd", "DataPackage")) message->names.push_back(names->readDataPackage(std::exchange(packet["data"], nullptr)));
            }
            return [this, message] { takeAll(*message); };
        } catch (const std::exception& error) {
            return [what = std::string(error.what())] { tellBroken(what.c_str()); };
        }
    };
}

void APClient::takeAll(Message& message) {
    static const std::unordered_map<std::string, void (APClient::*)(json&)> readers{
        {"RoomInfo", &APClient::ReadRoomInfo},         {"ConnectionRefused", &APClient::ReadConnectionRefused},
        {"Connected", &APClient::ReadConnected},       {"ReceivedItems", &APClient::ReadReceivedItems},
        {"LocationInfo", &APClient::ReadLocationInfo}, {"RoomUpdate", &APClient::ReadRoomUpdate},
        {"DataPackage", &APClient::ReadDataPackage},   {"Print", &APClient::ReadPrint},
        {"PrintJSON", &APClient::ReadPrintJson},       {"Bounced", &APClient::ReadBounced},
        {"Retrieved", &APClient::ReadRetrieved},       {"SetReply", &APClient::ReadSetReply},
    };
    m_message = &message;
    try {
        for (json& packet : message.packets) {
            const auto reader = readers.find(packet["cmd"].get<std::string>());
            if (reader != readers.end()) (this->*reader->second)(packet);
        }
    } catch (const std::exception& error) { tellBroken(error.what()); }
    m_message = nullptr;
}

// The room

void APClient::ReadRoomInfo(json& packet) {
    static const json nothing = json::object();
    const json& version = packet["version"];
    m_serverVersion = {};
    if (!version.is_null()) m_serverVersion = {version.value("major", 0), version.value("minor", 0), version.value("build", 0)};
    m_seedName = shortText(packet["seed_name"]);
    m_state = std::max(m_state, State::ROOM_INFO);

    const json& checksums = objectOr(packet, "datapackage_checksums", nothing);
    m_store->announce(m_game, checksums.contains(m_game) && checksums[m_game].is_string() ? checksums[m_game].get<std::string>() : "");
    m_packageRequests = m_packagesOnWay;
    m_packagesToAsk.clear();
    const Texts missing = takeNames().missing;
    m_packageValid = packet["games"].is_array() && missing.empty();

    if (m_on.roomInfo) m_on.roomInfo();  // sends Connect, ahead of the requests
    if (!m_packageValid) GetDataPackage(missing);
}

NamesNews APClient::takeNames() {
    NamesNews news = std::move(m_message->names.front());
    m_message->names.pop_front();
    if (news.isOtherRoom) m_names.clear();
    for (auto& [game, names] : news.games) m_names[game] = std::move(names);
    if (news.isFull) {
        m_packageRequests -= int(m_packagesToAsk.size());
        m_packagesToAsk.clear();
    }
    if (news.problem) std::rethrow_exception(news.problem);
    return news;
}

void APClient::ReadDataPackage(json&) {
    m_packageValid = false;
    m_packagesOnWay = std::max(m_packagesOnWay - 1, 0);
    try {
        takeNames();
    } catch (const json::exception&) {  // the others may be better
        askForPackages();
        throw;
    }
    if (m_packageRequests == 0 || --m_packageRequests > 0) return askForPackages();
    m_packageValid = true;
    if (m_on.dataPackageChanged) m_on.dataPackageChanged();
}

void APClient::ReadRoomUpdate(json& packet) {
    Ids fresh;
    for (const i64 location : listOf<i64>(packet, "checked_locations", RoomBounds::Locations)) {
        if (!m_missing.erase(location)) continue;  // known, or none of the slot's
        m_checked.insert(location);
        fresh.push_back(location);
    }
    if (m_on.locationChecked && !fresh.empty()) m_on.locationChecked(fresh);
    if (packet["players"].is_array()) ReadPlayers(packet["players"]);
    if (m_on.roomUpdate) m_on.roomUpdate();
}

// The slot

void APClient::ReadConnectionRefused(json& packet) {
    if (m_on.slotRefused) m_on.slotRefused(listOf<std::string>(packet, "errors", RoomBounds::Parts));
}

void APClient::ReadConnected(json& packet) {
    std::shared_ptr<SeedReading> seed;
    if (!m_message->seeds.empty()) {
        seed = std::move(m_message->seeds.front());
        m_message->seeds.pop_front();
    }
    m_state = State::SLOT_CONNECTED;
    m_team = packet["team"].get<i32>();
    m_slot = packet["slot"].get<i32>();
    ReadPlayers(packet["players"]);
    const Ids checked = listOf<i64>(packet, "checked_locations", RoomBounds::Locations);
    const Ids missing = listOf<i64>(packet, "missing_locations", RoomBounds::Locations);
    m_checked = {checked.begin(), checked.end()};
    m_missing = {missing.begin(), missing.end()};
    sendQueuedChecks();

    if (packet["slot_info"].is_object()) {
        m_slotInfo.clear();
        for (const auto& [number, slot] : bounded(packet["slot_info"], RoomBounds::Players).items()) {
            m_slotInfo[std::atoi(number.c_str())] = {shortText(slot.at("name")), shortText(slot.at("game")), slot.at("type").get<i32>(),
                                                     slot.at("group_members").get<std::vector<i32>>()};
        }
    }
    if (m_on.slotConnected) m_on.slotConnected(packet["slot_data"], seed);
    if (m_on.locationChecked && !checked.empty()) m_on.locationChecked(checked);
    sendQueuedHints();
}

void APClient::ReadPlayers(const json& players) {
    m_players.clear();
    for (const json& player : bounded(players, RoomBounds::Players))
        m_players.push_back({player.at("team").get<i32>(), player.at("slot").get<i32>(), shortText(player.at("alias")), shortText(player.at("name"))});
}

// An entry leaves its queue after it was sent: when the line drops in the middle, the next connection sends the rest.
void APClient::sendQueuedChecks() {
    if (m_queuedChecks.empty()) return;
    LocationChecks({m_queuedChecks.begin(), m_queuedChecks.end()});
    m_queuedChecks.clear();
}

void APClient::sendQueuedHints() {
    for (; !m_queuedScouts.empty(); m_queuedScouts.erase(m_queuedScouts.begin())) {
        const auto& [createAsHint, locations] = *m_queuedScouts.begin();
        if (!locations.empty()) LocationScouts({locations.begin(), locations.end()}, createAsHint);
    }
    for (; !m_queuedHintUpdates.empty(); m_queuedHintUpdates.erase(m_queuedHintUpdates.begin())) {
        const HintUpdate& update = m_queuedHintUpdates.front();
        UpdateHint(update.player, update.location, update.status);
    }
    for (; !m_queuedHints.empty(); m_queuedHints.erase(m_queuedHints.begin())) {
        const auto& [target, locations] = *m_queuedHints.begin();
        if (!locations.empty()) CreateHints({locations.begin(), locations.end()}, target.first, target.second);
    }
}

// Items

void APClient::ReadReceivedItems(json& packet) {
    i32 index = packet["index"].get<i32>();
    if (index < 0 || std::size_t(index) + packet["items"].size() > RoomBounds::Items) throw std::length_error("too many items");
    std::vector<NetworkItem> items;
    for (const json& item : packet["items"]) items.push_back(readItem(item, index++));
    if (m_on.itemsReceived) m_on.itemsReceived(items);
}

void APClient::ReadLocationInfo(json& packet) {
    std::vector<NetworkItem> items;
    for (const json& item : bounded(packet["locations"], RoomBounds::Locations)) items.push_back(readItem(item, -1));
    if (m_on.locationInfo) m_on.locationInfo(items);
}

// Messages

void APClient::ReadPrint(json& packet) {
    if (m_on.print) m_on.print(packet["text"].get<std::string>());
}

void APClient::ReadPrintJson(json& packet) {
    if (!m_on.printJson) return;
    PrintJSONArgs args;
    for (const json& part : bounded(packet["data"], RoomBounds::Parts)) {
        TextNode node{part.value("type", ""), "", part.value("text", ""), part.value("player", 0), part.value("flags", 0u), part.value("hint_status", 0)};
        if (const auto color = part.find("color"); color != part.end() && color->is_string()) node.color = color->get<std::string>();
        args.data.push_back(std::move(node));
    }
    args.type = packet.value("type", "");
    take(packet, "receiving", args.receiving);
    if (const auto item = packet.find("item"); item != packet.end()) args.item = readItem(*item, -1);
    take(packet, "found", args.found);
    take(packet, "team", args.team);
    take(packet, "slot", args.slot);
    take(packet, "message", args.message);
    take(packet, "tags", args.tags);
    take(packet, "countdown", args.countdown);
    m_on.printJson(args);
}

void APClient::ReadBounced(json& packet) {
    if (m_on.bounced) m_on.bounced(packet);
}

// Data storage

void APClient::ReadRetrieved(json& packet) {
    if (m_on.retrieved) m_on.retrieved(bounded(packet["keys"], RoomBounds::Parts));
}

void APClient::ReadSetReply(json& packet) {
    if (m_on.setReply) m_on.setReply(packet["key"].get<std::string>(), packet.at("value"), packet["original_value"]);
}
