// The pages of a solo seed.
#include "game/engine/cards/slots_save.h"
#include "game/engine/text/game_text.h"
#include "menu/pages/load_save.h"
#include "menu/pages/solo_pages.h"
#include "menu/pages/solo_seed_choice.h"
#include "menu/text/ui_text.h"
#include "solo/runtime_files.h"
#include "solo/save_room.h"
#include "solo/solo.h"

#include <algorithm>
#include <cstdio>

namespace {

// Code counts the slots from 0 to 3; every text shown to the player adds 1, so index 0 appears as
// "Slot 1".
constexpr u32 SaveSlots = 4;
constexpr const char* NotOpened = "Could not open that Adventure save.";

// For display only. Lookups, seats and room records get the unfiltered name, because a filtered
// one might no longer match what is stored.
std::string drawable(const std::string& text) { return Text_FilterDrawable(text, 64); }

// A room without a list of players gets one made from its own summary, as player 1. The result
// therefore has at least one entry, which `join` and the `names.front()` in
// `AdventureSave_SelectSlot` rely on.
std::vector<SoloPlayerRecord> playersOf(const SoloRoomSummary& room) {
    if (!room.players.empty()) return room.players;
    return {{.name = room.slot, .slotId = 1, .checksDone = room.checksDone, .locationsTotal = room.locationsTotal, .goal = room.done}};
}

// Index of the save that plays this player of the seed; callers take a negative result as "no
// save".
i32 saveOf(const std::string& roomId, const std::string& player) { return SaveRoom_FindSoloSlot(roomId.c_str(), player.c_str()); }

// State of the page that `join` opens. `seats` grows by one with each confirmed save, so its
// length is also the index in `players` of the player whose turn it is.
struct {
    std::string roomId;
    std::vector<std::string> players;  // players of the seed for whom the page asks for a saved adventure
    std::vector<SoloSeat> seats;       // in the order of `players`
    i32 marked = -1;                   // save that waits for confirmation; -1: none
} s_join;

// Must be called only while `seats` is shorter than `players`. Once both are equally long,
// `chooseSave` hands over to `finishJoining`, which closes the page.
const std::string& nextPlayer() { return s_join.players[s_join.seats.size()]; }

// The result points into `s_join.seats`, so it mustn't be kept beyond the next `push_back`.
const SoloSeat* seatIn(u32 slot) {
    const auto found = std::find_if(s_join.seats.begin(), s_join.seats.end(), [&](const SoloSeat& seat) { return seat.slot == slot; });
    return found == s_join.seats.end() ? nullptr : &*found;
}

// Binds all players in one call, after the last one has a save. A player who goes back earlier has
// therefore changed no save. Needs at least one seat, since the save of the first seat is the one
// that is played.
void finishJoining() {
    const bool isOne = s_join.players.size() == 1, isBound = SaveRoom_BindSoloPlayers(s_join.seats, s_join.roomId);
    const i32 first = i32(s_join.seats.front().slot);
    // The connection page is closed first, so that neither the message nor the game has it
    // underneath.
    Page_Close();
    if (!isBound) return Page_Tell(SoloTitle, isOne ? "Could not save that room connection." : "Could not save those room connections.");
    LoadSave_Play(first);
}

// A save takes two presses: the first marks it, the second gives it to the next player. Pressing
// another save in between moves the mark. With players A and B, pressing Slot 2 twice seats A in
// save 1; Slot 2 is then ignored, and pressing Slot 3 twice seats B in save 2 and finishes.
void chooseSave(i32 slot) {
    if (seatIn(u32(slot))) return;
    if (s_join.marked != slot) {
        s_join.marked = slot;
        return;
    }
    s_join.marked = -1;
    // `nextPlayer` is evaluated before the list grows, so it still names the player being seated.
    s_join.seats.push_back({u32(slot), nextPlayer()});
    if (s_join.seats.size() == s_join.players.size()) finishJoining();
}

// Says who uses the save now, so that the player sees what would be replaced: the save's summary
// if it has no room, otherwise the kind of room and the name in it, such as "Solo: Ann".
std::string playerOf(u32 slot) {
    SaveRoomRecord room;
    if (!SaveRoom_GetSlotRecord(slot, &room)) return "Unavailable";
    return room.kind == SaveRoomKind::None ? SlotsSave_FormatSummary(slot) : (room.kind == SaveRoomKind::Solo ? "Solo: " : "Online: ") + drawable(room.slot);
}

std::string seedOf(u32 slot) {  // the solo seed that the save plays, since players of two seeds may have the same name; empty: none
    SaveRoomRecord room;
    const bool playsSeed = SaveRoom_GetSlotRecord(slot, &room) && room.kind == SaveRoomKind::Solo;
    // The line break puts the seed on the first line of the hint and the question on the second.
    return playsSeed ? drawable(SaveRoom_Describe(room)) + '\n' : "";
}

// Two different players can occur here: `player` is the one who needs a save now, `seat->player`
// the one who already got this save.
PageRow saveRow(i32 slot) {
    const std::string player = drawable(nextPlayer()), number = "Slot " + std::to_string(slot + 1);
    const SoloSeat* const seat = seatIn(u32(slot));
    // The action keeps just the index; `chooseSave` reads the marks and seats as they are when the
    // button is pressed.
    PageRow row = {.label = number, .choose = [slot] { chooseSave(slot); }};
    row.value = seat ? "Chosen for " + drawable(seat->player) : playerOf(u32(slot));
    row.hint = seat                    ? "Choose a different save for " + player + "."
               : s_join.marked == slot ? "Use this save for " + player + "? Press again to confirm."
                                       : seedOf(u32(slot)) + "Choose a save for " + player + ".";
    // A seated save turns grey, and `chooseSave` ignores it too, so one save can't get two
    // players.
    row.grey = seat;
    return row;
}

// With a single player the title changes to the confirming one as soon as a save is marked. With
// several players it stays the same, and the hint of the marked row asks for the confirmation.
Page saveConnection() {
    const char* const title = s_join.players.size() > 1 ? "Which save slots join?" : s_join.marked < 0 ? "Choose an Adventure save" : "Confirm save connection";
    Page page = {.title = title, .footer = "*: SELECT   ^: BACK"};
    for (i32 i = 0; i < i32(SaveSlots); ++i) page.rows.push_back(saveRow(i));
    return page;
}

void join(const std::string& roomId, std::vector<std::string> players) {
    // Drops marks and seats left over from an earlier visit that ended without a choice; they
    // would shift the index that `nextPlayer` uses.
    s_join = {};
    s_join.roomId = roomId;
    s_join.players = std::move(players);
    SoloPages_Open(saveConnection);
}

// A player who has a save goes straight into the game; otherwise the page asks for a save for this
// player alone, even if the seed has more players without one.
void choosePlayer(const std::string& roomId, const std::string& player) {
    const i32 slot = saveOf(roomId, player);
    if (slot < 0) return join(roomId, {player});
    LoadSave_Play(slot);
}

// With save index 0 and 12 of 80 checks the value reads "Slot 1  12/80". A reached goal replaces
// the count, and a negative count means that it isn't known.
PageRow playerRow(const std::string& roomId, const SoloPlayerRecord& player) {
    const i32 slot = saveOf(roomId, player.name);
    const std::string checks = player.goal             ? "Goal done"
                               : player.checksDone < 0 ? "Checks unknown"
                                                       : std::to_string(player.checksDone) + '/' + std::to_string(player.locationsTotal);
    // The label is filtered, but the action keeps the raw name, because `saveOf` searches with it.
    return {.label = drawable(player.name),
            .value = (slot < 0 ? "No save" : "Slot " + std::to_string(slot + 1)) + "  " + checks,
            .choose = [roomId, name = player.name] { choosePlayer(roomId, name); }};
}

Page players(const std::string& roomId) {
    const SoloRoomSummary* const room = Solo_FindRoom(roomId);
    // The room is looked up by its ID each time the page is built, since the list may have
    // changed. If it is gone, the page closes itself.
    if (!room) return {.next = Page_Close};
    Page page = {.title = room->done ? "Seed complete" : "Choose a player", .footer = "*: SELECT   ^: BACK"};
    for (const SoloPlayerRecord& player : playersOf(*room)) page.rows.push_back(playerRow(roomId, player));
    return page;
}

// Deletes a seed only if no adventure is known to need it. Saves in the four slots are checked
// first because the message can name them; then saves of another disc; then the deletion itself
// may still fail. On success the list of seeds opens, as the details have no room left to show.
void remove(const std::string& roomId) {
    if (const std::string saves = SoloPages_SavesOf(roomId); !saves.empty())
        return Page_Tell(SoloTitle, "Played in " + saves + ". Delete that save first, or clear its room in OPTIONS > Connection.");
    if (SaveRoom_IsPlayedOnOtherDisc(roomId)) return Page_Tell(SoloTitle, "An adventure that was saved on another disc plays this seed.");
    if (!SoloRoom_Delete(roomId)) return Page_Tell(SoloTitle, SoloPages_WhyNotDeleted(roomId));
    SoloPages_ListSeeds();
}

// A negative count gives, for example, "unknown of 80".
std::string checksText(const SoloRoomSummary& room) {
    return (room.checksDone < 0 ? "unknown" : std::to_string(room.checksDone)) + " of " + std::to_string(room.locationsTotal);
}

// `isArmed` is shared through a pointer because the page is built again and again: the press
// changes the flag, and the next build reads it for the label.
Page details(const std::string& roomId, const std::shared_ptr<bool>& isArmed) {
    const SoloRoomSummary* const room = Solo_FindRoom(roomId);
    if (!room) return {.next = Page_Close};
    PageRow deletion = {.label = *isArmed ? UiText_MapPadGlyphs("Press * again to delete") : "Delete"};
    deletion.choose = [roomId, isArmed] {
        // `exchange` flips the flag and returns its old value. The first press yields false and
        // just arms the row; the second yields true, disarms it and deletes. After a refused
        // deletion two presses are needed again.
        if (std::exchange(*isArmed, !*isArmed)) remove(roomId);
    };
    const std::string saves = SoloPages_SavesOf(roomId);
    Page page = {.title = "Solo Seed", .footer = "*: SELECT   ^: BACK"};
    page.rows = {{.label = "Resume", .choose = [roomId] { AdventureSave_SelectSlot(roomId); }},
                 std::move(deletion),
                 SoloPages_PasswordRow(),
                 {.label = "Slot:", .value = drawable(room->slot), .grey = true},
                 {.label = "Played in:", .value = saves.empty() ? "No save" : saves, .grey = true},
                 {.label = "Seed:", .value = drawable(room->seedName), .grey = true},
                 {.label = "From:", .value = drawable(room->label), .grey = true},
                 {.label = "Made:", .value = drawable(room->created), .grey = true},
                 {.label = "Checks:", .value = checksText(*room), .grey = true},
                 {.label = "World version:", .value = drawable(room->worldVersion) + (room->versionMismatch ? " (not this client's)" : ""), .grey = true}};
    return page;
}

using WhenChosen = std::function<void(const SaveRoomRecord& room)>;

// Makes a new record for one player and leaves stored ones as they are; the caller of
// `SoloMenu_ChooseSeed` receives it. `snprintf` cuts text that is longer than its field and still
// terminates it.
SaveRoomRecord SoloRoom_ResetRecord(const SoloRoomSummary& room, const std::string& player) {
    SaveRoomRecord record{};
    record.kind = SaveRoomKind::Solo;
    std::snprintf(record.room_id, sizeof record.room_id, "%s", room.roomId.c_str());
    std::snprintf(record.slot, sizeof record.slot, "%s", player.c_str());
    std::snprintf(record.seed_name, sizeof record.seed_name, "%s", room.seedName.c_str());
    return record;
}

// `slot` is the save that is looking for a seed. A player who already plays in that same save
// stays available; one in a different save is grey. For save 0, a player found in save 2 shows
// "Plays in Slot 3".
PageRow seatRow(const SoloRoomSummary& room, const std::string& player, u32 slot, const WhenChosen& chosen) {
    const i32 other = saveOf(room.roomId, player);
    const bool isTaken = other >= 0 && other != i32(slot);
    return {.label = drawable(room.label + "  " + Solo_DayAndTime(room)),
            .value = isTaken ? "Plays in Slot " + std::to_string(other + 1) : drawable(player),
            .hint = isTaken ? "Another Adventure save already plays this player." : "Seed " + drawable(room.seedName),
            .choose =
                [record = SoloRoom_ResetRecord(room, player), chosen] {
                    // Closing comes first, so that a page opened by `chosen` isn't the one that
                    // gets closed.
                    Page_Close();
                    chosen(record);
                },
            .grey = isTaken,
            .footer = "*: CHOOSE   ^: BACK"};
}

// One row for each player, not for each seed: two seeds with one and three players give four rows.
Page seats(u32 slot, const WhenChosen& chosen) {
    Page page = {.title = SoloTitle, .footer = "^: BACK"};
    for (const SoloRoomSummary& room : Solo_GetRooms())
        for (const SoloPlayerRecord& player : playersOf(room)) page.rows.push_back(seatRow(room, player.name, slot, chosen));
    if (page.rows.empty()) page.text = "No solo seeds yet.";
    return page;
}

}  // namespace

