/*
 * Brings the program from empty memory to the point where the first level waits to be loaded, and
 * does the work of each vertical blank. Game_Boot clears the game state, takes memory, fills in
 * defaults and opens the archive before it loads texts and pictures; it ends by setting the load
 * step and flags that ask for the first level. GameGlobals_Init has to run earlier, because it
 * sets the controllers pointer that Game_Boot follows.
 */
#include "game/boot.h"

#include "core/dev_switches.h"
#include "core/fatal.h"
#include "core/ids/archive.h"
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/log.h"
#include "core/settings.h"
#include "game/asks/every_frame.h"
#include "game/dev_boot.h"
#include "game/draw/view_visibility.h"
#include "game/engine/cards/card_driver.h"
#include "game/engine/cards/progress.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/cd.h"
#include "game/engine/loading/disc_survey.h"
#include "game/engine/loading/game_cd.h"
#include "game/engine/mempack.h"
#include "game/engine/ordering_buffers.h"
#include "game/engine/pad.h"
#include "game/engine/race_time.h"
#include "game/engine/sound/level_sound.h"
#include "game/engine/transition.h"
#include "psx/disc/read_ahead.h"
#include "psx/gpu/draw_library.h"
#include "psx/gpu/frame_end.h"
#include "psx/gpu/gpu_state.h"
#include "psx/vblank.h"
#include "renderer/vram.h"

#include <SDL3/SDL_timer.h>
#include <algorithm>
#include <cstring>

using namespace ids;

namespace {
constexpr i16 PictureWidth = 512, PictureHeight = 216, BufferTops[2] = {0, 296};
constexpr u16 FirstTexturePage = 10;

// While the game draws into one buffer, the console shows the other buffer.
void setDisplayBuffer(GameState& game, int index) {
    // Index 1 draws to the rows from 296 to 511, and the display of buffer 0 gets the same rows,
    // so a picture drawn with one buffer is shown while the other is in use.
    const i16 top = BufferTops[index], area[4] = {0, top, PictureWidth, PictureHeight};
    DisplayBuffer& buffer = game.displayBuffers[index];
    std::copy(area, area + 4, buffer.draw.clip);
    std::copy(area, area + 4, game.displayBuffers[!index].display.display);
    buffer.draw.offset[1] = top;
    buffer.draw.texturePage = FirstTexturePage;
    buffer.draw.dither = buffer.draw.drawToDisplay = buffer.draw.clearBackground = 1;
}

// Relies on the zeroed state for the fields it leaves out, such as the horizontal drawing offset.
// Levels start at -1, because 0 would count as a level.
void setDefaults(GameState& game) {
    for (int i = 0; i < 2; ++i) setDisplayBuffer(game, i);
    game.drawBuffer = &game.displayBuffers[0];
    game.playerCount = game.playerCount2 = 1;
    game.startCountdown = CountdownOver;
    game.lapCount = 3;
    game.chosenLevel = -1;
    game.overlayPlayers = game.overlayIndex = Overlay::None;
    game.modelSetKind = 255;
    game.frameTicks = 32;
    std::fill(std::begin(game.levelMemoryLevels), std::end(game.levelMemoryLevels), -1);
}

void resetProgress() {
    Progress_Records() = {};
    Progress_Adventure() = {};
    Progress_Adventure().character = -1;
    Progress_Adventure().hubLevel = Level::DriftwoodShore;
    MemCard_Start();
}

void chooseFirstLevel(GameState& game) {
    game.levelId = g_settings.skipIntro ? Level::MainMenu : Level::Logo;
    // The developer's switch wins over skipIntro. Asking it may also write progress and the menu
    // page, so this has to come after resetProgress, which would wipe them.
    if (const i32 level = Dev_BootLevelOverride(); level >= 0) game.levelId = level;
}

// Save states contain pointers into this memory, so its address must be the same in every run of the program.
void takeSavedMemory() {
    OrderingBuffers_Get(0);
    OrderingBuffers_Get(1);
    Vis_TakeMemory();
}

void showPicture(i32 archiveEntry) {
    LoadQueue_LoadVramFile(nullptr, archiveEntry);
    Gpu_EndFrame();
}

void openArchive() {
    if (!GameCd_LoadBigfileDirectory("\\BIGFILE.BIG;1"))
        Native_Fatal("VEK Native - Disc", "The game archive BIGFILE.BIG is missing. Please choose a disc image of the game.");
}
}  // namespace

