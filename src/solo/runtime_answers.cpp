// Reads the solo runtime's answers, and keeps the lists of rooms and files.
#include "core/utf8.h"
#include "psx/memcard/card_files.h"
#include "solo/options.h"
#include "solo/rooms.h"
#include "solo/runtime_events.h"
#include "solo/runtime_files.h"
#include "solo/runtime_job.h"
#include "solo/save_room.h"

#include <algorithm>

using nlohmann::json;

namespace {

// `readList` refills both vectors and `forgetRoom` erases from one, so don't keep pointers to
// their elements across either call.
struct {
    std::vector<SoloRoomSummary> rooms;
    std::vector<SoloFileEntry> files;
    std::string inboxPath, lastRoomId, lastYamlPath;
} s_lists;

// most entries that are taken from each list in an answer, since menu pages build all their rows in every frame
constexpr std::size_t MostRows = 1000;

std::string shownText(const json& from, const char* name) {  // cuts long texts, since menu pages process the whole text in every frame
    constexpr std::size_t Longest = 500;
    return std::string(Utf8_Cut(Json_Text(from, name), Longest));
}

// The origin is checked first, so an imported room gets that label even if it also names a preset.
std::string labelOf(const json& room) {
    if (Json_Text(room, "origin") == "imported") return "Imported room";
    const std::string preset = shownText(room, "preset");
    return preset.empty() ? "YAML" : preset;
}

// Sixteen characters reach to the minutes: "2027-01-02T18:30:45" becomes "2027-01-02 18:30", from
// which `Solo_DayAndTime` later takes "01-02 18:30".
std::string dateOf(const json& room) {
    constexpr std::size_t ToMinutes = 16;
    std::string date = Json_Text(room, "created").substr(0, ToMinutes);
    std::ranges::replace(date, 'T', ' ');
    return date;
}

// Returns nothing for a room with an invalid id or an unusable `slots` list, and `readList` then
// leaves it out. The id isn't cut like the shown texts, since lookups and deletion need it whole.
std::optional<SoloRoomSummary> readRoom(const json& from) {
    SoloRoomSummary room = {.roomId = Json_Text(from, "room_id"),
                            .seedName = shownText(from, "seed_name"),
                            .slot = shownText(from, "slot"),
                            .label = labelOf(from),
                            .created = dateOf(from),
                            .worldVersion = shownText(from, "room_world_version"),
                            .checksDone = Json_Int(from, "checks_done", -1),
                            .locationsTotal = Json_Int(from, "locations_total", 0),
                            .done = Json_Member(from, "done") == json(true)};
    const std::string ownVersion = shownText(from, "world_version");
    // This has to be compared before the next line fills in a missing version. A room without one
    // counts as a mismatch but shows the version from `world_version`; after the fill, both would
    // be equal and the mismatch would be lost.
    room.versionMismatch = room.worldVersion.empty() || room.worldVersion != ownVersion;
    if (room.worldVersion.empty()) room.worldVersion = ownVersion;
    if (!Solo_IsRoomId(room.roomId)) return {};
    // Without `slots` the room has a single player and `players` stays empty. With it, an empty
    // result means a bad list, so the room is refused instead of passing as a single-player one.
    if (!from.contains("slots")) return room;
    room.players = SoloJob_ReadPlayers(from["slots"]);
    return room.players.empty() ? std::nullopt : std::optional(room);
}

// For example, the inbox file "a.yaml" with the name "Ann" becomes "Inbox: a.yaml (Ann)".
std::string titleOf(const json& file, bool isPreset) {
    if (isPreset) return shownText(file, "label");
    std::string title = shownText(file, "file");
    if (file.contains("name")) title += " (" + shownText(file, "name") + ')';
    return Json_Text(file, "source") == "inbox" ? "Inbox: " + title : title;
}

void readFiles(const json& list, bool isPreset) {
    if (!list.is_array()) return;
    // The limit counts from the current size, so each list has its own 1000 rows: after 40
    // presets, the next list may fill up to 1040. Entries that aren't objects are skipped and use
    // up no row.
    const std::size_t most = s_lists.files.size() + MostRows;
    for (const json& file : list) {
        if (s_lists.files.size() == most) return;
        if (!file.is_object()) continue;
        // `path`, `id` and `name` keep their full length, since a cut path would lead to another
        // file; the texts for display are shortened.
        s_lists.files.push_back({.isPreset = isPreset,
                                 .title = titleOf(file, isPreset),
                                 .path = Json_Text(file, "path"),
                                 .id = Json_Text(file, "id"),
                                 .summary = isPreset ? shownText(file, "summary") : "",
                                 .name = Json_Text(file, "name"),
                                 .error = shownText(file, "error")});
    }
}

// Both lists are cleared first, so a list that is missing from the answer ends up empty instead of
// keeping old rows. Reading the presets before the other files gives the order that
// `Solo_GetFiles` promises.
void readList(const json& answer) {
    s_lists.rooms.clear();
    s_lists.files.clear();
    s_lists.inboxPath = Json_Text(answer, "inbox_path");
    if (const json& rooms = Json_Member(answer, "rooms"); rooms.is_array())
        for (const json& one : rooms) {
            if (s_lists.rooms.size() == MostRows) break;
            if (auto room = one.is_object() ? readRoom(one) : std::nullopt) s_lists.rooms.push_back(std::move(*room));
        }
    readFiles(Json_Member(answer, "presets"), true);
    readFiles(Json_Member(answer, "yamls"), false);
    readFiles(Json_Member(answer, "inbox"), false);
}

void forgetRoom(const std::string& roomId) {
    const auto found = std::find_if(s_lists.rooms.begin(), s_lists.rooms.end(), [&](const SoloRoomSummary& room) { return room.roomId == roomId; });
    if (found != s_lists.rooms.end()) s_lists.rooms.erase(found);
}

// The number is the position in the list, not `slotId`: the second of three players gives ", P2 of
// 3". The text stays empty for a single player or an unknown name. `SoloJob_ReadPlayers` refuses
// equal names, so at most one player matches.
std::string playerPart(const SoloRoomSummary& room, const std::string& player) {
    const std::size_t count = room.players.size();
    std::string part;
    for (std::size_t i = 0; i < count && count > 1; ++i)
        if (room.players[i].name == player) part = ", P" + std::to_string(i + 1) + " of " + std::to_string(count);
    return part;
}

}  // namespace

