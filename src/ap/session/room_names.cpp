/*
 * Keeps the item and location names of a room's games, taking each game from the disk store if its
 * stamp fits and otherwise listing it for a request to the server. The room's first packet goes
 * through readRoomInfo, which may drop the earlier room's stamps and then looks for each game;
 * packages from the server go through readDataPackage, which accepts only games noted in m_asked.
 * Both paths end in hold, which builds the tables and counts their memory. JSON errors don't leave
 * the two read methods but travel in the returned news.
 */
#include "ap/session/room_names.h"
#include "core/utf8.h"
#include <algorithm>
#include <nlohmann/json.hpp>

using json = nlohmann::json;

namespace {

// Gives a shared null value for a missing member and also if `object` is no object, so calls can
// be nested without checks.
const json& memberOf(const json& object, const std::string& name) {
    static const json& none = *new json;  // never destroyed, because the connection's thread may outlive the program's statics
    const auto found = object.is_object() ? object.find(name) : object.end();
    return found == object.end() ? none : *found;
}

// Cuts long texts, because checksums and the seed's name stay in memory.
std::string textOf(const json& value) {
    return value.is_string() ? std::string(Utf8_Cut(value.get_ref<const std::string&>(), RoomBounds::Name)) : std::string();
}
i64 numberOf(const json& value) { return value.is_number_integer() ? value.get<i64>() : 0; }

}  // namespace

// Throws a JSON exception if an id isn't a number; the callers of `hold` catch it.
NameTable::NameTable(const json& idsByName) {
    std::size_t bytes = 0;
    // Reserving first matters for more than speed: memory() counts capacity, so spare room from
    // repeated growth would use up the limit.
    for (const auto& [name, unused] : idsByName.items()) bytes += std::min(name.size(), RoomBounds::Name);
    m_text.reserve(bytes);
    m_entries.reserve(idsByName.size());
    for (const auto& [name, id] : idsByName.items()) {
        const std::string_view cut = Utf8_Cut(name, RoomBounds::Name);
        // Offsets stay valid when the table is moved, which views into m_text might not.
        m_entries.push_back({id.get<i64>(), u32(m_text.size()), u32(cut.size())});
        m_text += cut;
    }
    // Must be stable: `find` takes the last of several entries with the same id, so their order
    // has to survive the sorting.
    std::ranges::stable_sort(m_entries, {}, &Entry::id);
}

std::optional<std::string_view> NameTable::find(i64 id) const {
    // Finds the first entry above `id`, so the one before it is the only candidate. With ids 3, 5,
    // 5 and a search for 5 this is the end, and the second 5 is returned.
    const auto after = std::ranges::upper_bound(m_entries, id, {}, &Entry::id);
    if (after == m_entries.begin() || std::prev(after)->id != id) return {};
    return std::string_view(m_text).substr(std::prev(after)->start, std::prev(after)->length);
}

bool RoomNames::Stamp::answers(const Stamp& asked) const {
    // A checksum decides alone if the room gives one. Without it the versions must be equal, and
    // version 0 never fits, so such names are requested again.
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
    // Coming back to the same room keeps the stamps, so names that were already passed on aren't
    // read again. Too many held games count as another room, which bounds m_held.
    if (room == m_room && m_held.size() <= RoomBounds::Games) return false;
    m_room = room;
    m_held.clear();
    m_store->enterRoom(room);
    return true;
}

// The names count towards the memory limit as long as the returned object exists.
SharedNames RoomNames::shared(GameNames names) const {
    constexpr std::size_t Game = 1024;  // estimated bytes that the names of one game take besides both tables
    const std::size_t memory = Game + names.items.memory() + names.locations.memory();
    *m_memory += memory;
    // The deleter shares ownership of the counter, because the names may outlive this object. The
    // counter is atomic since the last owner may be on another thread.
    return {new GameNames(std::move(names)), [memory, all = m_memory](const GameNames* unused) {
                delete unused;
                *all -= memory;
            }};
}

// Takes over the names of one game. False: the memory limit is reached, so these names stay unknown and are not requested again.
bool RoomNames::hold(const std::string& game, const json& package, NamesNews& news) {
    // Comes before the stamp is stored: if a table can't be read, the exception leaves m_held
    // unchanged.
    SharedNames names = shared({NameTable(package.at("item_name_to_id")), NameTable(package.at("location_name_to_id"))});
    // Stored even if the limit turns out to be reached, so that `find` regards the game as
    // settled.
    m_held[game] = stampOf(package);
    if (*m_memory > most) {
        ApClient_Say("The room has too many names: those of " + game + " stay unknown");
        news.isFull = true;
        return false;
    }
    news.games[game] = std::move(names);
    return true;
}

void RoomNames::findAll(const json& packet, NamesNews& news) {
    const json& games = memberOf(packet, "games");
    if (!games.is_array() || games.size() > RoomBounds::Games) return;
    // Throws if an entry isn't a text; readRoomInfo then reports the problem.
    auto played = games.get<std::set<std::string>>();
    std::erase_if(played, [](const std::string& game) { return game.size() > RoomBounds::Name; });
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
    // The stamp of the loaded package is compared too, since the store may hold another version.
    if (!m_store->load(game, asked.checksum, package) || !stampOf(package).answers(asked)) return false;
    try {
        // The result is ignored on purpose: names refused for lack of memory must not be listed as
        // missing.
        hold(game, package, news);
    } catch (const json::exception&) { return false; }  // a damaged file: the names are requested from the server
    return true;
}

void RoomNames::takeAll(const json& data, NamesNews& news) {
    // Erasing first makes a second package for the same game count as not requested.
    for (const auto& [game, package] : data.at("games").items())
        if (m_asked.erase(game) && hold(game, package, news)) m_store->save(game, package);  // only packages that can be read may be stored
}
