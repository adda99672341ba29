/*
 * Drives the whole program in passes, until one of the replay calls in `runFrame` asks for the
 * end. A pass advances file loading and streamed sound, then `runStage` boots, starts a level,
 * restarts it or runs a frame. Two values in `GameGlobals` carry control from one pass to the
 * next: `loadingStage` says which of these comes next, and `loadStep` says how far a requested
 * load or restart has got. A finished load leads to `startLevel`, and a restart goes through
 * `restartLevel` to the same place. `Game_Start` must run before the first pass.
 */
#include "game/main_loop.h"

#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/level.h"
#include "core/ids/text.h"
#include "core/log.h"
#include "core/perf.h"
#include "core/settings.h"
#include "game/asks/custom_tracks.h"
#include "game/asks/every_frame.h"
#include "game/asks/menus.h"
#include "game/asks/multiworld.h"
#include "game/asks/race_clock.h"
#include "game/asks/recording.h"
#include "game/asks/records.h"
#include "game/boot.h"
#include "game/dev_boot.h"
#include "game/draw/frame_passes.h"
#include "game/draw/level_stats.h"
#include "game/draw/pause_backdrop.h"
#include "game/engine/cards/card_driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_request.h"
#include "game/engine/loading/load_queue.h"
#include "game/engine/pad.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/wrapped_text.h"
#include "game/engine/race_time.h"
#include "game/engine/sound/level_sound.h"
#include "game/engine/transition.h"
#include "game/engine/view/frame_pace.h"
#include "game/engine/view/swapchain.h"
#include "game/hub_packs.h"
#include "game/level_loader.h"
#include "game/level_start.h"
#include "game/world/camera/camera_intro.h"
#include "game/world/race/logic_frame.h"
#include "game/world/race/start_countdown.h"
#include "game/world/scene/mask_hint.h"
#include "psx/gpu/frame_end.h"
#include "psx/pad/pad_frame.h"
#include "psx/vblank.h"

#include <cstring>

using namespace ids;

