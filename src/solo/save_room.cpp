/*
 * Keeps the rooms of the four save slots in a JSON file and guards them against damage and
 * concurrent changes. `SaveRoom_Open` must come first; it reads the file into `s_store.live` and
 * keeps the exact text in `known`. Changes are made on a copy of `live`; `writeSlots` takes the
 * lock, compares the file with `known`, writes, and then adopts the copy, so a failed change
 * leaves the rooms in memory as they were. Solo rooms also have folders, which are deleted under
 * the same lock once no slot uses them.
 */
#include "solo/save_room.h"
#include "core/files.h"
#include "core/json_bounded.h"
#include "core/log.h"
#include "core/room_password.h"
#include "core/secret_text.h"
#include "core/utf8.h"
#include "psx/disc/progress_folder.h"
#include "solo/rooms.h"
#include "solo/runtime_files.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <nlohmann/json.hpp>

using json = nlohmann::json;

namespace {

constexpr const char *FileName = "BASCUS-90817-SLOTS.ap.json", *SessionLock = "session.lock", *LeavingMark = ".deleting";
constexpr std::size_t LongestFile = 65536;
constexpr int Protocol = 2;
constexpr u32 Slots = 4;

struct SaveRoomSlots {
    std::array<SaveRoomRecord, Slots> slots{};
    std::array<json, Slots> damaged{};  // unreadable entries, which stay in the file so that the player can repair them; null: the entry is readable
    // Passwords that can't be decrypted, for example because another user stored them. They stay in the file until the player types a new password or chooses
    // another room.
    std::array<std::string, Slots> sealed;
    bool showServer = true;
};

// While the file differs from `known`, writing is refused, so that another program's change isn't
// overwritten. Calling `SaveRoom_Open` again takes over the new content.
struct {
    bool isLoaded;
    std::string roomsFolder, file;
    // what `SaveRoom_Open` has read from the file, or `writeSlots` has written to it since then; nullopt: the file was missing or unreadable
    std::optional<std::string> known;
    SaveRoomSlots live;
    FileError trouble;  // why the last attempt to write the file failed; None also if, for example, another program had changed the file
} s_store;

template <std::size_t N> bool setText(char (&field)[N], std::string_view text) {
    // A field of N bytes takes N - 1 bytes of text, as the closing zero needs one: 16 bytes fit
    // into a char[17], 17 don't. A refused text leaves the field unchanged.
    if (text.size() >= N || text.find('\0') != text.npos || !Utf8_IsValid(text)) return false;
    std::memset(field, 0, N);
    std::memcpy(field, text.data(), text.size());
    return true;
}

// ---- one entry of the file

template <std::size_t N> bool readText(const json& room, const char* name, char (&field)[N], bool isNeeded) {
    // A missing text is an error just for needed fields, but a value of the wrong type or length
    // is refused in either case.
    const auto found = room.find(name);
    if (found == room.end()) return !isNeeded;
    return found->is_string() && setText(field, found->get_ref<const std::string&>());
}

std::string ownerOf(const SaveRoomRecord& room) { return RoomPassword_Owner(room.server, room.slot); }

// `out.server` and `out.slot` must be filled before this call, since the owner made from them is
// needed for decryption. A missing password is accepted, but a value that isn't text is refused.
bool readPassword(const json& room, SaveRoomRecord& out) {
    const auto found = room.find("password");
    if (found == room.end() || !found->is_string()) return found == room.end();
    const std::string text = *found;  // a password that the player has typed into the file isn't encrypted
    return setText(out.password, Secret_IsProtected(text) ? Secret_Unprotect(text, ownerOf(out)) : text);
}

bool parseRoom(const json& room, SaveRoomRecord& out) {
    out = {};
    // null stands for a slot without a room; `writeRoom` returns the same for one.
    if (room.is_null()) return true;
    if (!room.is_object()) return false;
    const json kind = room.value("kind", json());
    if (kind == "hosted") {
        out.kind = SaveRoomKind::Hosted;
        if (!readText(room, "server", out.server, true) || !readText(room, "slot", out.slot, true) || !readPassword(room, out)) return false;
    } else if (kind == "solo") {
        out.kind = SaveRoomKind::Solo;
        if (!readText(room, "room_id", out.room_id, true) || !readText(room, "ap_slot", out.slot, true)) return false;
        // The id becomes the name of a folder, so anything but 16 lower-case hex digits is refused
        // before a path is built from it.
        if (!Solo_IsRoomId(out.room_id) || !out.slot[0]) return false;
    } else {
        return false;
    }
    return readText(room, "seed_name", out.seed_name, false) && readText(room, "fingerprint", out.fingerprint, false);
}

json writeRoom(const SaveRoomRecord& room) {
    json out;
    if (room.kind == SaveRoomKind::Hosted)
        out = {{"kind", "hosted"}, {"server", room.server}, {"slot", room.slot}, {"password", Secret_Protect(room.password, ownerOf(room))}};
    else if (room.kind == SaveRoomKind::Solo)
        out = {{"kind", "solo"}, {"room_id", room.room_id}, {"ap_slot", room.slot}};
    else
        return out;
    out["seed_name"] = room.seed_name;
    out["fingerprint"] = room.fingerprint;
    return out;
}

// Removes all values that the room's kind doesn't use. False: the room can't be stored.
bool normalise(SaveRoomRecord& room) {
    // The record is rebuilt from empty fields, which drops a solo room's server and password, or a
    // hosted room's id.
    const SaveRoomRecord given = room;
    room = {};
    room.kind = given.kind;
    if (given.kind == SaveRoomKind::None) return true;
    if (!setText(room.slot, given.slot) || !setText(room.seed_name, given.seed_name) || !setText(room.fingerprint, given.fingerprint)) return false;
    if (given.kind == SaveRoomKind::Hosted) return setText(room.server, given.server) && setText(room.password, given.password);
    return given.kind == SaveRoomKind::Solo && Solo_IsRoomId(given.room_id) && room.slot[0] && setText(room.room_id, given.room_id);
}

// ---- the file, and solo rooms

bool readFile(std::optional<std::string>& out) {  // false: the file exists but can't be read
    FileError error = FileError::None;
    const auto bytes = File_ReadWhole(s_store.file, LongestFile, &error);
    out = std::nullopt;
    if (bytes) out = std::string(bytes->begin(), bytes->end());
    // A missing file is a normal state: `out` is then nullopt and the result true.
    return bytes || error == FileError::Missing;
}

bool isFileUnchanged() {
    std::optional<std::string> now;
    // Compares the whole text. A file that was missing and still is counts as unchanged.
    return readFile(now) && now == s_store.known;
}

bool parseFile(const std::string& text, SaveRoomSlots& out) {
    const auto file = Json_ParseBounded(text, LongestFile);
    // An error at this level refuses the whole file, whereas an unreadable entry costs just its
    // own slot. A missing protocol becomes null, which differs from 2 and is refused too.
    if (!file || !file->is_object() || file->value("protocol", json()) != Protocol) return false;
    const json slots = file->value("slots", json()), show = file->value("show_server", json(true));
    if (!slots.is_array() || slots.size() != Slots || !show.is_boolean()) return false;
    out.showServer = show.get<bool>();
    for (u32 i = 0; i < Slots; ++i) {
        if (parseRoom(slots[i], out.slots[i])) {
            const SaveRoomRecord& room = out.slots[i];
            // If the password of a hosted room comes out empty, the text from the file is kept,
            // and `writeSlots` puts it back. Without a password in the file, `sealed` stays empty
            // as well.
            if (room.kind == SaveRoomKind::Hosted && !room.password[0]) out.sealed[i] = slots[i].value("password", "");
            continue;
        }
        // `parseRoom` may have filled some fields before it failed.
        out.slots[i] = {};
        out.damaged[i] = slots[i];
        ApLog_Print("[AP] Cannot read the room settings of slot %u.\n", i + 1);
    }
    return true;
}

bool lock(LockFile& file) { return file.open(s_store.file + ".lock") == PlatLock::Held; }

// Without a rooms folder the result is empty, so that the id alone isn't taken for a path in the
// current folder.
std::string roomFolder(const std::string& id) { return s_store.roomsFolder.empty() ? "" : Path_Join(s_store.roomsFolder, id); }
bool hasRoomFolder(const std::string& id) { return !s_store.roomsFolder.empty() && Plat_Stat(roomFolder(id)).kind == PlatKind::Folder; }

bool writeSlots(const SaveRoomSlots& slots, const std::string& soloRoom = {}) {  // soloRoom: id of a solo room whose folder must still exist; empty: none
    LockFile own;
    // Otherwise an error left by an earlier call could be reported as the reason for a failed
    // lock.
    errno = 0;
    const bool isLocked = lock(own);
    s_store.trouble = isLocked ? FileError::None : File_LastError();
    // The comparison must happen under the lock, or another copy of the program could write
    // between it and the writing below. The solo room's folder is checked here for a similar
    // reason: `SaveRoom_DeleteRoomFolder` takes the same lock before it moves a folder away.
    if (!isLocked || !isFileUnchanged() || (!soloRoom.empty() && !hasRoomFolder(soloRoom))) return false;
    json rooms = json::array();
    for (u32 i = 0; i < Slots; ++i) {
        rooms.push_back(slots.damaged[i].is_null() ? writeRoom(slots.slots[i]) : slots.damaged[i]);
        // Replaces the password that `writeRoom` has made from the empty field, so the unreadable
        // one isn't lost.
        if (!slots.sealed[i].empty()) rooms[i]["password"] = slots.sealed[i];
    }
    std::string text = json{{"protocol", Protocol}, {"show_server", slots.showServer}, {"slots", std::move(rooms)}}.dump();
    s_store.trouble = File_WriteTextWhole(s_store.file, text);
    if (s_store.trouble != FileError::None) return false;
    // Set after the successful write, together with `live`, so that both describe what the file
    // now contains.
    s_store.known = std::move(text);
    s_store.live = slots;
    return true;
}

bool isSameSeat(const SaveRoomRecord& record, std::string_view roomId, std::string_view player) {
    return record.kind == SaveRoomKind::Solo && record.room_id == roomId && record.slot == player;
}

}  // namespace

