/*
 * Shows the list of solo seeds with the actions around it, and provides the waiting pages that the
 * other solo pages share. A page is a function that builds a `Page` from the current state; the
 * waiting pages rely on being built again until the job's state sets `next`. A job runs from a
 * start call, whose result goes to `SoloPages_Await`, through `jobPage` to a callback or to
 * `tellFailure`. `SoloMenu_Open` must come first, since it stores the callback that
 * `SoloPages_ListSeeds` hands over whenever it begins the pages anew.
 */
#include "menu/pages/solo_menu.h"

#include "ap/runtime/author_mode.h"
#include "ap/session/ap_session.h"
#include "core/publisher_settings.h"
#include "core/text.h"
#include "core/text_input.h"
#include "game/engine/text/game_text.h"
#include "game/world/dev/dev_screen.h"
#include "menu/asks.h"
#include "menu/pages/solo_pages.h"
#include "menu/text/menu_text.h"
#include "renderer/window_services.h"
#include "solo/file_picker.h"
#include "solo/generate.h"
#include "solo/options.h"
#include "solo/runtime_files.h"
#include "solo/solo.h"
#include "tracks/runtime/track_library.h"

#include <algorithm>

namespace {

constexpr const char* ScreenName = "solo";  // for pad scripts; `openWaiting` names its pages "job"

// Kept for the whole visit, because an import or a new seed lists the seeds again and
// `Pages_Begin` needs the callback each time.
void (*s_whenLeft)();
bool s_isListed;  // false: the runtime has not listed the seeds since the menu was opened

const char* jobTitle() {
    // Indexed by `JobKind`, so the order must match the enum and a new kind needs a title here, or
    // the read goes past the end.
    static constexpr const char* Titles[] = {SoloTitle,        "Loading",        "Loading Options",       "Generating",
                                             "Importing Room", "Importing YAML", "Finding Custom Tracks", "Saving YAML"};
    return Titles[std::size_t(Solo_GetJobKind())];
}

// Whoever leaves a waiting page has to call `nameUsual`, by `closeWaiting` or in `left`; otherwise
// pad scripts would go on seeing "job".
void openWaiting(PageMaker page) {
    DevScreen_NamePage("job");
    Page_Open(std::move(page));
}
void nameUsual() { DevScreen_NamePage(ScreenName); }
void closeWaiting() {
    nameUsual();
    Page_Close();
}

void closeJob() {
    SoloJob_Dismiss();
    closeWaiting();
}

// Reads the option and the text before `closeJob` dismisses the job they belong to. The message is
// opened last so that it lies on top.
void tellFailure() {
    const i32 option = Solo_GetJobKind() == JobKind::Generate ? Solo_FindOption(Solo_GetJobFailureOption()) : -1;
    const std::string failure = Text_FilterDrawable(Solo_GetJobFailureText(), 400);
    closeJob();
    if (option >= 0) SoloOptions_OpenAt(option);  // below the message, shows the option that made the job fail
    Page_Tell(SoloTitle, failure);
}

// Only a Generate job can be left with the back button, which cancels it. The other kinds hold the
// page until they end.
Page jobPage(const std::function<void()>& whenDone) {
    Page page = {.title = jobTitle(), .text = Text_FilterDrawable(Solo_GetJobStatusText(), 200), .canLeave = Solo_GetJobKind() == JobKind::Generate};
    if (page.canLeave) {
        page.footer = "^: CANCEL";
        page.left = [] {
            SoloJob_Cancel();
            nameUsual();
        };
    }
    if (Solo_GetJobState() == SoloJobState::Failed) page.next = tellFailure;
    // None counts as done, or the page would wait forever for a job that is no longer there.
    // `whenDone` is copied, because the reference points into the page maker, which closing the
    // page may destroy.
    if (Solo_GetJobState() == SoloJobState::Done || Solo_GetJobState() == SoloJobState::None)
        page.next = [whenDone] {
            closeJob();
            whenDone();
        };
    return page;
}

void import(bool isRoom, const std::string& file) {
    // The room's id is asked for when the job is done, not when it starts, since the import is
    // what determines it.
    const auto whenDone = [isRoom] { SoloPages_ListSeeds(isRoom ? Solo_GetLastRoomId() : ""); };
    SoloPages_Await(isRoom ? Solo_ImportRoom(file) : Solo_ImportYaml(file), whenDone);
}

// An empty path means that no file was chosen, and nothing happens. A path of 1023 bytes is
// accepted, one of 1024 is refused.
void takeFile(bool isRoom, const std::string& file) {
    constexpr std::size_t LongestPath = 1023;
    if (file.size() > LongestPath) return Page_Tell(SoloTitle, "The path of that file is too long. Move it to a shorter folder, or use the inbox.");
    if (!file.empty()) import(isRoom, file);
}

void SoloFile_PickResult(bool isRoom) {
    const bool hasFailed = Solo_HasPickFailed();
    const std::string file = Solo_TakePickedFile();
    // The picker's page has to be closed first. `Page_Tell` and `takeFile` may open a page, and a
    // later `Page_Close` would close that one instead.
    Page_Close();
    if (hasFailed)
        Page_Tell(SoloTitle, "No file dialog. Use the inbox.");
    else
        takeFile(isRoom, file);
}

std::function<void()> FileDrop_Poll() {   // empty: nothing to do now
    if (TextInput_IsActive()) return {};  // the file waits until the player has finished typing
    // Taking the file removes it, so a drop with another ending is used up here without a message.
    // Only the copy for the comparison is in lower case: "Seed.ZIP" counts as a room file while
    // `file` keeps its spelling.
    const std::string file = App_TakeDroppedFile(), name = Str_Lower(file);
    const bool isRoom = name.ends_with(".zip") || name.ends_with(".archipelago"), isYaml = name.ends_with(".yaml") || name.ends_with(".yml");
    return isRoom || isYaml ? std::function<void()>([isRoom, file] { takeFile(isRoom, file); }) : nullptr;
}

// Looks for a dropped file each time the page is built. If there is one, the result is an empty
// page whose `next` handles the file, and `page` isn't asked this time. Waiting pages and the file
// picker's page are opened without this wrapper, so a drop can't interrupt a job.
PageMaker withDrops(PageMaker page) {
    return [page = std::move(page)] {
        auto takeDropped = FileDrop_Poll();
        return takeDropped ? Page{.next = std::move(takeDropped)} : page();
    };
}

void pick(bool isRoom) {
    if (!Solo_PickFile(isRoom)) return Page_Tell(SoloTitle, "The window to choose a file is still open.");
    Page_Open([isRoom] {
        Page page = {.title = isRoom ? "Import room file" : "Import YAML file", .text = "Choose the file in the window that has opened.", .footer = "^: BACK"};
        if (Solo_HasPickEnded()) page.next = [isRoom] { SoloFile_PickResult(isRoom); };
        return page;
    });
}

// With 12 of 80 checks done, one player's row begins "12/80"; a negative `checksDone` leaves the
// count out. With two players it begins "2 players", followed by "Done" if the room is done.
std::string checksText(const SoloRoomSummary& room) {
    if (room.players.size() > 1) return std::to_string(room.players.size()) + " players" + (room.done ? "  Done  " : "  ") + Solo_DayAndTime(room);
    return (room.checksDone < 0 ? "" : std::to_string(room.checksDone) + '/' + std::to_string(room.locationsTotal) + "  ") + Solo_DayAndTime(room);
}

// A seed's number says nothing to players, so the row shows from what the seed was made.
PageRow seedRow(const SoloRoomSummary& room) {
    const std::string saves = SoloPages_SavesOf(room.roomId), player = room.players.size() > 1 ? "" : room.slot + ", ";
    // The actions copy the room's id, because they run later, when `room` may no longer refer to
    // an entry of the list.
    return {.label = Text_FilterDrawable(room.label, 24),
            .value = checksText(room) + (room.versionMismatch ? "  OLD VERSION" : ""),
            .hint = Text_FilterDrawable(player + (saves.empty() ? "no save plays it" : "in " + saves), LongestHint) + "\nSeed " +
                    Text_FilterDrawable(room.seedName, 64),
            .choose = [id = room.roomId] { AdventureSave_SelectSlot(id); },
            .square = [id = room.roomId] { SoloSeedPage_Open(id); },
            .footer = "*: PLAY   [: DETAILS   ^: BACK"};
}

void stopSession() {
    Solo_StopSession();
    openWaiting([] {
        // Going back only restores the page's name. The session goes on stopping without the page.
        Page page = {.title = SoloTitle, .text = "Saving and stopping...", .footer = "^: BACK", .left = nameUsual};
        if (!Solo_IsBusy()) page.next = closeWaiting;
        return page;
    });
}

std::string inboxHint() { return Solo_GetInboxPath().empty() ? "" : "Choose a file, or put it into\n" + Solo_GetInboxPath(); }

void buildOnline() {
    if (!Desktop_OpenUrl(std::string(Publisher::OptionsBuilderPage).c_str())) Page_Tell(SoloTitle, "The browser could not be opened.");
}

Page seeds() {
    Page page = {.title = SoloTitle, .footer = "*: OPEN   ^: BACK"};
    // After a failed listing `s_isListed` is still false, since the failure path never runs the
    // callback that sets it. That is how an empty list differs from one that couldn't be read.
    if (Solo_GetRooms().empty()) page.text = s_isListed ? "No solo seeds yet." : "Your solo seeds could not be read.";
    if (Solo_IsBusy())
        page.rows.push_back({.label = "Stop the solo session",
                             .hint = Text_FilterDrawable(Solo_FormatRoomLine(Solo_GetSessionRoomId(), ApSession_GetSlotName()), LongestHint),
                             .choose = stopSession,
                             .footer = "*: STOP   ^: BACK"});
    for (const SoloRoomSummary& room : Solo_GetRooms()) page.rows.push_back(seedRow(room));
    page.rows.push_back({.label = "New solo seed", .choose = SoloNewSeed_Open});
    page.rows.push_back({.label = "Import room file", .hint = inboxHint(), .choose = [] { pick(true); }});
    page.rows.push_back({.label = "Import YAML file", .hint = inboxHint(), .choose = [] { pick(false); }});
    page.rows.push_back({.label = "Build a YAML online", .choose = buildOnline});
    page.rows.push_back({.label = "Save YAML of all ready tracks", .hint = "For a room elsewhere: all installed tracks that anybody can have.", .choose = [] {
                             // The export is started inside the callback, after the inbox is
                             // installed, so that it can include the new tracks.
                             SoloPages_AwaitInbox([] { SoloPages_AwaitYaml(SoloGenerate_ExportReadyYaml()); });
                         }});
    return page;
}

std::string PlaySolo_PreflightMessage() {  // empty: Play Solo can start
    return ApAuthor_IsOn() ? "Box Author Mode is on. Turn it off in Options > Authoring." : CheckSoloRuntimeFiles();
}

}  // namespace