// Meant for the time after a failed deletion: it picks the likelier explanation and tests nothing
// but whether a session exists.
std::string SoloPages_WhyNotDeleted(const std::string& roomId) {
    return SaveRoom_HasSession(roomId) ? "This seed is still in use. Resume it once in PLAY SOLO and leave it, then it can be deleted."
                                       : "This room is in use or could not be deleted.";
}

// Missing runtime files end this with a message, and `chosen` isn't called. Otherwise the list of
// seeds is fetched first, and the page opens when that job is done. The captures are copies
// because they are used after this function has returned.
void SoloMenu_ChooseSeed(u32 slot, WhenChosen chosen) {
    if (const std::string problem = CheckSoloRuntimeFiles(); !problem.empty()) return Page_Tell(SoloTitle, problem);
    SoloPages_Await(Solo_RunListCommand(), [slot, chosen = std::move(chosen)] { Page_Open([slot, chosen] { return seats(slot, chosen); }); });
}

std::string SoloPages_SavesOf(const std::string& roomId) {
    std::string saves;
    for (u32 slot = 0; slot < SaveSlots; ++slot) {
        SaveRoomRecord room;
        // A slot whose record can't be read is skipped, so an empty result means that no readable
        // save plays the seed.
        if (!SaveRoom_GetSlotRecord(slot, &room) || room.kind != SaveRoomKind::Solo || room.room_id != roomId) continue;
        saves += (saves.empty() ? "Slot " : ", Slot ") + std::to_string(slot + 1);
    }
    return saves;
}

void SoloSeedPage_Open(const std::string& roomId) {
    // The new flag starts as false, so each opening of the page needs two presses to delete.
    SoloPages_Open([roomId, isArmed = std::make_shared<bool>()] { return details(roomId, isArmed); });
}

// If nobody in the seed has a save yet, all players are given one in a single pass. If somebody
// has one, a lone player starts at once, and several players get a list to choose from.
void AdventureSave_SelectSlot(const std::string& roomId) {
    const SoloRoomSummary* const room = Solo_FindRoom(roomId);
    if (!room) return Page_Tell(SoloTitle, NotOpened);
    std::vector<std::string> names;
    for (const SoloPlayerRecord& player : playersOf(*room)) names.push_back(player.name);
    const bool isPlayed = std::any_of(names.begin(), names.end(), [&](const std::string& name) { return saveOf(roomId, name) >= 0; });
    if (!isPlayed) return join(roomId, std::move(names));
    if (names.size() == 1) return choosePlayer(roomId, names.front());
    SoloPages_Open([roomId] { return players(roomId); });
}