bool SaveRoom_Open(const std::string& folder, const std::string& oldServer, const std::string& oldSlot, const std::string& oldPassword) {
    // The store counts as closed until the file has been read or created; the functions that
    // change rooms refuse to work until then.
    s_store.isLoaded = false;
    s_store.trouble = FileError::None;
    s_store.live = {};
    s_store.file = Path_Join(folder, FileName);
    if (folder.empty()) return false;
    if (!readFile(s_store.known)) return false;

    SaveRoomSlots slots;
    if (s_store.known) {
        // `known` stays set although the text couldn't be used, which keeps `SaveRoom_TryAgain`
        // from replacing the file.
        if (!parseFile(*s_store.known, slots)) return false;
        s_store.live = slots;
        return s_store.isLoaded = true;
    }
    // Without a file, the server from the old settings becomes the room of the first slot. Once
    // the file exists, later starts read it and ignore these settings.
    if (!oldServer.empty()) {
        SaveRoomRecord& first = slots.slots[0];
        first.kind = SaveRoomKind::Hosted;
        if (!setText(first.server, oldServer) || !setText(first.slot, oldSlot) || !setText(first.password, oldPassword)) return false;
    }
    s_store.live = slots;
    return SaveRoom_TryAgain();
}

bool SaveRoom_TryAgain() {
    // Just the first creation of the file is repeated. An existing file that was read but couldn't
    // be parsed has set `known` and stays as it is.
    if (s_store.isLoaded || s_store.known || s_store.file.empty()) return s_store.isLoaded;
    // The copy keeps `writeSlots` from assigning `live` to itself.
    if (Dir_CreateParents(s_store.file)) return s_store.isLoaded = writeSlots(SaveRoomSlots(s_store.live));
    s_store.trouble = File_LastError();
    return false;
}

