#include "menu/pages/connection_page.h"

#include "ap/runtime/connection_text.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/settings.h"
#include "game/engine/cards/slots_save.h"
#include "game/engine/game_globals.h"
#include "game/engine/text/game_text.h"
#include "menu/page.h"
#include "solo/save_connection.h"
#include "solo/save_room.h"

using namespace ids;

namespace {
constexpr const char* Title = "Connection";
constexpr std::size_t LongestLine = 160;

struct {
    u32 slot;
    bool isForOne;        // the slot stays, and who opened the page connects
    SaveRoomRecord room;  // as the page shows it
    std::string message;  // what went wrong here
} s_page;

template <std::size_t N> void setText(char (&out)[N], std::string_view text) { out[text.copy(out, N - 1)] = 0; }

bool isComplete() { return s_page.room.kind == SaveRoomKind::Hosted && s_page.room.server[0] && s_page.room.slot[0]; }
bool isInPlay() { return i32(s_page.slot) == SlotsSave_Room().selectedProfile; }
bool isPaused() { return Game().gameMode & GameMode::Paused; }  // the running game belongs to its room

// A room is typed once: a save without one begins with what the player told the set-up.
void show(u32 slot) {
    s_page.slot = slot;
    s_page.message.clear();
    if (!SaveRoom_GetSlotRecord(slot, &s_page.room)) s_page.message = "Room settings unavailable";
    if (s_page.room.kind != SaveRoomKind::None || !g_settings.serverUri[0] || isPaused()) return;
    s_page.room.kind = SaveRoomKind::Hosted;
    setText(s_page.room.server, g_settings.serverUri);
    setText(s_page.room.slot, g_settings.slot);
    setText(s_page.room.password, g_settings.password);
}

bool store() {
    const bool isStored = SaveRoom_UpdateSlotRecord(s_page.slot, s_page.room);
    s_page.message = isStored ? "" : "Could not save the connection.";
    return isStored;
}

// ---- the rows

void stepSlot(i32 by) { show((s_page.slot + ProfileCount + u32(by)) % ProfileCount); }

PageRow slotRow() {
    PageRow row = {.label = "Save slot", .hint = "\n" + Text_FilterDrawable(SaveRoom_SummaryText(s_page.slot), LongestLine)};
    const std::string number = std::to_string(s_page.slot + 1), summary = SlotsSave_FormatSummary(s_page.slot);
    row.value = s_page.isForOne ? number + "  " + summary : "< " + number + " >  " + summary;
    if (s_page.isForOne) return row;
    row.choose = [] { stepSlot(1); };
    row.step = stepSlot;
    return row;
}

template <std::size_t N> PageRow fieldRow(const char* label, char (&text)[N], const char* hint, bool isSecret = false) {
    const auto change = [&text](std::string_view typed) {
        if (typed == text) return;
        setText(text, typed);
        s_page.room.kind = SaveRoomKind::Hosted;
        s_page.room.seed_name[0] = s_page.room.room_id[0] = 0;
        store();
    };
    return {.label = label,
            .value = !text[0]   ? "NOT SET"
                     : isSecret ? "......"
                                : text,
            .hint = isPaused() ? "Return to the main menu\nto change the room." : hint,
            .field = PageField{.text = text, .capacity = i32(N), .secret = isSecret, .done = change},
            .grey = isPaused()};
}

void connect() {
    if (!isPaused() && !store()) return;
    ApSession_ConnectFromSave(s_page.slot);
}

PageRow connectRow() {
    PageRow row = {.label = "Connect", .hint = "Join the room now. Loading\nthis save joins it, too.", .choose = connect};
    row.grey = !isComplete() || (isPaused() && !isInPlay());
    if (!isComplete()) row.hint = "\nEnter the server and AP player first.";
    if (isComplete() && row.grey) row.label = "Connects when Slot " + std::to_string(s_page.slot + 1) + " loads";
    return row;
}

PageRow useRow() {
    PageRow row = {.label = "Use this connection", .hint = "\nJoin the room and play.", .choose = [] {
                       if (store()) Page_Close();
                   }};
    row.grey = !isComplete();
    if (row.grey) row.hint = "\nEnter the server and AP player first.";
    return row;
}

PageRow disconnectRow() { return {.label = "Disconnect", .hint = "Leave the room. What you have\nearned there stays.", .choose = ApSession_Teardown}; }

void clear() {
    const SaveRoomRecord none{};
    if (!SaveRoom_UpdateSlotRecord(s_page.slot, none)) {
        s_page.message = "Could not clear this room.";
        return;
    }
    s_page.room = none;
    s_page.message.clear();
    if (isInPlay()) SaveConnection_Leave();
}

PageRow clearRow() {
    return {.label = "Clear room",
            .hint = "\nThis save plays without a room then.",
            .choose = [] { Page_Ask(Title, "Clear the room of Slot " + std::to_string(s_page.slot + 1) + "?", "CLEAR", clear); },
            .grey = s_page.room.kind == SaveRoomKind::None || isPaused()};
}

void toggleShowServer() { s_page.message = SaveRoom_SetShowServer(!SaveRoom_GetShowServer()) ? "" : "Could not save the address preference."; }

PageRow showServerRow() {
    return {.label = "Show server on Load",
            .value = SaveRoom_GetShowServer() ? "Yes" : "No",
            .hint = "Hide the address from those\nwho watch your screen.",
            .choose = toggleShowServer,
            .step = [](i32) { toggleShowServer(); }};
}

Page connection() {
    SaveRoomRecord& room = s_page.room;
    Page page = {.title = Title, .text = s_page.message.empty() ? Text_FilterDrawable(ApUi_ConnectionStatusText(), LongestLine) : s_page.message};
    page.rows = {slotRow(), fieldRow("Server", room.server, "Address and port of the room,\nas its page shows them."),
                 fieldRow("Player", room.slot, "Your player name in the room.\nUNDERLINES MARK CAPITALS"),
                 fieldRow("Password", room.password, "\nOnly if the room has one.", true)};
    page.rows.push_back(s_page.isForOne ? useRow() : connectRow());
    if (ApSession_GetConnectionStatus() != ApStatus::None && !s_page.isForOne) page.rows.push_back(disconnectRow());
    page.rows.push_back(clearRow());
    if (!s_page.isForOne) page.rows.push_back(showServerRow());
    return page;
}

void open(u32 slot, bool isForOne) {
    s_page.isForOne = isForOne;
    show(slot);
    Page_Open(connection);
}
}  // namespace

void ConnectionPage_Open() {
    const i32 played = SlotsSave_Room().selectedProfile;
    open(played < 0 ? 0 : u32(played), false);
}

void ConnectionPage_OpenForSlot(u32 slot) { open(slot, true); }