// Each kind replaces only its own data, so a new list leaves the last room id and the last YAML
// path as they were.
void SoloAnswer_Read(JobKind kind, const json& answer) {
    switch (kind) {
    case JobKind::List: return readList(answer);
    case JobKind::Describe: return SoloOptions_Replace(answer);
    case JobKind::Generate:
    case JobKind::ImportRoom: s_lists.lastRoomId = Json_Text(answer, "room_id"); return;
    case JobKind::Export: s_lists.lastYamlPath = Json_Text(answer, "yaml_path"); return;
    default: return;
    }
}

const std::vector<SoloRoomSummary>& Solo_GetRooms() { return s_lists.rooms; }
const std::vector<SoloFileEntry>& Solo_GetFiles() { return s_lists.files; }
const std::string& Solo_GetInboxPath() { return s_lists.inboxPath; }
const std::string& Solo_GetLastRoomId() { return s_lists.lastRoomId; }
const std::string& SoloPublish_LastYamlPath() { return s_lists.lastYamlPath; }

// If an id is listed twice, this returns the first room, whereas `SoloRoom_Delete` refuses such an
// id.
const SoloRoomSummary* Solo_FindRoom(const std::string& roomId) {
    const auto found = std::find_if(s_lists.rooms.begin(), s_lists.rooms.end(), [&](const SoloRoomSummary& room) { return room.roomId == roomId; });
    return found == s_lists.rooms.end() ? nullptr : &*found;
}

std::string Solo_FormatRoomLine(const std::string& roomId, const std::string& player) {
    const SoloRoomSummary* const room = Solo_FindRoom(roomId);
    return room ? "Solo: " + room->label + ", " + Solo_DayAndTime(*room) + playerPart(*room, player) + (room->done ? ", done" : "") : "";
}

bool SoloRoom_Delete(const std::string& roomId) {
    // While a run is recorded or played, the player's own saves may still need the room.
    if (MemCard_HasFolderOverride()) return false;
    // The id is checked before it is used to delete a folder. Only the room of the current session
    // is refused while solo is busy; other rooms can still be deleted.
    if (!Solo_IsRoomId(roomId) || (Solo_IsBusy() && Solo_GetSessionRoomId() == roomId)) return false;
    const bool isListedTwice = std::ranges::count(s_lists.rooms, roomId, &SoloRoomSummary::roomId) > 1;  // then it isn't clear which room the player means
    // The folder goes first: if deleting it fails, the room stays in the list and the player can
    // try again.
    if (isListedTwice || !SaveRoom_DeleteRoomFolder(roomId)) return false;
    Solo_Log("deleted solo room " + roomId);
    forgetRoom(roomId);
    return true;
}