// The way to open a solo page that also accepts dropped files. `row` is passed on to `Page_Open`.
void SoloPages_Open(PageMaker page, i32 row) { Page_Open(withDrops(std::move(page)), row); }

// `started` is the result of the call that started the job. If it is false, the player gets a
// message and `whenDone` is never called.
void SoloPages_Await(bool started, std::function<void()> whenDone) {
    if (!started) return Page_Tell(SoloTitle, "This can't be done now.");
    openWaiting([whenDone = std::move(whenDone)] { return jobPage(whenDone); });
}

void SoloPages_AwaitInbox(std::function<void()> whenInstalled) {
    // False means that there is nothing to wait for, so the callback runs at once and no page is
    // opened. The page below asks again with false as the argument, until the answer is false.
    if (!TrackLibrary_InstallInbox(true)) return whenInstalled();
    openWaiting([whenInstalled = std::move(whenInstalled)] {
        Page page = {.title = SoloTitle, .text = "Installing the tracks of the inbox...", .footer = "^: BACK", .left = nameUsual};
        if (!TrackLibrary_InstallInbox(false))
            page.next = [whenInstalled] {
                // Closes before calling, since `whenInstalled` may open the next page. If the
                // player goes back earlier, the callback doesn't run and the chain ends there.
                closeWaiting();
                whenInstalled();
            };
        return page;
    });
}

