// Logs what a support report needs from a run.
#include "ap/contract/plan_pad.h"
#include "ap/runtime/features.h"
#include "ap/runtime/frame_watchdog.h"
#include "ap/runtime/race_entry.h"
#include "ap/session/ws_libraries.h"
#include "core/log.h"
#include "core/version.h"
#include "game/engine/game_globals.h"
#include "game/engine/pool.h"
#include "tracks/runtime/active_track.h"

#include <utility>

// The level of the last log line. It starts at -1, so the first real level is logged as a change
// too.
static i32 s_level = -1;

static void tellStart() {
    ApLog_Print("[AP BOOT] ===== client run start ===== (%s)\n", ReleaseVersion);
    ApLog_Print("[AP BOOT] build: %s\n", Build_Mark().c_str());
    ApLog_Print("[AP BOOT] vendor: %s\n", Libraries_Versions().c_str());
    ApLog_WriteLine("[AP BOOT] problems? run support-bundle (.bat on Windows, .sh on Linux/Deck) next to the game and share the archive\n");
    FrameWatchdog_Announce();
}

static void watch(GameState& game) {
    static bool s_isTold;
    // `exchange` sets the flag while reading it, so the start block is written once per run, ahead
    // of the first level line.
    if (!std::exchange(s_isTold, true)) tellStart();
    if (game.levelId == s_level) return;
    // Must come before `s_level` is updated, since it prints both the old and the new level.
    ApLog_Print("[AP HUB] levelID %d -> %d (t=%u load=%d free=%d)\n", s_level, game.levelId, u32(game.frameCount), Globals().loadStep,
                game.pools[int(PoolId::Instance)].freeList.count);
    s_level = game.levelId;
    const VerifiedPackage* const track = ActiveTrack_Package();
    // The pad can be null even on a custom track; the line below then prints 0 as its number.
    const PlanPad* const pad = RaceEntry_Pad();
    if (track)
        ApLog_Print("[AP HUB] level %d is custom track %d \"%.32s\" (slot %d loads its files only)\n", s_level, pad ? pad->customSlot : 0,
                    track->manifest.title.c_str(), s_level);
}

extern const ApFeature ApRunLog{.frame = watch};