namespace {

// `DrawFrame` is how a load step tells `runStage` that a frame should still run in this pass; it
// never leaves `runStage`.
enum class Pass { Done, DrawFrame, EndProgram };

// A replay's frame rate comes before a recording's, and both before the setting. A negative value
// means that there is none: a replay with 0 turns 60 fps off even if the setting is on, while -1
// from both leaves it to the setting.
bool resolveFps60() {
    const i32 recorded = Replay_IsFps60() >= 0 ? Replay_IsFps60() : Recording_IsFps60();
    return recorded >= 0 ? recorded != 0 : g_settings.fps60;
}

// Serves fresh loads and restarts alike; `levelFreshlyLoaded` tells them apart. The stage becomes
// `Running` only after everything is set up, so the first frame comes in the next pass.
void startLevel(GameGlobals& g, GameState& game) {
    PauseBackdrop_RestoreState(game);
    std::memset(g.voiceLineQueuedKinds, 0, sizeof g.voiceLineQueuedKinds);
    std::memset(g.voiceLineLastFrame, 0, sizeof g.voiceLineLastFrame);
    game.gameMode &= ~GameMode::RaceOver;
    if (game.levelId == Level::MainMenu) {
        if (Transition_IsCovering()) Transition_Reset();
    } else if (Transition_IsIdle()) {
        Transition_Start(2);
    }
    Records_SelectCurrentTable();
    if (game.levelFreshlyLoaded == LevelStart::First) Multiworld_OnLevelLoaded(game);
    Race_OnStart(game);
    Multiworld_OnRaceStart(game);
    Pad_AssignPorts(*g.controllers);
    LevelSound_OnStart();
    g.loadingStage = LoadingStage::Running;
    game.loadFlags &= u16(~LoadFlag::Starting);
}

// Only takes the race down. The next pass finds `LevelStart` and builds it again through
// `startLevel`.
void restartLevel(GameGlobals& g, GameState& game) {
    LevelSound_OnRestart();
    RaceClock_OnRestart();
    Race_Restart(game);
    g.loadingStage = LoadingStage::LevelStart;
    game.levelFreshlyLoaded = LevelStart::Again;
    game.levelFrameCount = game.levelTicks = 0;
}

// The frame rate is chosen here, between two levels, where no race is under way whose durations
// are already counted in frames.
Pass finishLoad(GameGlobals& g, GameState& game) {
    g.loadStep = LoadStep::None;
    fps60Mode = resolveFps60();
    g.loadingStage = LoadingStage::LevelStart;
    game.gameMode &= ~GameMode::LoadPending;
    CustomLoad_Finish();
    return Pass::Done;
}

// Repeated in each pass until the file is there; `LoadQueue_Advance` in `Game_RunPass` keeps the
// queue moving meanwhile.
Pass awaitMenuFile(GameGlobals& g, GameState& game) {
    if (g.extraFileReady == 1) return finishLoad(g, game);
    VSync_Wait(0);  // nothing is drawn, but the window still reacts
    return Pass::Done;
}

// Frames must go on while the transition runs, because `drawFrame` is what steps it. Returning
// `Done` here instead would leave it waiting forever.
Pass awaitRestart(GameGlobals& g, GameState& game) {
    if (!Transition_IsIdle()) return Pass::DrawFrame;
    g.loadingStage = LoadingStage::Restart;
    g.loadStep = LoadStep::None;
    game.gameMode &= ~GameMode::LoadPending;
    return Pass::Done;
}

// The new modes wait until the transition is idle, so the old level is drawn with its own modes up
// to then.
Pass awaitChange(GameGlobals& g, GameState& game) {
    if (Transition_IsIdle()) {
        Game_ApplyPendingModes();
        game.stateFlags &= u8(~StateFlag::TitleCard);
        ApLevel_ApplyModeChange(g.pendingModeArg);
    } else {
        Transition_CoverIfOpen();
    }
    return Pass::DrawFrame;
}

Pass load(GameGlobals& g, GameState& game) {
    g.loadStep = Level_LoadStep(game, g.loadStep);
    if (g.loadStep != LoadStep::Finished) return Pass::DrawFrame;
    // The main menu and the scrapbook need one more file, so they wait in `WaitExtraMenuFile`
    // before they finish.
    if (game.levelId != Level::MainMenu && game.levelId != Level::Scrapbook) return finishLoad(g, game);
    LoadQueue_AddLevelData();
    g.loadStep = LoadStep::WaitExtraMenuFile;
    return Pass::Done;
}

Pass serveRequest(GameGlobals& g, GameState& game) {
    // `LoadPending` stops the game logic in `updateGame`. Normally the game keeps moving until the
    // transition is over; the logo and a pause backdrop don't wait for that.
    if (Transition_IsIdle() || game.levelId == Level::Logo || g.pauseBackdrop) game.gameMode |= GameMode::LoadPending;
    // A load step can make a pass long, so the time step is a fixed one here.
    game.frameTicks = perFrame(32);
    switch (g.loadStep) {
    case LoadStep::WaitExtraMenuFile: return awaitMenuFile(g, game);
    case LoadStep::RestartRequested: return awaitRestart(g, game);
    case LoadStep::ChangeRequested: return awaitChange(g, game);
    default: return load(g, game);
    }
}

// `runFrame` takes one snapshot before the frame's logic and one after drawing. Values are matched
// to the struct's fields by position, so the order here must follow its declaration.
FrameSnapshot snapshot(const GameGlobals& g, const GameState& game) {
    return {game.vsyncCount,
            g.frameCounter,
            game.frameCount,
            game.levelFrameCount,
            game.frameTicks,
            game.levelTicks,
            game.raceClock,
            g.loadingStage,
            g.loadStep,
            game.levelId,
            g.menuRngValue,
            g.soundRandom,
            {game.rngState[0], game.rngState[1]},
            {g.menuRngState[0], g.menuRngState[1]}};
}

PerfFrameState perfState(const GameGlobals& g, const GameState& game) {
    return {g.frameCounter,   game.frameCount, game.levelId,     i32(game.gameMode),   g.loadStep,     game.demoMode,
            game.playerCount, game.frameTicks, g.vsyncCountdown, game.vsyncsThisFrame, game.vsyncCount};
}

// Skips just the logic while a load is pending; menus, transition and drawing go on in
// `drawFrame`.
void updateGame(GameState& game, ControllerBlock& controllers) {
    if (game.gameMode & GameMode::LoadPending) return;
    const PerfSection section(PerfSlot::GameLogic);
    Game_LogicFrame(game, controllers);
    Viewer_AfterFrame();
}

void endDemo(GameState& game) {
    game.demoMode = 0;
    ApLevel_RequestLoad(Level::MainMenu);
}

void drawDemoCaption(const GameGlobals& g, const GameState& game) {
    constexpr i32 Middle = 256, Top = 35, TopOfSplitScreen = 100, Width = 512;
    const char* const caption = g.strings ? g.strings[Text::DemoCaption].get() : nullptr;
    if (caption) Font_DrawWrapped(caption, Middle, game.playerCount == 1 ? Top : TopOfSplitScreen, Width, Font::Small, TextColour::AlignCentre);
}

void stepDemo(GameGlobals& g, GameState& game) {
    game.stateFlags &= u8(~StateFlag::HudShown);
    // Once a load is under way the demo is over: no caption, no countdown and no second request.
    if (g.loadStep != LoadStep::None) return;
    drawDemoCaption(g, game);
    if (game.startCountdown <= 0 && game.drivers[0]) Camera_LeaveKartsBack(game.cameras[0], *game.drivers[0]);
    // The count is lowered before the test, so a demo with 1 frame left ends in this frame.
    // Running out also resets the player count and the menu screen; a held button only asks for
    // the main menu.
    if (--game.demoFramesLeft <= 0) {
        game.playerCount2 = 1;
        g.mainMenuScreen = 0;
        endDemo(game);
    } else if (g.controllers->all.held) {
        endDemo(game);
    }
}

void runGame(GameGlobals& g, GameState& game) {
    ControllerBlock& controllers = *g.controllers;
    const bool held = Viewer_HoldsFrame();
    // `runFrame` has already raised the counter, so a held frame takes that back: 100 becomes 101,
    // then 100 again. The start countdown stands still as well.
    if (held)
        --g.frameCounter;
    else
        Race_CountDown(game);
    ApInput_FrameHook(controllers);
    Hub_StepCrossing();
    if (game.drawBuffer) ArenaPeaks_Note(game);
    {
        const PerfSection section(PerfSlot::MainframeClearScreen);
        // Comes before `stepDemo`, whose caption belongs in the buffer of the new frame.
        Ot_SwapBuffers(game);
    }
    if (game.demoMode) stepDemo(g, game);
    if (!held) updateGame(game, controllers);
    // Cleared a second time, since the logic frame has run after `stepDemo` and may have set the
    // flag.
    if (game.demoMode) game.stateFlags &= u8(~StateFlag::HudShown);
}

// Menus react to buttons and draw in one step, so they run between `Game_BeginPicture` and `Game_RenderFrame`.
void drawFrame(GameState& game) {
    const PerfSection section(PerfSlot::RenderFrame);
    Game_BeginPicture(game);
    QuickState_DrawNotice(TextColour::White);  // before the menus, so that the notice is drawn in front of them
    {
        const PerfSection ui(PerfSlot::MainframeUi);
        Menus_RunFrame(game);
    }
    // Stepped once in each drawn frame, also during a load; `awaitRestart` and `awaitChange` rely
    // on this to see it become idle.
    Transition_Step();
    Game_RenderFrame(game);
}

Pass runFrame(GameGlobals& g, GameState& game) {
    ++g.frameCounter;
    EveryFrame_Begin(game);
    FramePace_Begin();
    Pad_ReplayOrAssemble();  // before `Replay_BeginFrame`, which records the pads' state
    if (Replay_BeginFrame(snapshot(g, game))) return Pass::EndProgram;
    QuickState_RunRequests();
    if (Perf_IsRecording()) Perf_BeginFrame(perfState(g, game));
    Pad_ProcessFrame(*g.controllers);
    {
        const PerfSection section(PerfSlot::MainframeRefreshCard);
        MemCard_Update();
    }
    runGame(g, game);

    // Counting starts again between logic and drawing, so `perfState` reads the count since this
    // point when the next frame begins.
    game.vsyncsThisFrame = 0;
    drawFrame(game);
    Fps_Tick();
    HintSequence_Step();
    if (Replay_StepFrame(snapshot(g, game))) return Pass::EndProgram;
    if (Perf_IsRecording()) Perf_WriteFrameRow();
    return Pass::Done;
}

// Boot, start and restart each take a pass of their own without a frame. In the running stage a
// frame follows directly if no load step is set; otherwise `serveRequest` decides.
Pass runStage(GameGlobals& g, GameState& game) {
    switch (g.loadingStage) {
    case LoadingStage::Boot: Game_Boot(); return Pass::Done;
    case LoadingStage::LevelStart: startLevel(g, game); return Pass::Done;
    case LoadingStage::Restart: restartLevel(g, game); return Pass::Done;
    default: break;
    }
    const Pass pass = g.loadStep == LoadStep::None ? Pass::DrawFrame : serveRequest(g, game);
    return pass == Pass::DrawFrame ? runFrame(g, game) : pass;
}
}  // namespace

void Game_Start() {
    GameGlobals_Init(0);
    Globals().loadingStage = LoadingStage::Boot;
    fps60Mode = resolveFps60();
}

bool Game_RunPass() {
    Dev_PoisonStack();
    GameGlobals& g = Globals();
    EveryPass_Begin();
    // Not before `Game_Boot` has run, which happens in the first pass.
    if (g.loadingStage != LoadingStage::Boot) LoadQueue_Advance();
    LevelSound_UpdateStream();
    // The result is kept until after `EveryPass_End`, so the last pass is closed like the others.
    const Pass pass = runStage(g, Game());
    EveryPass_End();
    return pass != Pass::EndProgram;
}

int Game_MainLoop() {
    Game_Start();
    while (Game_RunPass()) {}
    return 0;
}
