/*
 * Shows the updater's state as a page and passes the player's choice back to the updater. Each
 * build of `update` takes one copy of the status, leaves if `hasSomethingToSay` finds nothing, and
 * otherwise lets `describe` choose texts and actions. `UpdateScreen_IsDue` uses the same test, so
 * opening and staying open follow one rule. `UpdateNotice_Text` is independent of this and
 * supplies a short message about the version that a seed was made with.
 */
#include "menu/pages/update_screen.h"

#include "core/dev_switches.h"
#include "core/log.h"
#include "core/settings.h"
#include "core/version.h"
#include "game/asks/seed_display.h"
#include "menu/asks.h"
#include "menu/page.h"
#include "menu/pages/program_restart.h"
#include "menu/screens/main_menu.h"
#include "updater/frame_hook.h"
#include "updater/updater.h"

#include <cstdio>

namespace {
bool s_isLater;      // true: the update is postponed until the next start
bool s_isInstalled;  // this run of the program has installed the update

// Downloads, verification and failures fall under `default` and are shown. An offer needs the
// player's setting and an installer that isn't blocked, and `Installed` counts only if this run
// did the installing.
bool hasSomethingToSay(UpdaterState state) {
    switch (state) {
    case UpdaterState::Offer: return g_settings.updateCheck && !Updater_InstallBlocked();
    case UpdaterState::Ready: return !s_isLater;
    case UpdaterState::Installed: return s_isInstalled;
    case UpdaterState::Idle:
    case UpdaterState::Checking:
    case UpdaterState::NoUpdate: return false;
    default: return true;
    }
}

void startDownload() {
    ApUpdate_Log("player confirmed the download");
    Updater_StartDownload();
}

// Stores the declined version in the settings file, so the choice outlasts this run; `s_isLater`,
// in contrast, ends with the program.
void decline() {
    std::snprintf(g_settings.updateDeclinedVersion, sizeof g_settings.updateDeclinedVersion, "%s", Updater_GetState().version.c_str());
    ConfigIni_Save();
    Updater_Dismiss();
    ApLog_WriteLine("[AP UPDATE] player declined this version\n");
}

void cancel() {
    Updater_CancelDownload();
    ApLog_WriteLine("[AP UPDATE] player cancelled the download\n");
}

// A negative result means that the installation has to wait, and zero also leaves everything as it
// is; only a positive one goes on to the restart.
void install() {
    const int result = Updater_Install();
    if (result < 0) ApLog_WriteLine("[AP UPDATE] install waits: Play Solo is running\n");
    if (result <= 0) return;
    ApUpdate_Log("installed");
    // Set before the restart is tried: if the program keeps running, this flag lets the page that
    // asks for a manual start appear.
    s_isInstalled = true;
    if (Dev_UpdateOverride() || Restart_IsThroughSteam()) return;
    Restart_Program(Updater_RestartNewBuild, "[AP UPDATE] started the new build\n");
    ApLog_WriteLine("[AP UPDATE] could not start the new build; asking for a manual start\n");
}

// Both buttons dismiss the failure, so the updater's state changes and the page can end.
Page failure(const char* title, const char* text = "Nothing was changed.") {
    return {.title = title, .text = text, .footer = "*: OK   ^: BACK", .choose = Updater_Dismiss, .left = Updater_Dismiss};
}

Page progress(const char* verb, const UpdaterStatus& now, const std::string& text) {
    constexpr int Full = 1000;
    // Turns thousandths into the bar's range of 0 to 255: 500 gives 127 and 1000 gives 255. A
    // negative progress means that it isn't known yet and stays -1.
    const i32 bar = now.progress < 0 ? -1 : now.progress * 255 / Full;
    return {.title = std::string(verb) + ' ' + now.version, .rows = {{.label = text, .bar = bar}}, .footer = "^: CANCEL", .left = cancel};
}

Page ready(const UpdaterStatus& now) {
    // Going back just sets the flag; `hasSomethingToSay` is then false for this state, and the
    // screen stays away for the rest of the run.
    Page page = {.title = "UPDATE " + now.version + " READY", .left = [] { s_isLater = true; }};
    const bool isBlocked = Updater_InstallBlocked();
    page.text = isBlocked ? "Play Solo is running. Stop it to install the update." : "Verified and ready. Restart to install it.";
    page.footer = isBlocked ? "^: LATER" : "*: RESTART   ^: LATER";
    // While Play Solo runs, the page has no confirm action. The test is repeated at each build, so
    // the action appears once Play Solo has stopped.
    if (!isBlocked) page.choose = install;
    return page;
}

Page describe(const UpdaterStatus& now) {
    switch (now.state) {
    case UpdaterState::Offer:
        return {.title = "UPDATE " + now.version + " AVAILABLE",
                .text = std::string("You have ") + Updater_RunningVersion() + ". Updates this game client. Hosts need the new apworld.",
                .footer = "*: DOWNLOAD   ^: SKIP VERSION",
                .choose = startDownload,
                .left = decline};
    // Progress comes in thousandths, so 437 reads "43 percent".
    case UpdaterState::Downloading: return progress("DOWNLOADING", now, now.progress < 0 ? "Connecting." : std::to_string(now.progress / 10) + " percent");
    case UpdaterState::Verifying: return progress("VERIFYING", now, "Checking the signature.");
    case UpdaterState::Ready: return ready(now);
    case UpdaterState::FailedVerification: return failure("update failed verification");
    case UpdaterState::DownloadFailed: return failure("UPDATE DOWNLOAD FAILED");
    case UpdaterState::InstallFailed: return failure("UPDATE NOT INSTALLED");
    case UpdaterState::RestoreFailed:
        return failure("UPDATE FAILED HALFWAY",
                       "Some files could not be put back. Copies of your old files end in .old. Next start tries again; see SETUP.md.");
    // In practice this is `Installed`, because `update` sorts out the silent states before it
    // calls this function.
    default:
        return {.title = "UPDATE INSTALLED",
                .text = Restart_IsThroughSteam() ? "Start the game again from Steam to use it." : "Start the game again to use it.",
                .footer = "*: QUIT",
                .choose = App_QuitNow,
                .canLeave = false};
    }
}

Page update() {
    // A copy, so that the test and the texts below work with the same state even if the updater
    // moves on.
    const UpdaterStatus now = Updater_GetState();
    if (!hasSomethingToSay(now.state)) return {.next = Pages_Leave};
    Page page = describe(now);
    // in tests of the updater nobody presses buttons, so the page's action begins by itself
    if (Dev_UpdateOverride() && page.choose && now.state != UpdaterState::Installed) page.next = page.choose;
    return page;
}
}  // namespace

