#include "ap/session/room_names.h"
#include <nlohmann/json.hpp>

using json = nlohmann::json;

namespace {

const json& memberOf(const json& object, const std::string& name) {
    static const json& none = *new json;  // this thread may outlive the program's statics
    const auto found = object.is_object() ? object.find(name) : object.end();
    return found == object.end() ? none : *found;
}

std::string textOf(const json& value) { return value.is_string() ? value.get<std::string>() : std::string(); }
i64 numberOf(const json& value) { return value.is_number_integer() ? value.get<i64>() : 0; }

GameNames namesOf(const json& package) {
    GameNames names;
    for (const auto& [name, id] : package.at("item_name_to_id").items()) names.items.insert_or_assign(id.get<i64>(), name);
    for (const auto& [name, id] : package.at("location_name_to_id").items()) names.locations.insert_or_assign(id.get<i64>(), name);
    return names;
}

}  // namespace

bool RoomNames::Stamp::answers(const Stamp& asked) const {
    return asked.checksum.empty() ? asked.version != 0 && version == asked.version : checksum == asked.checksum;
}

RoomNames::Stamp RoomNames::stampOf(const json& package) { return {textOf(memberOf(package, "checksum")), numberOf(memberOf(package, "version"))}; }

NamesNews RoomNames::readRoomInfo(const std::string& server, const json& packet) {
    NamesNews news;
    try {
        enterRoom(server + '\n' + textOf(memberOf(packet, "seed_name")));
        findAll(packet, news);
    } catch (const json::exception&) { news.problem = std::current_exception(); }
    return news;
}

NamesNews RoomNames::readDataPackage(const json& packet) {
    NamesNews news;
    try {
        takeAll(packet, news);
    } catch (const json::exception&) { news.problem = std::current_exception(); }
    return news;
}

void RoomNames::enterRoom(const std::string& room) {
    if (room == m_room) return;
    m_room = room;
    m_held.clear();
    m_store->enterRoom(room);
}

void RoomNames::findAll(const json& packet, NamesNews& news) {
    const json& games = memberOf(packet, "games");
    if (!games.is_array()) return;
    auto played = games.get<std::set<std::string>>();
    played.insert("Archipelago");
    const json &versions = memberOf(packet, "datapackage_versions"), &checksums = memberOf(packet, "datapackage_checksums");
    for (const std::string& game : played)
        if (!find(game, {textOf(memberOf(checksums, game)), numberOf(memberOf(versions, game))}, news)) news.missing.push_back(game);
    m_asked.insert(news.missing.begin(), news.missing.end());
}

// From memory or from the store.
bool RoomNames::find(const std::string& game, const Stamp& asked, NamesNews& news) {
    const auto held = m_held.find(game);
    if (held != m_held.end() && held->second.answers(asked)) return true;
    json package;
    if (!m_store->load(game, asked.checksum, package) || !stampOf(package).answers(asked)) return false;
    try {
        news.games[game] = namesOf(package);
    } catch (const json::exception&) { return false; }  // damaged on the disk: asked for again
    m_held[game] = stampOf(package);
    return true;
}

void RoomNames::takeAll(const json& packet, NamesNews& news) {
    for (const auto& [game, package] : packet.at("data").at("games").items()) {
        if (!m_asked.erase(game)) continue;
        news.games[game] = namesOf(package);  // first: what can't be read must not reach the store
        m_held[game] = stampOf(package);
        m_store->save(game, package);
    }
}