std::string SaveRoom_DiskTrouble() {
    // Other reasons give an empty text, so that `SaveRoom_FailureText` falls back to its caller's
    // message.
    const bool isOfDisk = s_store.trouble == FileError::Full || s_store.trouble == FileError::ReadOnly || s_store.trouble == FileError::Refused;
    return isOfDisk ? std::string("Nothing can be saved: ") + File_ReasonText(s_store.trouble) + '.' : "";
}

std::string SaveRoom_FailureText(const char* otherwise) {
    const std::string trouble = SaveRoom_DiskTrouble();
    return trouble.empty() ? otherwise : trouble;
}

void SaveRoom_SetRoomsFolder(const std::string& folder) {
    s_store.roomsFolder = folder;
    std::vector<PlatEntry> entries;
    Plat_ListDir(folder, entries);
    for (const PlatEntry& entry : entries) {  // finishes deletions that were interrupted
        const std::size_t mark = entry.name.rfind(LeavingMark);
        // A name like 0123456789abcdef.deleting is deleted, because the part before the mark is a
        // room id. Folders without the mark or without such an id stay.
        if (mark != entry.name.npos && Solo_IsRoomId(entry.name.substr(0, mark))) Dir_DeleteTree(Path_Join(folder, entry.name));
    }
}

// ---- questions