void SoloPages_AwaitYaml(bool started) {
    SoloPages_Await(started, [] { Page_Tell(SoloTitle, "Saved to: " + Text_FilterDrawable(SoloPublish_LastYamlPath(), 246)); });
}

// Begins the pages again with the seed list at the bottom and puts the listing job on top.
// `openRoom` is looked up after the listing, so a seed that was just made can be found; an id that
// isn't found leaves the player on the list.
void SoloPages_ListSeeds(const std::string& openRoom) {
    s_isListed = false;
    Pages_Begin(ScreenName, withDrops(seeds), s_whenLeft);
    SoloPages_Await(Solo_RunListCommand(), [openRoom] {
        s_isListed = true;
        if (Solo_FindRoom(openRoom)) SoloSeedPage_Open(openRoom);
    });
}

PageRow SoloPages_PasswordRow() {
    const std::string& password = Solo_GetPassword();
    PageRow row = {.label = "Password:", .value = password.empty() ? "None" : std::string(password.size(), '.')};
    // During a session the row has no field, just a message, so the password can't change while
    // the session uses it.
    if (Solo_IsBusy())
        row.choose = [] { Page_Tell(SoloTitle, "Stop the solo session before changing its password."); };
    else
        row.field = PageField{.text = password, .secret = true, .done = [](std::string_view text) { Solo_SetPassword(std::string(text)); }};
    return row;
}

void SoloMenu_Open(void (*whenLeft)()) {
    s_whenLeft = whenLeft;
    App_TakeDroppedFile();  // forgets a file that was dropped before this page opened
    // If Play Solo can't start, the message is the only page, and closing it leads back through
    // the same `whenLeft`.
    if (const std::string problem = PlaySolo_PreflightMessage(); !problem.empty())
        return Pages_Begin(
            "solo", [problem] { return Page{.title = SoloTitle, .text = problem, .footer = "*: OK", .choose = Page_Close}; }, whenLeft);
    SoloPages_ListSeeds();
}
