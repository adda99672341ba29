#include "ap/session/room_names.h"
#include "core/utf8.h"
#include <nlohmann/json.hpp>

using json = nlohmann::json;

namespace {

const json& memberOf(const json& object, const std::string& name) {
    static const json& none = *new json;  // never destroyed: the connection's thread may still run while the program's static objects are destroyed
    const auto found = object.is_object() ? object.find(name) : object.end();
    return found == object.end() ? none : *found;
}

std::string textOf(const json& value) { return value.is_string() ? value.get<std::string>() : std::string(); }
i64 numberOf(const json& value) { return value.is_number_integer() ? value.get<i64>() : 0; }

void readNames(const json& table, IdTable<std::string>& names) {
    for (const auto& [name, id] : table.items()) names.insert_or_assign(id.get<i64>(), Utf8_Cut(name, RoomBounds::Name));
}

GameNames namesOf(const json& package) {
    GameNames names;
    readNames(package.at("item_name_to_id"), names.items);
    readNames(package.at("location_name_to_id"), names.locations);
    return names;
}

std::size_t memoryOf(const json& package) {
    constexpr std::size_t Entry = 96, Game = 1024;
    std::size_t bytes = Game;
    for (const char* const table : {"item_name_to_id", "location_name_to_id"})
        for (const auto& [name, unused] : package.at(table).items()) bytes += Entry + std::min(name.size(), RoomBounds::Name);
    return bytes;
}

}  // namespace

bool RoomNames::Stamp::answers(const Stamp& asked) const {
    return asked.checksum.empty() ? asked.version != 0 && version == asked.version : checksum == asked.checksum;
}

RoomNames::Stamp RoomNames::stampOf(const json& package) { return {textOf(memberOf(package, "checksum")), numberOf(memberOf(package, "version"))}; }

NamesNews RoomNames::readRoomInfo(const std::string& server, const json& packet) {
    NamesNews news;
    try {
        news.isOtherRoom = enterRoom(server + '\n' + textOf(memberOf(packet, "seed_name")));
        findAll(packet, news);
    } catch (const json::exception&) { news.problem = std::current_exception(); }
    return news;
}

NamesNews RoomNames::readDataPackage(const json& data) {
    NamesNews news;
    try {
        takeAll(data, news);
    } catch (const json::exception&) { news.problem = std::current_exception(); }
    return news;
}

bool RoomNames::enterRoom(const std::string& room) {
    if (room == m_room && m_held.size() <= RoomBounds::Games) return false;
    m_room = room;
    m_held.clear();
    m_store->enterRoom(room);
    return true;
}

// Names beyond the memory limit stay unknown and are not requested again.
bool RoomNames::hold(const std::string& game, const json& package, NamesNews& news) {
    Stamp stamp = stampOf(package);
    std::size_t others = 0;
    for (const auto& [name, held] : m_held) others += name == game ? 0 : held.memory;
    const std::size_t memory = memoryOf(package);
    const bool fits = others + memory <= most;
    if (fits) {
        news.games[game] = namesOf(package);
        stamp.memory = memory;
    } else {
        ApClient_Say("The room has too many names: those of " + game + " stay unknown");
        news.isFull = true;
    }
    m_held[game] = stamp;
    return fits;
}

void RoomNames::findAll(const json& packet, NamesNews& news) {
    const json& games = memberOf(packet, "games");
    if (!games.is_array() || games.size() > RoomBounds::Games) return;
    auto played = games.get<std::set<std::string>>();
    played.insert("Archipelago");
    const json &versions = memberOf(packet, "datapackage_versions"), &checksums = memberOf(packet, "datapackage_checksums");
    for (const std::string& game : played)
        if (!find(game, {textOf(memberOf(checksums, game)), numberOf(memberOf(versions, game))}, news)) news.missing.push_back(game);
    m_asked = {news.missing.begin(), news.missing.end()};
}

bool RoomNames::find(const std::string& game, const Stamp& asked, NamesNews& news) {
    const auto held = m_held.find(game);
    if (held != m_held.end() && held->second.answers(asked)) return true;
    json package;
    if (!m_store->load(game, asked.checksum, package) || !stampOf(package).answers(asked)) return false;
    try {
        hold(game, package, news);
    } catch (const json::exception&) { return false; }  // a damaged file: the names are requested from the server
    return true;
}

void RoomNames::takeAll(const json& data, NamesNews& news) {
    for (const auto& [game, package] : data.at("games").items())
        if (m_asked.erase(game) && hold(game, package, news)) m_store->save(game, package);  // only packages that can be read may be stored
}
