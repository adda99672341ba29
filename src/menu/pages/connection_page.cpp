/*
 * Edits which room a save slot plays in: a hosted room with server, player and password, or a solo
 * seed. The opening functions fill the shared s_page, then hand connection() to the page system,
 * which gets its rows from that state. The rows' actions change s_page.room, and store() writes it
 * to the save unless the page works on a draft. Opened for one slot, the page hands the room to a
 * callback; opened from the options, it connects directly.
 */
#include "menu/pages/connection_page.h"

#include "ap/link/link_scheme.h"
#include "ap/runtime/connection_text.h"
#include "ap/runtime/race_rules.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/room_password.h"
#include "core/settings.h"
#include "game/asks/seed_display.h"
#include "game/engine/cards/slots_save.h"
#include "game/engine/game_globals.h"
#include "game/engine/text/game_text.h"
#include "menu/page.h"
#include "menu/pages/room_dialog.h"
#include "menu/pages/server_field.h"
#include "menu/pages/solo_seed_choice.h"
#include "solo/rooms.h"
#include "solo/save_connection.h"
#include "solo/save_room.h"
#include "solo/solo.h"

#include <utility>

using namespace ids;

namespace {
constexpr const char* Title = "Connection";
constexpr std::size_t LongestLine = 160;

using RoomDone = std::function<void(const SaveRoomRecord& room)>;

struct {
    u32 slot;
    bool isForOne;  // true: the player can't choose another save
    bool isDraft;   // true: the save doesn't store the room
    // Set only when the page is opened for one slot; use() calls it at most once.
    RoomDone done;
    SaveRoomRecord room;
    SaveRoomRecord other;  // shown when the player switches between solo seed and hosted room
    bool isSolo;
    std::string message;  // why the last action failed; empty: nothing failed
} s_page;

// Cuts the text to N - 1 characters, and copy returns how many it wrote, which is where the zero
// goes. With N = 4, "abcdef" becomes "abc".
template <std::size_t N> void setText(char (&out)[N], std::string_view text) { out[text.copy(out, N - 1)] = 0; }

// A password isn't required. The kind must also match the side that is shown, so the solo side
// without a chosen seed is incomplete.
bool isComplete() {
    const SaveRoomRecord& room = s_page.room;
    return s_page.isSolo ? room.kind == SaveRoomKind::Solo : room.kind == SaveRoomKind::Hosted && room.server[0] && room.slot[0];
}
const char* whatIsMissing() { return s_page.isSolo ? "Choose a seed and player first." : "Enter the server and AP player first."; }
// The cast keeps the comparison signed, so a selectedProfile of -1 matches no slot.
bool isInPlay() { return i32(s_page.slot) == SlotsSave_Room().selectedProfile; }
bool isPaused() { return Game().gameMode & GameMode::Paused; }  // the page is open over a running game
bool isElsewhere() { return isPaused() && (!isInPlay() || Race_IsOutsideSeed(Game())); }

// In the main menu, the page proposes the room in the settings for a save without a room.
void fillFromSetUp(SaveRoomRecord& room) {
    // The proposal changes only the page's record. It reaches the save with the next store(), for
    // example through Connect.
    if (room.kind != SaveRoomKind::None || !g_settings.serverUri[0] || isPaused()) return;
    room.kind = SaveRoomKind::Hosted;
    setText(room.server, g_settings.serverUri);
    setText(room.slot, g_settings.slot);
    setText(room.password, g_settings.password);
}

void show(u32 slot, const SaveRoomRecord& room) {
    s_page.slot = slot;
    s_page.room = room;
    // Emptied so that a switch of the kind can't bring up a room from the slot shown before.
    s_page.other = {};
    // A record without a room opens on the hosted side, the one that the settings can fill.
    s_page.isSolo = room.kind == SaveRoomKind::Solo;
    s_page.message.clear();
    fillFromSetUp(s_page.room);
}

void showStored(u32 slot) {
    SaveRoomRecord room;
    const bool isReadable = SaveRoom_GetSlotRecord(slot, &room);
    show(slot, room);
    // Has to follow show(), which clears the message.
    if (!isReadable) s_page.message = "Room settings unavailable";
}

bool store() {
    // A draft counts as stored without a write, so use() can go on in both cases.
    const bool isStored = s_page.isDraft || SaveRoom_UpdateSlotRecord(s_page.slot, s_page.room);
    s_page.message = isStored ? "" : SaveRoom_FailureText("Could not save the connection.");
    return isStored;
}

// ProfileCount is added so that a step back from slot 0 stays correct in unsigned arithmetic. With
// a count of 3, slot 0 and by = -1 give (0 + 3 - 1) % 3 = 2; without the addition, 0xFFFFFFFF % 3
// would give 0.
void stepSlot(i32 by) { showStored((s_page.slot + ProfileCount + u32(by)) % ProfileCount); }

PageRow slotRow() {
    PageRow row = {.label = "Save slot", .hint = "\n" + Text_FilterDrawable(SaveRoom_SummaryText(s_page.slot), LongestLine)};
    const std::string number = std::to_string(s_page.slot + 1), summary = SlotsSave_FormatSummary(s_page.slot);
    row.value = s_page.isForOne ? number + "  " + summary : "< " + number + " >  " + summary;
    // Without choose and step the row only shows the slot.
    if (s_page.isForOne) return row;
    row.choose = [] { stepSlot(1); };
    row.step = stepSlot;
    return row;
}

constexpr const char* WhenPaused = "Return to the main menu\nto change the room.";

template <std::size_t N> PageRow fieldRow(const char* label, char (&text)[N], const char* hint, bool isSecret = false) {
    // The text is captured by reference, because the change has to land in s_page.room. That is
    // static, so the reference stays valid after the row is gone.
    const auto change = [&text, isSecret](std::string_view typed) {
        // Spaces at the ends may belong to a password, so only the other fields are trimmed.
        if (!isSecret) typed = Str_Trim(typed);
        // An unchanged text must not reach the lines below, which would empty the ids of the room
        // and write the save.
        if (typed == text) return;
        // The address of the array tells the server field from the others. This must come before
        // setText, since the check compares the new server with the old one to decide whether the
        // password stays.
        if (&text[0] == s_page.room.server && !RoomPassword_StaysAt(typed, text)) s_page.room.password[0] = 0;
        setText(text, typed);
        s_page.room.kind = SaveRoomKind::Hosted;
        // These belong to the room before the edit, so they can't stay with the new entry.
        s_page.room.seed_name[0] = s_page.room.room_id[0] = 0;
        store();
    };
    // A password that is set shows as six dots, whatever its length.
    return {.label = label,
            .value = !text[0]   ? "NOT SET"
                     : isSecret ? "......"
                                : text,
            .hint = isPaused() ? WhenPaused : hint,
            .field = PageField{.text = text, .capacity = i32(N), .secret = isSecret, .done = change},
            .grey = isPaused()};
}

void toggleKind(i32) {
    // Each side keeps its own record, so switching twice brings the first one back. The save isn't
    // touched until the next store().
    std::swap(s_page.room, s_page.other);
    s_page.isSolo = !s_page.isSolo;
    // The hosted side may still be empty, for example if the save began with a solo seed. A record
    // that already has a room is left alone.
    if (!s_page.isSolo) fillFromSetUp(s_page.room);
}

PageRow kindRow() {
    return {.label = "Room",
            .value = s_page.isSolo ? "Play Solo seed" : "Hosted room",
            .hint = "A room on a server, or a seed\nthat this computer plays alone.",
            .choose = [] { toggleKind(1); },
            .step = toggleKind,
            .grey = isPaused()};
}

PageRow seedRow() {
    const SaveRoomRecord& room = s_page.room;
    const bool isChosen = room.kind == SaveRoomKind::Solo;
    // Null if no solo room has this id; the seed_name of the record then stands in for the label.
    const SoloRoomSummary* const known = Solo_FindRoom(room.room_id);
    const std::string seed = known ? known->label : room.seed_name;  // the label reads better: seed_name is only a long number
    return {.label = "Choose seed",
            .value = isChosen ? Text_FilterDrawable(seed + " (" + room.slot + ")", LongestLine) : "Choose...",
            .hint = '\n' + (isChosen ? Text_FilterDrawable(SaveRoom_Describe(room), LongestLine) : "Which seed this save plays."),
            .choose =
                [] {
                    // The choice arrives in a callback, which puts it on the page and stores it.
                    // If that fails, s_page.message says why.
                    SoloMenu_ChooseSeed(s_page.slot, [](const SaveRoomRecord& chosen) {
                        s_page.room = chosen;
                        store();
                    });
                },
            .grey = isPaused()};
}

void connect() {
    // During a pause the rows that edit the room are grey, so there is nothing to store. Otherwise
    // a failed store() stops the connection, because the call names only the slot and not the room
    // on the page.
    if (isPaused() || store()) ApSession_ConnectFromMenu(s_page.slot);
}

PageRow connectRow() {
    PageRow row = {.label = "Connect", .hint = "Join the room now. Loading\nthis save joins it, too.", .choose = connect};
    // Two reasons make the row grey. An incomplete room changes the hint to what is missing; a
    // complete one changes the label instead, so slot index 1 reads "Connects when Slot 2 loads".
    row.grey = !isComplete() || isElsewhere();
    if (!isComplete()) row.hint = std::string("\n") + whatIsMissing();
    if (isComplete() && row.grey) row.label = "Connects when Slot " + std::to_string(s_page.slot + 1) + " loads";
    return row;
}

void use() {
    if (!store()) return;
    // The page closes before the callback runs, so a page that the callback opens isn't the one
    // closed here.
    Page_Close();
    // The exchange empties s_page.done first, so a callback that opens this page again can set a
    // new one. It gets a reference to s_page.room, which the next opening overwrites, so it must
    // copy what it wants to keep.
    if (const RoomDone done = std::exchange(s_page.done, nullptr)) done(s_page.room);
}

PageRow useRow() {
    // Only the hosted side can be used without a room; the solo side without a seed gets a grey
    // row below.
    const bool playsOffline = !s_page.isSolo && s_page.room.kind == SaveRoomKind::None;
    if (playsOffline) return {.label = "Play offline", .hint = "\nThis save plays without a room.", .choose = use};
    PageRow row = {.label = "Use this connection", .hint = "\nJoin the room and play.", .choose = use};
    row.grey = !isComplete();
    if (row.grey) row.hint = std::string("\n") + whatIsMissing();
    return row;
}

PageRow disconnectRow() {
    // In a paused game that belongs to the seed, the session only rests. In the other cases the
    // row tears it down, and the label depends on whether there is still a line.
    if (isPaused() && !Race_IsOutsideSeed(Game()))
        return {.label = "Disconnect", .hint = "Play on without the line. What\nyou win waits for the room.", .choose = ApSession_Rest};
    const bool hasLine = ApSession_GetConnectionStatus() != ApStatus::Resting;
    return {.label = hasLine ? "Disconnect" : "Leave room", .hint = "Leave the room. What you have\nearned there stays.", .choose = ApSession_Teardown};
}

bool isInRoom() {  // after a disconnect, the room can't be left during a pause
    const ApStatus status = ApSession_GetConnectionStatus();
    return status != ApStatus::None && (status != ApStatus::Resting || !isPaused());
}

void clear() {
    const SaveRoomRecord none{};
    // The save is cleared before the page. If the write fails, the page still shows the room that
    // the save keeps.
    if (!s_page.isDraft && !SaveRoom_UpdateSlotRecord(s_page.slot, none)) {
        s_page.message = SaveRoom_FailureText("Could not clear this room.");
        return;
    }
    // The hidden side is emptied too, or else a switch of the kind would bring a room back.
    s_page.room = s_page.other = none;
    s_page.message.clear();
    // The session is left only if the cleared save is the one in play. Clearing a draft doesn't
    // touch it.
    if (isInPlay() && !s_page.isDraft) SaveConnection_Leave();
}

PageRow clearRow() {
    const bool hasRoom = s_page.room.kind != SaveRoomKind::None;
    return {.label = "Clear room",
            .hint = isPaused() ? WhenPaused
                    : hasRoom  ? "\nThis save plays without a room then."
                               : "\nThis save has no room.",
            .choose = [] { Page_Ask(Title, "Clear the room of Slot " + std::to_string(s_page.slot + 1) + "?", "CLEAR", clear); },
            .grey = !hasRoom || isPaused()};
}

void toggleShowServer() {
    s_page.message = SaveRoom_SetShowServer(!SaveRoom_GetShowServer()) ? "" : SaveRoom_FailureText("Could not save the address preference.");
}

PageRow showServerRow() {
    return {.label = "Show server on Load",
            .value = SaveRoom_GetShowServer() ? "Yes" : "No",
            .hint = "Hide the address from those\nwho watch your screen.",
            .choose = toggleShowServer,
            .step = [](i32) { toggleShowServer(); }};
}

std::string status() {
    // Runs before the returns below, so the notice is refreshed even while another message hides
    // it.
    LinkScheme_RefreshNotice(u32(Globals().frameCounter));
    // The first match wins: a failed action on this page, a failed solo session of the save in
    // play, a version difference, the link notice, and last the state of the connection.
    if (!s_page.message.empty()) return s_page.message;
    if (s_page.isSolo && isInPlay() && Solo_GetState() == SoloSessionState::Failed) return Solo_GetStatusText();
    if (const SeedVersionLines* const newer = ApVersion_CheckSeedPair()) return newer->seed + ". " + newer->client;
    if (g_linkSchemeMenu.showNotice) return "Another program opens room links. Change it on the Archipelago page.";
    return Text_FilterDrawable(ApUi_ConnectionStatusText(), LongestLine);
}

Page connection() {
    SaveRoomRecord& room = s_page.room;
    Page page = {.title = Title, .text = status()};
    if (s_page.isForOne) page.footer = "*: Select   ^: Cancel";
    page.rows = {slotRow(), kindRow()};
    if (s_page.isSolo) {
        page.rows.push_back(seedRow());
    } else {
        page.rows.push_back(fieldRow("Server", room.server, "Address and port of the room,\nas its page shows them."));
        // Replaces the field of the row just added, so it must directly follow the push of the
        // server row.
        page.rows.back().field = ServerField(*page.rows.back().field);
        page.rows.push_back(fieldRow("Player", room.slot, "Your player name in the room.\nUNDERLINES MARK CAPITALS"));
        page.rows.back().field->marksCapitals = room.slot[0];
        page.rows.back().field->takesAllLetters = true;
        page.rows.push_back(fieldRow("Password", room.password, "\nOnly if the room has one.", true));
    }
    page.rows.push_back(s_page.isForOne ? useRow() : connectRow());
    if (isInRoom() && !s_page.isForOne) page.rows.push_back(disconnectRow());
    page.rows.push_back(clearRow());
    if (!s_page.isForOne) page.rows.push_back(showServerRow());
    return page;
}

// Positions in the list that connection() builds: slot 0, kind 1, server 2, player 3, password 4,
// use 5. They must change together with the order of the rows there.
constexpr i32 KindRow = 1, UseRowOfHosted = 5;

void openForOne(bool isDraft, RoomDone done) {
    s_page.isForOne = true;
    s_page.isDraft = isDraft;
    s_page.done = std::move(done);
    // the cursor begins on "Use this connection" if a hosted room is complete, or else below the row of the save, which can't be changed here
    Page_Open(connection, !s_page.isSolo && isComplete() ? UseRowOfHosted : KindRow);
}
}  // namespace

void ConnectionPage_Open() {
    const i32 played = SlotsSave_Room().selectedProfile;
    // A negative profile means that no save is selected; the page then begins with the first slot.
    showStored(played < 0 ? 0 : u32(played));
    s_page.isForOne = s_page.isDraft = false;
    // Drops a callback that stays behind when the player goes back from a page opened for one
    // slot.
    s_page.done = nullptr;
    Page_Open(connection);
}

void ConnectionPage_OpenForSlot(u32 slot, RoomDone done) {
    // The record has to be loaded first, because openForOne picks the cursor row from it.
    showStored(slot);
    openForOne(false, std::move(done));
}

void ConnectionPage_OpenForDraft(u32 slot, const SaveRoomRecord& draft, RoomDone done) {
    show(slot, draft);
    openForOne(true, std::move(done));
}
