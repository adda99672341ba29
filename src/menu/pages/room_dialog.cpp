#include "menu/pages/room_dialog.h"

#include "ap/runtime/connection_text.h"
#include "ap/session/ap_session.h"
#include "core/settings.h"
#include "game/engine/cards/slots_save.h"
#include "game/engine/text/game_text.h"
#include "menu/page.h"
#include "menu/pages/connection_page.h"
#include "solo/save_connection.h"
#include "solo/save_room.h"

#include <SDL3/SDL_timer.h>

namespace {
enum class Step { NoRoom, SetUp, Connecting, Changed, Failed, Unreadable, Start };

struct {
    u32 slot;
    Step step;
    RoomChange change;
    u64 joinedAt;  // 0: the server has not let us in yet
    void (*start)();
    void (*back)();
} s_dialog;

void connect() {
    constexpr Step Steps[] = {Step::NoRoom, Step::Connecting, Step::Failed, Step::Unreadable};  // of SaveConnection
    s_dialog.joinedAt = 0;
    s_dialog.step = Steps[std::size_t(ApSession_ConnectFromSave(s_dialog.slot))];
}

void setUp() {
    s_dialog.step = Step::SetUp;
    ConnectionPage_OpenForSlot(s_dialog.slot);
}

void confirm() {
    s_dialog.step = SaveConnection_Confirm(s_dialog.slot) ? Step::Start : Step::Unreadable;
    if (s_dialog.step == Step::Unreadable) SaveConnection_Leave();
}

void whenLeft() {
    if (s_dialog.step == Step::Start) return s_dialog.start();
    SaveConnection_Leave();
    s_dialog.back();
}

// ---- the room's answer

bool hasFailed() {
    constexpr u64 LongestWait = 30'000;  // for what the room has stored
    const ApStatus status = ApSession_GetConnectionStatus();
    if (status == ApStatus::Connected && !s_dialog.joinedAt) s_dialog.joinedAt = SDL_GetTicks();
    return (status != ApStatus::Connecting && status != ApStatus::Connected) || (s_dialog.joinedAt && SDL_GetTicks() - s_dialog.joinedAt > LongestWait);
}

void watchRoom() {
    if (hasFailed()) {
        s_dialog.step = Step::Failed;
    } else if (SaveConnection_IsReady()) {
        s_dialog.change = SaveConnection_FindChange(s_dialog.slot);
        s_dialog.step = Step::Changed;
        if (s_dialog.change == RoomChange::None) confirm();
    }
}

// ---- the pages

std::string reason(const SaveRoomRecord& room) {
    if (!room.server[0] || !room.slot[0]) return "Server and player name are required.";
    return ApSession_GetConnectionStatus() == ApStatus::Failed ? ApUi_ConnectionStatusText() : "No answer.";
}

std::string failure() {
    SaveRoomRecord room{};
    SaveRoom_GetSlotRecord(s_dialog.slot, &room);
    return std::string("Can't reach ") + (SaveRoom_GetShowServer() && room.server[0] ? room.server : "server") + ". " + reason(room);
}

std::string drawable(const std::string& text) { return Text_FilterDrawable(text, 200); }

Page dialog() {
    if (s_dialog.step == Step::SetUp) connect();
    if (s_dialog.step == Step::Connecting) watchRoom();
    Page page = {.title = "Slot " + std::to_string(s_dialog.slot + 1), .centred = true, .footer = "*: SELECT   ^: BACK"};
    switch (s_dialog.step) {
    case Step::NoRoom:
        page.text = "This save has no room.";
        page.rows = {{.label = "Set up", .choose = setUp}, {.label = "Play offline", .choose = [] { s_dialog.step = Step::Start; }}};
        break;
    case Step::Changed:
        page.text = s_dialog.change == RoomChange::Seed ? "The room seed changed. Use this save here?" : "This save changed outside the game. Load it here?";
        page.rows = {{.label = "Load", .choose = confirm}, {.label = "Back", .choose = Page_Close}};
        break;
    case Step::Failed:
        page.text = drawable(failure());
        page.rows = {{.label = "Retry", .choose = connect}, {.label = "Edit", .choose = setUp}, {.label = "Back", .choose = Page_Close}};
        break;
    case Step::Unreadable:
        page.text = "Could not read or save these room settings.";
        page.footer = "^: BACK";
        break;
    case Step::Start: page.next = Pages_Leave; break;
    case Step::Connecting:
    case Step::SetUp:
        page.text = "Connecting...";
        page.rows = {{.label = drawable(SaveRoom_SummaryText(s_dialog.slot))}};
        page.footer = "^: BACK";
        break;
    }
    return page;
}
}  // namespace

void RoomDialog_Open(u32 slot, void (*start)(), void (*back)()) {
    s_dialog = {slot, Step::NoRoom, RoomChange::None, 0, start, back};
    connect();
    const bool hasToldRoom = g_settings.serverUri[0];  // to the set-up; who never named one plays without being asked
    if (s_dialog.step == Step::NoRoom && !hasToldRoom) return start();
    Pages_Begin("room", dialog, whenLeft);
}