bool SaveRoom_GetSlotRecord(u32 slot, SaveRoomRecord* out) {
    const bool isThere = s_store.isLoaded && slot < Slots && s_store.live.damaged[slot].is_null();
    // `out` is emptied on failure as well, so the caller doesn't go on with an old room.
    if (out) *out = isThere ? s_store.live.slots[slot] : SaveRoomRecord{};
    return isThere;
}

bool SaveRoom_WantsPassword(u32 slot) { return s_store.isLoaded && slot < Slots && !s_store.live.sealed[slot].empty(); }

int SaveRoom_FindSoloSlot(const char* roomId, const char* player) {
    if (!s_store.isLoaded || !roomId) return -1;
    const auto& slots = s_store.live.slots;
    // Without a player, each record is compared with its own player, so the room id alone decides.
    const auto found = std::find_if(slots.begin(), slots.end(), [&](const SaveRoomRecord& one) { return isSameSeat(one, roomId, player ? player : one.slot); });
    return found == slots.end() ? -1 : int(found - slots.begin());
}

int SaveRoom_CountSoloSlots(const char* roomId) {
    // -1 means that the number is unknown. It must stay different from 0, which lets
    // `SaveRoom_DeleteRoomFolder` go on.
    if (!s_store.isLoaded || !roomId) return -1;
    const auto& slots = s_store.live.slots;
    return int(std::count_if(slots.begin(), slots.end(), [&](const SaveRoomRecord& one) { return isSameSeat(one, roomId, one.slot); }));
}

bool SaveRoom_IsPlayedOnOtherDisc(const std::string& roomId) {
    FileError error = FileError::None;
    const std::string path = Path_Join(Progress_FolderOfOtherDisc("memcards/slot0"), FileName);
    const auto file = File_ReadWhole(path, LongestFile, &error);
    if (!file) return error == FileError::Refused || (error == FileError::Other && File_IsRegular(path));  // an unreadable file may contain the room
    // The text is searched without parsing, so an id in a damaged entry counts as well.
    return std::string(file->begin(), file->end()).find(roomId) != std::string::npos;
}

bool SaveRoom_GetShowServer() { return s_store.isLoaded && s_store.live.showServer; }

static std::string soloLine(const SaveRoomRecord& room) {
    const std::string known = Solo_FormatRoomLine(room.room_id, room.slot);
    // A room without a known line is shown by its seed name, or by its id if the name is empty.
    return known.empty() ? std::string("Solo: ") + (room.seed_name[0] ? room.seed_name : room.room_id) : known;
}

std::string SaveRoom_Describe(const SaveRoomRecord& room) {
    const std::string player = room.slot;
    switch (room.kind) {
    case SaveRoomKind::Hosted:
        return (player.empty() ? "Hosted room" : "Online: " + player) + (SaveRoom_GetShowServer() ? std::string(", ") + room.server : "");
    case SaveRoomKind::Solo: return soloLine(room) + " (" + player + ")";
    default: return "No room";
    }
}

std::string SaveRoom_SummaryText(u32 slot) {
    SaveRoomRecord room;
    return SaveRoom_GetSlotRecord(slot, &room) ? SaveRoom_Describe(room) : SaveRoom_FailureText("Room settings unavailable");
}

// Sixteen hex digits, padded with leading zeros, and the closing zero fill the 17 bytes exactly.
void SaveRoom_HashFingerprint(Bytes bytes, char (&out)[17]) { std::snprintf(out, sizeof out, "%016llx", static_cast<unsigned long long>(Fnv1a64(bytes))); }

// Usually false if another adventure already has the same player of the solo room.
bool SaveRoom_CanBindSlot(u32 slot, const SaveRoomRecord& record) {
    SaveRoomRecord room = record;
    if (!s_store.isLoaded || slot >= Slots || !normalise(room)) return false;
    if (room.kind == SaveRoomKind::Hosted && (!room.slot[0] || !room.server[0])) return false;
    if (room.kind == SaveRoomKind::Solo) {
        // The slot itself may already have this seat, which must not count as taken when the same
        // room is bound again.
        const bool isFree = isSameSeat(s_store.live.slots[slot], room.room_id, room.slot) || SaveRoom_FindSoloSlot(room.room_id, room.slot) < 0;
        if (!isFree || !hasRoomFolder(room.room_id)) return false;
    }
    return isFileUnchanged();
}

// ---- changing stored rooms, and deleting solo rooms

