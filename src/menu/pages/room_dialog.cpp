#include "menu/pages/room_dialog.h"

#include "ap/asks.h"
#include "ap/contract/seed.h"
#include "ap/runtime/connection_text.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/settings.h"
#include "game/engine/cards/progress.h"
#include "game/engine/cards/saved_games.h"
#include "game/engine/cards/slots_save.h"
#include "game/engine/game_globals.h"
#include "game/engine/text/game_text.h"
#include "menu/page.h"
#include "menu/pages/connection_page.h"
#include "menu/pages/solo_pages.h"
#include "solo/runtime_files.h"
#include "solo/save_connection.h"
#include "solo/save_room.h"
#include "solo/solo.h"

#include <SDL3/SDL_timer.h>
#include <algorithm>

namespace {
enum class Step { AskWhat, NoRoom, SetUp, Connecting, Changed, Failed, Unreadable, Missing, Unproven, Start };

struct Dialog {
    u32 slot = 0;
    Step step = Step::AskWhat;
    RoomChange change = RoomChange::None;
    u64 joinedAt = 0;          // SDL_GetTicks when the room was joined; 0: not joined
    bool isNew = false;        // a new adventure begins in the slot
    bool isReconnect = false;  // opened by another page or in a pause: no adventure begins afterwards
    bool takesSeed = false;    // the player has accepted another seed
    bool isOpen = false;       // open over the title, before an adventure begins
    void (*start)(bool isNew) = nullptr;
    void (*back)() = nullptr;
};
Dialog s_dialog;

std::string drawable(const std::string& text) { return Text_FilterDrawable(text, 200); }
std::string slotName() { return "Slot " + std::to_string(s_dialog.slot + 1); }
std::string slotWithName() {
    const AdventureProfile& saved = g_savedGames->profile[s_dialog.slot];
    return slotName() + " (" + std::string(saved.name, strnlen(saved.name, sizeof saved.name)) + ")";
}
bool isUsed(u32 slot) { return g_savedGames && g_savedGames->profile[slot].character >= 0; }
SaveRoomRecord room() {
    SaveRoomRecord out{};
    SaveConnection_GetRoom(s_dialog.slot, out);
    return out;
}

// True in a pause, where the dialog is always about the room that is being played.
bool isPlayed() { return s_dialog.isReconnect && (Game().gameMode & ids::GameMode::Paused); }

// True if connecting only renews the line, so that the seed stays loaded even if the server refuses the slot.
bool comesBack() { return isPlayed() && ContentPlan_IsSeedLoaded() && ApSession_GetConnectionStatus() != ApStatus::None && !ApSession_IsOtherSeedThere(); }

// True: the player has to accept the room's other seed.
bool asksForSeed() {
    if (!isPlayed() || !ApSession_IsOtherSeedThere() || s_dialog.takesSeed) return false;
    s_dialog.change = RoomChange::Seed;
    s_dialog.step = Step::Changed;
    return true;
}

// False: the server of a solo room could not be started.
bool renewLine() {
    const SaveRoomRecord played = room();
    if (played.kind == SaveRoomKind::Solo && !Solo_IsJobActive()) return SoloServe_Start(played.room_id, played.slot);
    ApSession_RenewLine();
    return true;
}

void connect() {
    // Index: result of `ApSession_ConnectFromSave`.
    constexpr Step Steps[] = {Step::NoRoom, Step::Connecting, Step::Failed, Step::Unreadable};
    const bool isOffline = !g_settings.serverUri[0] && !s_dialog.isNew;  // without a server in the settings, only a new adventure asks for a room
    const bool isChosen = SlotsSave_Room().boundProfile == i32(s_dialog.slot);
    s_dialog.joinedAt = 0;
    if (asksForSeed()) return;
    if (comesBack()) {
        s_dialog.step = renewLine() ? Step::Connecting : Step::Failed;
        return;
    }
    s_dialog.step = Steps[std::size_t(ApSession_ConnectFromSave(s_dialog.slot))];
    if (s_dialog.step == Step::NoRoom && (isChosen || isOffline)) s_dialog.step = Step::Start;
}

// True if the settings name a room. A new adventure then opens the page on which the player can use that room.
bool wasRoomNamed() { return g_settings.serverUri[0] && g_settings.slot[0]; }

void setUp() {
    if (SlotsSave_Room().boundProfile != i32(s_dialog.slot)) {
        s_dialog.step = Step::SetUp;
        return ConnectionPage_OpenForSlot(s_dialog.slot, [](const SaveRoomRecord&) {
            connect();
            if (s_dialog.step == Step::NoRoom) s_dialog.step = Step::Start;  // the player has just decided to play without a room
        });
    }
    ConnectionPage_OpenForDraft(s_dialog.slot, room(), [](const SaveRoomRecord& chosen) {
        SaveConnection_Choose(s_dialog.slot, chosen);
        connect();
    });
}

void confirm() {
    if (ApSession_IsOtherSeedThere()) {
        s_dialog.takesSeed = true;
        return connect();
    }
    s_dialog.step = !SaveConnection_Confirm(s_dialog.slot) ? Step::Unreadable : ApSession_HasUnprovenProgress() ? Step::Unproven : Step::Start;
    if (s_dialog.step == Step::Unreadable && !isPlayed()) SaveConnection_Leave();
}

bool hasFailed() {
    constexpr u64 LongestWait = 30'000;  // ms in which a joined room must send its stored data
    const u64 now = SDL_GetTicks();
    if (ApSession_GetConnectionStatus() != ApStatus::Connected)
        s_dialog.joinedAt = 0;
    else if (!s_dialog.joinedAt)
        s_dialog.joinedAt = now;
    if (s_dialog.joinedAt && now - s_dialog.joinedAt > LongestWait) return true;
    const bool isGivenUp = comesBack() ? Solo_GetState() == SoloSessionState::Failed : SaveConnection_HasFailed();
    return ApSession_GetConnectionStatus() == ApStatus::Failed || isGivenUp;
}

void watchRoom() {
    if (asksForSeed()) return;
    if (hasFailed()) {
        s_dialog.step = Step::Failed;
    } else if (SaveConnection_IsReady()) {
        s_dialog.change = SaveConnection_FindChange(s_dialog.slot);
        s_dialog.step = Step::Changed;
        const bool isAccepted = s_dialog.change == RoomChange::Save ? s_dialog.isReconnect : s_dialog.takesSeed;
        if (s_dialog.change == RoomChange::None || isAccepted) confirm();
    }
}

std::string soloFailure() {
    std::string problem = CheckSoloRuntimeFiles();
    if (problem.empty()) problem = Solo_GetStatusText();
    return problem.empty() ? "Could not open this room." : problem;
}

std::string failure() {
    const SaveRoomRecord at = room();
    if (at.kind == SaveRoomKind::Solo) return soloFailure();
    const bool isComplete = at.server[0] && at.slot[0], wasRefused = ApSession_GetConnectionStatus() == ApStatus::Failed;
    const bool wantsPassword = wasRefused && ApSession_GetStatusText().find("InvalidPassword") != std::string::npos;
    if (wantsPassword && !at.password[0] && SaveRoom_WantsPassword(s_dialog.slot))
        return "The password was saved by an earlier version, or for another server. Type it again if " +
               (SaveRoom_GetShowServer() ? std::string(at.server) : "this server") + " is yours.";
    const std::string silence = ApSession_GetStatusText().empty() ? "No answer." : ApSession_GetStatusText();
    const std::string reason = !isComplete ? "Server and player name are required." : wasRefused ? ApUi_ConnectionStatusText() : silence;
    return std::string(wasRefused ? "Can't join " : "Can't reach ") + (SaveRoom_GetShowServer() && at.server[0] ? at.server : "server") + ". " + reason;
}

void overwrite(const SaveRoomRecord& chosen);

void askToOverwrite(const SaveRoomRecord& chosen) {
    Page_Open([chosen] {
        const std::string where = chosen.kind == SaveRoomKind::None ? "Play offline" : SaveRoom_Describe(chosen);
        return Page{.title = slotName(),
                    .text = drawable("Overwrite " + slotWithName() + "?"),
                    .rows = {{.label = "Overwrite", .hint = '\n' + drawable(where), .choose = [chosen] { overwrite(chosen); }},
                             {.label = "Back", .choose = Page_Close}},
                    .centred = true};
    });
}

Page chooseRoom() {
    SaveRoomRecord stored;
    SaveRoom_GetSlotRecord(s_dialog.slot, &stored);
    const bool hasRoom = stored.kind != SaveRoomKind::None;
    return {.title = slotName(),
            .text = "Choose a connection for " + slotName(),
            .rows = {{.label = hasRoom ? "Use current" : "Play offline",
                      .hint = hasRoom ? '\n' + drawable(SaveRoom_Describe(stored)) : "",
                      .choose = [stored] { askToOverwrite(stored); }},
                     {.label = "Set up", .choose = [] { ConnectionPage_OpenForDraft(s_dialog.slot, {}, askToOverwrite); }},
                     {.label = "Back", .choose = Page_Close}},
            .centred = true};
}

void beginOverwriting() {
    if (SaveRoom_GetSlotRecord(s_dialog.slot, nullptr))
        Page_Open(chooseRoom);
    else
        s_dialog.step = Step::Unreadable;
}

void leaveRoom() {  // when the player goes back: leaves the room, unless a paused game or the page below goes on with this room
    const bool isRefused = s_dialog.step == Step::Changed && !ApSession_IsOtherSeedThere();  // the player refuses to load this save in the room
    if (s_dialog.isReconnect && !isRefused) return;                                          // the connection and the loaded seed stay as they are
    if (isPlayed()) return ApSession_Teardown();  // only disconnects: the player is asked about the room again before the game goes on
    if (s_dialog.step == Step::Connecting || s_dialog.step == Step::Changed || s_dialog.step == Step::Failed) SaveConnection_Leave();
    SaveConnection_Forget();
    s_dialog.isNew = false;
    s_dialog.step = Step::AskWhat;
}

void finish() {
    if (s_dialog.isReconnect) return Page_Close();
    Pages_Leave();
}

Page failed(const PageRow& back) {
    Page page = {.text = drawable(failure()), .rows = {{.label = "Retry", .choose = connect}}};
    if (!isPlayed()) page.rows.push_back({.label = "Edit", .choose = setUp});  // a room can't be changed while it's being played
    page.rows.push_back(back);
    return page;
}

std::string roomsFailure() { return SaveRoom_FailureText("Could not read or save these room settings."); }

// If the slot's room can't be read, the player can still play offline.
Page unreadable(const PageRow& back) {
    const char* const hint = SaveRoom_DiskTrouble().empty() ? "A backup may still have them:\nOPTIONS > Backups" : "";
    Page page = {.text = roomsFailure()};
    if (SaveRoom_GetSlotRecord(s_dialog.slot, nullptr))
        page.footer = "^: BACK";
    else
        page.rows = {{.label = "Play offline", .hint = hint, .choose = [] { s_dialog.step = Step::Start; }}, back};
    return page;
}

void playWithoutRoom() {
    SaveConnection_PlayWithoutRoom();
    Page_Close();
}

Page missing(const PageRow& back) {
    return {.text = "This Adventure belongs to a room that is not joined. What you win now would not count there.",
            .rows = {{.label = "Join the room", .hint = '\n' + drawable(SaveRoom_Describe(room())), .choose = connect},
                     {.label = "Play without it", .hint = "What you win until you load this\nsave again never reaches the room.", .choose = playWithoutRoom},
                     back}};
}

Page describe() {
    PageRow back = {.label = "Back", .choose = [] {
                        leaveRoom();
                        Page_Close();
                    }};
    if (comesBack()) back.hint = "\nPlay on. What you win waits for the room.";
    switch (s_dialog.step) {
    case Step::AskWhat:
        return {.text = drawable(slotWithName()), .rows = {{.label = "Continue", .choose = connect}, {.label = "Overwrite", .choose = beginOverwriting}}};
    case Step::NoRoom:
        return {.text = "This save has no room.",
                .rows = {{.label = "Set up", .choose = setUp}, {.label = "Play offline", .choose = [] { s_dialog.step = Step::Start; }}}};
    case Step::Changed:
        return {.text =
                    s_dialog.change == RoomChange::Seed ? "The room seed changed. Use this save here?" : "This save changed outside the game. Load it here?",
                .rows = {{.label = "Load", .choose = confirm}, back}};
    case Step::Failed: return failed(back);
    case Step::Unreadable: return unreadable(back);
    case Step::Missing: return missing(back);
    case Step::Unproven:  // sent progress can't be taken back, so "Send" isn't the first row
        return {.text = "Progress from another computer or an earlier version waits for this room. Send it, if it is yours?",
                .rows = {{.label = "Not now", .hint = "\nYou are asked again at the next start.", .choose = [] { s_dialog.step = Step::Start; }},
                         {.label = "Send", .choose = [] {
                              ApSession_SendUnprovenProgress();
                              s_dialog.step = Step::Start;
                          }}}};
    case Step::Start: return {.next = finish};
    default: break;
    }
    const SaveRoomRecord at = room();
    return {.text = at.kind == SaveRoomKind::Solo ? "Starting your local seed..." : "Connecting...",
            .rows = {{.hint = drawable(SaveRoom_Describe(at))}},
            .footer = "^: BACK"};
}

Page dialog() {
    if (s_dialog.step == Step::SetUp) connect();
    if (s_dialog.step == Step::Connecting) watchRoom();
    Page page = describe();
    page.title = slotName();
    page.centred = true;
    page.left = leaveRoom;
    if (page.footer.empty()) page.footer = "*: SELECT   ^: BACK";
    return page;
}

void overwrite(const SaveRoomRecord& chosen) {
    Page_Close();
    SaveConnection_Choose(s_dialog.slot, chosen);
    s_dialog.isNew = true;
    connect();
    Page_Open(dialog);
}

void whenLeft() {
    s_dialog.isOpen = false;
    if (s_dialog.step == Step::Start) return s_dialog.start(s_dialog.isNew);
    s_dialog.back();
}

SlotsRoomStatus& news() { return SlotsSave_Room().status; }
void close() { news() = SlotsRoomStatus::None; }

void saveAgain() {
    const i32 chosen = SlotsSave_Room().boundProfile;
    SlotsSave_StoreProfile(u32(chosen < 0 ? SlotsSave_PlayedProfile() : chosen));
}

void deleteUnusedRoom() {
    const std::string room = SlotsSave_Room().unusedRoom;
    const bool isDeleted = SoloRoom_Delete(room), isInUse = !isDeleted && SaveRoom_HasSession(room);
    news() = isDeleted || isInUse ? SlotsRoomStatus::None : SlotsRoomStatus::RoomNotUpdated;
    if (isInUse) Page_Tell("Save", SoloPages_WhyNotDeleted(room));
}

Page newsPage() {
    Page page = {.title = "Save", .centred = true, .footer = "*: SELECT   ^: BACK", .left = close};
    switch (news()) {
    case SlotsRoomStatus::None:
        if (Globals().memcardReady) return {.next = Pages_Leave};
        return {.title = "Save", .text = "Saving", .canLeave = false};
    case SlotsRoomStatus::Refused:
        page.text = "Could not save this Adventure and connection.";
        page.rows = {{.label = "Retry", .choose = saveAgain}, {.label = "Back", .choose = close}};
        return page;
    case SlotsRoomStatus::RestoreFailed:
        page.text = "Could not restore the previous save.";
        page.rows = {{.label = "Retry restore", .choose = SlotsSave_RestoreAgain}};
        page.footer = "*: SELECT";
        page.canLeave = false;
        return page;
    case SlotsRoomStatus::RoomNotUpdated:
        page.text = roomsFailure();
        page.choose = close;
        return page;
    case SlotsRoomStatus::RoomUnused:
        if (Solo_IsBusy() && Solo_GetSessionRoomId() == SlotsSave_Room().unusedRoom) {  // the room of the deleted save has to stop first
            Solo_StopSession();
            return {.title = "Save", .text = "Saving and stopping...", .canLeave = false};
        }
        page.text = "Last linked save deleted. Delete the local seed and server progress too?";
        page.rows = {{.label = "Delete files", .choose = deleteUnusedRoom}, {.label = "Keep files", .choose = close}};
        return page;
    }
    return page;
}
}  // namespace