// Waits for a resting menu, so the screen doesn't cut into another page.
bool UpdateScreen_IsDue() { return hasSomethingToSay(Updater_GetState().state) && MainMenu_IsResting(); }
void UpdateScreen_Open(void (*whenDone)()) { Pages_Begin("update", update, whenDone); }

// Announces each version during one run of the program. It may be called every frame: the settings
// are written just once, when the version is first met.
const char* UpdateNotice_Text() {
    static std::string newest;  // version whose message this run of the program shows
    const SeedVersionLines* const lines = ApVersion_CheckSeedPair();
    if (!lines) return nullptr;
    // Takes what follows the last "v", so "v1.2" gives "1.2". Without a "v", `rfind` returns
    // `npos`, adding 1 wraps to 0, and the whole text is used.
    const std::string version = lines->seed.substr(lines->seed.rfind('v') + 1);
    // A version noted by an earlier run stays silent. One noted by this run equals `newest` and so
    // goes on being shown, although it is already in the settings.
    if (version != newest && version == g_settings.updateLastSeen) return nullptr;
    if (version != newest) {
        newest = version;
        std::snprintf(g_settings.updateLastSeen, sizeof g_settings.updateLastSeen, "%s", version.c_str());
        ConfigIni_Save();
    }
    return "A new version is available!";
}
