/*
 * Advances a level by one frame, either as running game or as pause. The running game measures the
 * time since the last frame first and stores it in GameState::frameTicks, from which the clocks
 * are then moved. Threads, laps and music follow. Afterwards both paths remove dead threads, run
 * the menus and look for the end of the race or a change of the pause.
 */
#include "game/world/race/logic_frame.h"

#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/pad.h"
#include "core/ids/sound.h"
#include "core/settings.h"
#include "game/asks/menus.h"
#include "game/asks/recording.h"
#include "game/asks/records.h"
#include "game/engine/controller.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/particle.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/voice_request.h"
#include "game/engine/view/frame_pace.h"
#include "game/engine/view/view_distortion.h"
#include "game/engine/whole_frame.h"
#include "game/world/camera/camera_intro.h"
#include "game/world/hazards/level_ambience.h"
#include "game/world/hazards/level_effects.h"
#include "game/world/kart/driver_step.h"
#include "game/world/race/race_end.h"
#include "game/world/race/race_laps.h"
#include "game/world/race/race_music.h"
#include "game/world/robot/ai_weapons.h"
#include "game/world/robot/robot.h"
#include "game/world/weapons/burst_views.h"
#include "game/world/weapons/weapon_targets.h"

#include <algorithm>
#include <iterator>

using namespace ids;