void RoomDialog_Open(u32 slot, void (*start)(bool isNew), void (*back)()) {
    s_dialog = {.slot = slot, .start = start, .back = back};
    SaveConnection_Forget();
    SaveRoom_TryAgain();
    if (!isUsed(slot)) {
        s_dialog.isNew = true;
        connect();
        if (s_dialog.step == Step::Start) return start(true);
    }
    s_dialog.isOpen = true;
    Pages_Begin("room", dialog, whenLeft);
    if (s_dialog.step == Step::NoRoom && wasRoomNamed()) setUp();
}

void ApSession_ConnectFromMenu(u32 slot) {
    s_dialog = {.slot = slot, .isReconnect = true};
    if (!isPlayed()) SaveConnection_Forget();  // in a pause the chosen room is kept, since an adventure that was never saved has its room nowhere else
    connect();
    Page_Open(dialog);
}

bool RoomDialog_HasQuestion() {
    static bool s_isAsked;  // true: the question about this change of the room has been asked already
    const bool hasChanged = ApSession_IsOtherSeedThere() || ApSession_IsLockedOut();
    return (!std::exchange(s_isAsked, hasChanged) && hasChanged) || SaveConnection_IsRoomMissing();
}

void RoomDialog_Ask(void (*whenLeft)()) {
    s_dialog = {.slot = u32(std::max(SlotsSave_Room().selectedProfile, 0)), .isReconnect = true};
    if (SaveConnection_IsRoomMissing())
        s_dialog.step = Step::Missing;
    else
        connect();
    Pages_Begin("room", dialog, whenLeft);
}

bool Adventure_IsOpening() {  // true while the dialog is open on the way to an adventure; false if a loaded state has meanwhile led elsewhere
    return s_dialog.isOpen = s_dialog.isOpen && (Game().gameMode & ids::GameMode::MenuScene);
}

bool RoomDialog_HasNews() { return news() != SlotsRoomStatus::None && Globals().memcardReady; }
void RoomDialog_OpenNews(void (*whenLeft)()) { Pages_Begin("news", newsPage, whenLeft); }