void GameGlobals_Init(i32 playerIndex) {
    GameGlobals& g = Globals();
    g.gameState = &Game();
    g.controllers = &Pad_Controllers();
    std::fill(std::begin(g.racerPicks), std::end(g.racerPicks), -1);
    // An index outside of 0 to 3 falls back to pack 0.
    MemPack_Select(playerIndex >= 0 && playerIndex <= 3 ? playerIndex : 0);
}

void Game_Boot() {
    GameGlobals& g = Globals();
    GameState& game = Game();
    std::memset(static_cast<void*>(&game), 0, sizeof game);
    // Keeps Game_OnVerticalBlank from counting and polling while the state is rebuilt. It is set
    // again after LevelSound_StartUp, because it calls the sound code at each blank.
    VBlank_SetCallback(nullptr);
    MemPack_InitNative();
    takeSavedMemory();
    Cd_Init();
    g.xaDiscMode = 0;
    g.levelBookmark = -1;
    g.loadStep = LoadStep::None;
    Transition_Cover();
    setDefaults(game);
    // Dev_BootSeed is called once here, so all words of the state start with the same number.
    std::fill(std::begin(g.menuRngState), std::end(g.menuRngState), Dev_BootSeed());
    Gpu_ResetVram();
    // setDisplayBuffer stored the top of buffer 0 in the display of buffer 1, so at first drawing
    // and display use the same rows from 0.
    g_gpuState.draw = game.displayBuffers[0].draw;
    g_gpuState.display = game.displayBuffers[1].display;

    VSync_Wait(0);
    Pad_InitPorts();
    VSync_Wait(0);
    Pad_AssignPorts(*g.controllers);

    openArchive();
    DiscSurvey_Run();
    LoadQueue_ReadTexts();
    resetProgress();
    chooseFirstLevel(game);
    g.viewDetailMasks[0] = 1;
    g.viewDetailMasks[1] = 2;
    g.viewDetailMasks[2] = g.viewDetailMasks[3] = 4;
    std::fill(g.viewDetailMasks + 4, std::end(g.viewDetailMasks), 8);

    if (!g_settings.skipIntro) showPicture(Archive::BootPicture0);
    LevelSound_StartUp();
    VBlank_SetCallback(Game_OnVerticalBlank);
    if (!g_settings.skipIntro) LevelSound_PlayIntro();
    LoadQueue_LoadVramFile(nullptr, Archive::SharedVram);

    if (!Dev_Switches().fast) Disc_ReadAhead();
    g.loadingScreen = !g_settings.skipIntro;
    g.loadingStage = LoadingStage::Running;
    g.loadStep = LoadStep::Begin;
    game.loadFlags &= u16(~LoadFlag::Starting);
    game.gameMode |= GameMode::LoadPending;
    NativeLog_Print("[VEK] Boot: %u files in the archive, first level %d\n", g.bigfile->entryCount, game.levelId);
}

void Game_OnVerticalBlank() {
    // Set at the first blank, so the time before it is not counted.
    static u64 previous = SDL_GetPerformanceCounter();
    GameGlobals& g = Globals();
    GameState& game = Game();
    ++game.vsyncCount;
    if (!(game.gameMode & GameMode::AnyPause)) ++game.vsyncCountRunning;
    --g.vsyncCountdown;
    ++game.vsyncsThisFrame;
    const u64 now = SDL_GetPerformanceCounter();
    // Added as unsigned numbers, so the sum wraps around instead of overflowing a signed one. A
    // single gap counts for at most INT32_MAX, about 2.1 seconds if the host's counter runs at 1
    // GHz.
    g.vsyncHostTime = i32(u32(g.vsyncHostTime) + u32(std::min<u64>(now - previous, INT32_MAX)));
    previous = now;
    LevelSound_OnVerticalBlank();
    Input_PumpEvents();
    Pad_PollBlank();
}