namespace {
constexpr i32 UsualTicks = 32, MostTicks = 64;

// Each call starts a new measurement, since it stores the time it has read.
i32 elapsedTicks(GameGlobals& g) {
    constexpr u32 LinesPerUnit = 5246;
    constexpr i32 Wrap = 0xFFFFFFFFu / LinesPerUnit;  // at this value `now` starts again from 0, since the 32-bit product overflows
    const i32 now = i32((u32(FramePace_Lines()) + u32(g.timerAdjustment)) * 1000u / LinesPerUnit);
    i32 passed = now - g.lastFrameTime;
    if (passed < 0) passed += Wrap;
    g.lastFrameTime = now;
    // 100 units passed give 3200 hundredths, thus 32 ticks. From 204 units on the result stays at
    // 64, so a long delay can't make karts leap. A clock that still went back by more than 3 units
    // counts as a usual frame, and smaller steps back give 0.
    const i32 hundredths = passed * 32;
    return hundredths < -127 ? UsualTicks : hundredths < 6497 ? hundredths / 100 : MostTicks;
}

void countFrame(GameGlobals& g, GameState& game) {
    ++game.frameCount;
    ++game.levelFrameCount;
    ++game.frameClock;
    game.frameTicks = elapsedTicks(g);
    Replay_FrameTime(game.frameTicks);
    game.levelTicks += game.frameTicks;
}

// Beeps on each beat while time is frozen, with two sounds in turn. The frame that brings the
// timer to 0 stays silent.
void runFrozenClock(GameState& game) {
    game.race.frozenTicks = std::max(game.race.frozenTicks - game.frameTicks, 0);
    const i32 beat = frames(6);
    if (game.race.frozenTicks && game.frameCount % beat == 0)
        Sound_PlayEffect(Sound::TimeLimit, SoundPlain, Sound_Word(0x8C, game.frameCount % (2 * beat) ? 0x88 : 0x90));
}

// The order is a priority. The countdown holds the race clock at 0, a freeze stops both clocks,
// and frozen ticks are used up before the race clock goes on.
void runClocks(GameState& game) {
    if (game.startCountdown > 0)
        game.raceClock = 0;
    else if (game.gameMode & GameMode::Freeze)
        return;
    else if (game.race.frozenTicks)
        runFrozenClock(game);
    else if (!(game.gameMode & GameMode::RaceOver))
        game.raceClock += game.frameTicks;
}

// Effect of the clock weapon on a player's view, as `View_SetDistortion` takes it. 0: none.
i32 clockEffect(Driver& driver) {
    // Returns the value from before the decrement, negated: a flash of 3 gives -3, -2 and -1 in
    // three frames, then the other effects get their turn.
    if (driver.clockFlash) return -driver.clockFlash--;
    if (driver.clockTicks) {
        // A player who has finished loses the effect at once.
        if (driver.kartFlags & KartFlag::Finished) driver.clockTicks = 0;
        return driver.clockTicks;
    }
    return driver.clockUseFrames;
}

void showClocks(GameState& game) {
    Kart_ForEachPlayer(game, [&](Thread*, Driver* driver) {
        if (driver->driverId >= game.playerCount || driver->driverId >= std::size(game.viewRecords)) return;
        if (driver->clockUseFrames) --driver->clockUseFrames;
        if (const i32 effect = clockEffect(*driver)) View_SetDistortion(game.viewRecords[driver->driverId], effect);
    });
}

// Notes for each player the largest number of hits by which another one was ever ahead. A player
// compared with himself gives 0, which changes nothing.
void noteHitLead(GameState& game) {
    Kart_ForEachPlayer(game, [&](Thread*, Driver* behind) {
        Kart_ForEachPlayer(game, [&](Thread*, const Driver* ahead) {
            const i32 lead = ahead->hitsLanded - behind->hitsLanded;
            if (lead > behind->hitLeadMax) behind->hitLeadMax = u8(lead);
        });
    });
}

void runThreads(GameState& game) {
    Kart_RunSteps(game);
    // During a freeze only buckets with their option set go on.
    for (const ThreadBucket& bucket : game.threadBuckets)
        if (!(game.gameMode & GameMode::Freeze) || bucket.bucketOption) Thread_RunTree(bucket.first);
    Robot_UpdateListeners();
    Burst_UpdateViews();
    Level_EmitDrips();
    VoiceLine_Tick();
    if (!(game.gameMode & GameMode::Freeze)) Particle_UpdateAll();
}

void stepIntro(GameState& game) {
    constexpr i32 CardFrames = 90;
    if (!(game.gameMode & GameMode::StartIntro)) return;
    // Both must be over: the time of the title card and the camera's flight.
    if (++game.race.titleCardFrames < frames(CardFrames) || CameraIntro_IsRunning(game.cameras[0])) return;
    game.gameMode &= ~GameMode::StartIntro;
}

// Number of frames for which a change of the pause is ignored after the last one.
u8 pauseGuard() { return frames(5); }

bool mayPause(const GameGlobals& g, const GameState& game) {
    return !(game.gameMode & GameMode::NoPauseMask) && !g.activeMenu && !(game.renderFlags & RenderFlag::Transition) && game.overlayIndex != Overlay::None;
}

void watchStartButton(GameGlobals& g, GameState& game, const ControllerBlock& controllers) {
    if (game.resumeCountdown) {
        --game.resumeCountdown;
        return;
    }
    if (!mayPause(g, game)) return;
    const auto presses = [](const ControllerRecord& pad) { return bool(pad.pressed & PadBit::Start); };
    const i32 pads = game.playerCount == 1 ? 4 : game.playerCount;  // a single player may press Start on any controller
    // The menu is opened only after a press. If that fails, the game runs on.
    if (std::none_of(controllers.pads, controllers.pads + pads, presses) || !PauseMenu_Open()) return;
    game.gameMode |= GameMode::Paused;
    game.pauseCountdown = pauseGuard();
}

void watchPausedGame(GameGlobals& g, GameState& game) {
    if (game.pauseCountdown) {
        --game.pauseCountdown;
        return;
    }
    if (Menu_IsOpen()) return;
    // A menu chosen during the pause becomes active only now that the pause menu has closed.
    g.activeMenu = g.pendingMenu;
    g.pendingMenu = nullptr;
    game.gameMode &= ~GameMode::Paused;
    Sound_SetPaused(false);
    Sound_PlayEffectDefault(Sound::MenuChoose, SoundPlain);
    game.resumeCountdown = pauseGuard();
}

void chooseGauge(const GameState& game, const ControllerBlock& controllers) {
    if (!Race_IsRunning(game) || (game.gameMode & GameMode::Crystal) || !Recording_LeavesPads()) return;
    if (controllers.pads[0].pressed & PadBit::Triangle) g_settings.hudSpeedometer = !g_settings.hudSpeedometer;
}

void runRunningGame(GameGlobals& g, GameState& game) {
    showClocks(game);
    // Must come before the steps below, which use the new frameTicks.
    countFrame(g, game);
    stepIntro(game);
    runClocks(game);
    noteHitLead(game);
    runThreads(game);
    if (game.overlayIndex == Overlay::Race) AiWeapons_Tick();
    Ghost_Tick(false);
    if (game.overlayIndex == Overlay::Race) {
        // Runs after the threads, so that laps and places follow from where the karts are now.
        Race_UpdateLapsAndPlaces(game);
        Level_UpdateAmbience(game);
    }
    RaceMusic_Update(game);
}

// Reads the clock, so that the pause doesn't count as part of the next frame.
void runPause(GameGlobals& g, GameState& game) {
    elapsedTicks(g);
    // The pause's own thread gets a fixed step, whatever time has really passed.
    game.frameTicks = perFrame(UsualTicks);
    if (game.race.pauseThread) Thread_RunTree(game.race.pauseThread);
}
}  // namespace

void Game_LogicFrame(GameState& game, ControllerBlock& controllers) {
    GameGlobals& g = Globals();
    // Read once at the start: a pause opened further down takes effect in the next frame, and this
    // frame still ends as a running one.
    const bool paused = game.gameMode & GameMode::AnyPause;
    if (!paused)
        runRunningGame(g, game);
    else
        runPause(g, game);
    Thread_DestroyDeadInBuckets();
    Menus_RunLevel(game);

    // Once the race is over, the results take the place of both pause checks.
    if (game.gameMode & GameMode::RaceOver)
        Race_StepResults(game);
    else if (paused)
        watchPausedGame(g, game);
    else
        watchStartButton(g, game, controllers);
    chooseGauge(game, controllers);
    Weapon_WatchChasers(game);
    Race_EndWithClock(game);
}
