/*
 * Shuts the parts of the program down in a fixed order and ends the process. The ways out shown
 * here meet in `App_End`, which shuts down only what was started and then exits.
 * `g_renderer.initialised` is the shared sign that there is something to shut down.
 */
#include "app/shutdown.h"

#include "ap/session/ap_session.h"
#include "core/fatal.h"
#include "core/file_writer.h"
#include "core/job.h"
#include "core/log.h"
#include "core/perf.h"
#include "core/settings.h"
#include "game/engine/cards/card_driver.h"
#include "game/world/dev/random_player.h"
#include "presence/rich_presence.h"
#include "psx/pad/input_devices.h"
#include "psx/spu/audio.h"
#include "renderer/gpu_timer.h"
#include "renderer/renderer.h"
#include "renderer/window.h"
#include "renderer/window_services.h"
#include "solo/solo.h"
#include "states/quick_save.h"
#include "states/replay.h"
#include "states/replay_cards.h"
#include "tracks/store/custom_package.h"

#include <SDL3/SDL_init.h>
#include <cstdlib>

static constexpr int WriterTimeoutMs = 2000, PresenceTimeoutMs = 500;

// Parts that save files in the background end before `BackgroundWriter_WaitIdle`, so that their last files are written.
void App_Shutdown() {
    // Cleared first, so that a second call through `App_ShutdownIfStarted`, such as the one at
    // std::exit, does nothing.
    g_renderer.initialised = false;
    RichPresence_Stop(PresenceTimeoutMs);
    QuickState_Finish();
    MemCard_FinishAll();
    Jobs_StopAll();
    CustomPackage_StopJobs();
    Solo_ShutdownAll();
    ApSession_Teardown();
    if (!BackgroundWriter_WaitIdle(WriterTimeoutMs)) NativeLog_PrintError("[VEK Native] some files were still being written at the end\n");
    ApLog_Close();
    GpuTimer_Release();
    Perf_FinishIfRecording();
    Replay_Close();
    Replay_ReleaseMemcardSandbox();
    Input_Shutdown();
    const bool soundEnded = Audio_Shutdown();
    Window_Close();
    if (soundEnded) SDL_Quit();
    RandomPlayer_Report();
    NativeLog_PrintInput("---- LOG CLOSED ----\n");
    // The log closes last, so that messages of the steps above still reach it.
    NativeLog_Close();
}

void App_ShutdownIfStarted() {
    if (g_renderer.initialised) App_Shutdown();
}

void App_End(int status) {
    App_ShutdownIfStarted();
    if (!ApSession_End()) std::_Exit(status);  // std::exit would destroy objects that the connection's thread still uses
    std::exit(status);
}

void App_QuitFromMenu() { App_End(0); }

void App_QuitNow() {
    // Placement and settings are saved first, because `App_QuitFromMenu` closes the window and
    // doesn't return.
    Window_SavePlacement();
    ConfigIni_Save();
    App_QuitFromMenu();
}