bool SaveRoom_UpdateSlotRecord(u32 slot, const SaveRoomRecord& record) {
    SaveRoomRecord room = record;
    if (!s_store.isLoaded || slot >= Slots || !normalise(room)) return false;
    SaveRoomSlots changed = s_store.live;
    const bool isStored = room == changed.slots[slot] && changed.damaged[slot].is_null();
    if (isStored && isFileUnchanged()) return true;  // a full disk doesn't keep the player from a saved adventure
    // A sealed password stays while server and player are the same and no new password is given.
    // For another room it would be wrong.
    if (room.password[0] || ownerOf(room) != ownerOf(changed.slots[slot])) changed.sealed[slot].clear();
    changed.slots[slot] = room;
    changed.damaged[slot] = nullptr;
    // For a hosted room `normalise` has emptied `room_id`, so `writeSlots` doesn't look for a
    // folder.
    return writeSlots(changed, room.room_id);
}

// `SaveRoom_UpdateSlotRecord` alone doesn't test whether another slot already has the same player
// of a solo room.
bool SaveRoom_BindSlotChecked(u32 slot, const SaveRoomRecord& record) { return SaveRoom_CanBindSlot(slot, record) && SaveRoom_UpdateSlotRecord(slot, record); }

bool SaveRoom_SetShowServer(bool show) {
    SaveRoomSlots changed = s_store.live;
    changed.showServer = show;
    return s_store.isLoaded && writeSlots(changed);
}

// Binds all seats or none: the changes stay in a copy until the single write at the end.
bool SaveRoom_BindSoloPlayers(std::span<const SoloSeat> seats, const std::string& roomId) {
    if (!s_store.isLoaded || seats.empty() || seats.size() > Slots || !Solo_IsRoomId(roomId)) return false;
    SaveRoomSlots changed = s_store.live;
    for (auto seat = seats.begin(); seat != seats.end(); ++seat) {
        const auto meets = [&](const SoloSeat& other) { return other.slot == seat->slot || other.player == seat->player; };
        // Comparing with the earlier seats is enough, since two seats with the same slot or player
        // are found when the second one is reached.
        if (seat->slot >= Slots || seat->player.empty() || std::any_of(seats.begin(), seat, meets)) return false;
        SaveRoomRecord& room = changed.slots[seat->slot];
        changed.damaged[seat->slot] = nullptr;
        changed.sealed[seat->slot].clear();
        // The slot already has this seat, so its seed name and fingerprint are kept.
        if (isSameSeat(room, roomId, seat->player)) continue;
        room.kind = SaveRoomKind::Solo;
        // `normalise` also removes the server and password of a hosted room that was in the slot
        // before.
        if (!setText(room.room_id, roomId) || !setText(room.slot, seat->player) || !normalise(room)) return false;
    }
    return writeSlots(changed, roomId);
}

static bool mayBeDamagedSeat(const std::string& roomId) {
    // A damaged entry can't be compared by its fields, so the id is looked for anywhere in its
    // text.
    return std::ranges::any_of(s_store.live.damaged, [&](const json& room) { return room.dump().find(roomId) != std::string::npos; });
}

// Anything but a missing file counts as a session, so a lock file whose state can't be determined
// also prevents deletion.
bool SaveRoom_HasSession(const std::string& roomId) { return Plat_Stat(Path_Join(roomFolder(roomId), SessionLock)).kind != PlatKind::Missing; }

bool SaveRoom_DeleteRoomFolder(const std::string& roomId) {
    LockFile own;
    // The lock is taken before the checks below, so another copy of the program can't bind a slot
    // to this room between them and the move.
    if (!s_store.isLoaded || !Solo_IsRoomId(roomId) || !hasRoomFolder(roomId) || !lock(own)) return false;
    if (!isFileUnchanged() || SaveRoom_CountSoloSlots(roomId.c_str()) != 0 || SaveRoom_IsPlayedOnOtherDisc(roomId) || mayBeDamagedSeat(roomId)) return false;
    const std::string folder = roomFolder(roomId), leaving = folder + LeavingMark;
    // The move comes before the deletion: from then on `hasRoomFolder` is false for this id, so no
    // slot can be bound to a half-deleted room.
    if (SaveRoom_HasSession(roomId) || !Plat_MoveNew(folder, leaving)) return false;
    Dir_DeleteTree(leaving);  // `SaveRoom_SetRoomsFolder` deletes remaining files at the next start
    return true;
}
