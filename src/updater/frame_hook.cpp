/*
 * Does the updater's share of each frame. The first frame sets the folders, recovers from an
 * interrupted install and, if the settings allow it, starts the check for a new version. Every
 * frame then logs a change of the updater's state and looks out for the main menu, where the
 * rollback copy is removed. `s_keepsRollback` links the two parts: startup sets it, and reaching
 * the menu clears it.
 */
#include "updater/frame_hook.h"

#include "core/dev_switches.h"
#include "core/ids/level.h"
#include "core/log.h"
#include "core/settings.h"
#include "core/version.h"
#include "game/engine/game_globals.h"
#include "psx/disc/assets.h"
#include "updater/updater.h"

#include <utility>

namespace {
bool s_keepsRollback;  // true: the old build's files are kept until this build has shown its main menu

void tellRecovery(UpdateRecovery recovery) {
    // Indexed by the value of `UpdateRecovery`, so the order must match that enum; the null entry
    // logs nothing.
    static constexpr const char* Lines[] = {
        nullptr,
        "[AP UPDATE] first start after an update; rollback copy kept until the main menu\n",
        "[AP UPDATE] an earlier build was restored by hand\n",
        "[AP UPDATE] an interrupted install was found; the previous files were restored\n",
        "[AP UPDATE] an interrupted install was found and some files could not be restored; see SETUP.md (files ending in .old)\n",
    };
    if (const char* const line = Lines[std::size_t(recovery)]) ApLog_WriteLine(line);
}

bool begin() {
    Updater_SetAssetsDir(Assets_GetDir());
    Updater_SetRuntimeDir(Assets_GetGameDir());
    const UpdateRecovery recovery = Updater_RecoverAtStartup(Updater_RunningVersion());
    tellRecovery(recovery);
    s_keepsRollback = recovery == UpdateRecovery::FirstStart;
    if (g_settings.updateCheck) Updater_StartCheck(Updater_RunningVersion(), g_settings.updateDeclinedVersion);
    return true;
}

void tellState() {
    static UpdaterState told = UpdaterState::Idle;
    const UpdaterState state = Updater_GetState().state;
    // `told` takes over the new state even for a download, which isn't logged, so the state after
    // it still counts as a change.
    if (state != std::exchange(told, state) && state != UpdaterState::Downloading) ApUpdate_Log(Updater_StateName(state));
}

void forgetOldBuild(const GameState& game) {
    // The level alone isn't enough: a menu must also be active before the old files are given up.
    if (!s_keepsRollback || game.levelId != ids::Level::MainMenu || !Globals().activeMenu) return;
    s_keepsRollback = false;
    Updater_RemoveRollbackCopy();
    ApLog_WriteLine("[AP UPDATE] new build reached the main menu; rollback copy removed\n");
}
}  // namespace

const char* Updater_RunningVersion() { return Dev_UpdateOverride() ? Dev_UpdateOverride() : ReleaseVersion; }

void ApUpdate_Log(const char* whatHappened) {
    const std::string message = Updater_GetMessage();
    ApLog_Print("[AP UPDATE] %s%s%s\n", whatHappened, message.empty() ? "" : ": ", message.c_str());
}

void Updater_FrameHook(GameState& game) {
    static const bool hasBegun = begin();
    if (!hasBegun) return;
    tellState();
    forgetOldBuild(game);
}
