/*
 * Builds a race, hub or menu on top of a loaded level, and clears it away again. `Race_OnStart`
 * marks the memory and resets the pools, then brings in the drivers, the views and cameras that
 * need them, the level's own objects, and last the extras of modes such as battles, time trials
 * and cutscenes. `Race_Leave` resets what the race left in `GameState`. `Race_Restart` also takes
 * the memory back to the mark, so that the next `Race_OnStart` can build everything anew over the
 * same level data.
 */
#include "game/level_start.h"
#include "game/asks/custom_tracks.h"
#include "game/draw/quad_dump.h"

#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/object.h"
#include "game/asks/menus.h"
#include "game/asks/multiworld.h"
#include "game/asks/recording.h"
#include "game/asks/records.h"
#include "game/draw/hud/minimap.h"
#include "game/draw/hud/race_hud.h"
#include "game/draw/level_views.h"
#include "game/draw/super_pads.h"
#include "game/draw/tex_patterns.h"
#include "game/engine/cards/progress.h"
#include "game/engine/driver.h"
#include "game/engine/formats/level_places.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/ghost_tape.h"
#include "game/engine/loading/level_setup.h"
#include "game/engine/mempack.h"
#include "game/engine/race_time.h"
#include "game/engine/rumble.h"
#include "game/engine/view/player_views.h"
#include "game/world/camera/camera_intro.h"
#include "game/world/hazards/added_objects.h"
#include "game/world/hazards/level_births.h"
#include "game/world/kart/custom_racers.h"
#include "game/world/kart/kart_spawn.h"
#include "game/world/race/battle_score.h"
#include "game/world/race/ghost.h"
#include "game/world/race/race_births.h"
#include "game/world/race/race_laps.h"
#include "game/world/race/start_countdown.h"
#include "game/world/robot/robot.h"
#include "game/world/scene/mask_hint.h"
#include "game/world/scene/podium.h"
#include "game/world/scene/prize.h"
#include "game/world/scene/scene.h"
#include "game/world/weapons/boss_weapons.h"

#include <algorithm>
#include <cstring>

using namespace ids;

namespace {
// Copied into `rngState` at each start, so the random sequence begins the same way after a restart
// as after a load.
constexpr u32 RaceSeed[2] = {0x30215400, 0x493583FE};

// The memset also zeroes `bucketOption`, so the four buckets that need it must get it back
// afterwards.
void emptyBuckets(GameState& game) {
    std::memset(game.threadBuckets, 0, sizeof game.threadBuckets);
    for (const int bucket : {Bucket::LevelObject, Bucket::WarpPad, Bucket::Camera, Bucket::HudIcon}) game.threadBuckets[bucket].bucketOption = 1;
}

// The bookmark comes before the allocations of the start, so that the pop in `Race_Restart` gives
// them all back. Each push needs that one pop; `Race_Leave` alone doesn't do it.
void clearPools(GameState& game) {
    MemPack_PushBookmark();
    std::copy_n(RaceSeed, 2, game.rngState);
    Pools_ResetAll(game);
}

void setUpViews(GameState& game) {
    // Angles count 4096 to a full turn, so 2048 is 180 degrees.
    constexpr i16 HalfTurn = 2048;
    // A menu scene fills the screen with one view, whatever the number of players. The loop still
    // sets up the records beyond that number, so none keeps values from the level before.
    const i32 views = game.gameMode & GameMode::MenuScene ? 1 : game.playerCount;
    for (i32 i = 0; i < i32(std::size(game.viewRecords)); ++i) View_SetupForPlayer(game.viewRecords[i], i, views);
    View_SetupForPlayer(game.hudView, 0, 1);
    game.hudView.number = 0;
    game.hudView.angles = {HalfTurn, 0, 0};  // a model's y axis points up, but the screen's y axis points down
    Camera_BuildView(game.hudView);
}

// Goes through all seats, because the karts of computer drivers need their scale reset too. Only
// players' seats go on to get a camera.
void setUpCameras(GameState& game) {
    const bool menu = game.gameMode & GameMode::MenuScene;
    for (i32 seat = 0; seat < i32(std::size(game.drivers)); ++seat) {
        Driver* const driver = game.drivers[seat];
        if (!driver) continue;
        if (driver->kartInstance) std::fill(std::begin(driver->kartInstance->scale), std::end(driver->kartInstance->scale), NeutralScale);
        if (seat >= game.playerCount || seat >= i32(std::size(game.cameras))) continue;
        Camera_BirthThread(game.cameras[seat], seat, driver, &game.viewRecords[seat]);
        // In a menu scene only the first camera may move; the others are born frozen.
        if (menu && seat > 0) game.cameras[seat].flags |= CameraFlag::Frozen;
    }
}

// The lowest byte of `colour` goes into the first component: 0x541523 gives 0x23, 0x15, 0x54. All
// display buffers get the same values, or the background would flicker as they alternate.
void clearTo(GameState& game, u32 colour, bool clears) {
    for (DisplayBuffer& buffer : game.displayBuffers) {
        buffer.draw.clearBackground = clears;
        for (int i = 0; i < 3; ++i) buffer.draw.colour[i] = u8(colour >> (8 * i));
    }
}

u32 clearColourOf(const GameState& game, const LevelHeader& level) {
    constexpr u32 GarageDeckSky = 0xFF3B04, Dusk = 0x541523;
    if (CustomTrack_LevelIdOrCustom() == Level::GarageDeck) return GarageDeckSky;
    // On some discs a level's own background colour isn't known, so `clearColour` comes from the sky. There, menus and levels without a sky get `Dusk`.
    const bool isKnown = g_levelPlaces.ownOrder || (level.sky && !(game.gameMode & GameMode::MenuScene));
    return isKnown ? level.clearColour : Dusk;
}

void setClearColour(GameState& game, const LevelHeader& level) {
    const bool hidden = game.playerCount == 1 && level.bgModeA && level.bgModeB;  // the background covers the screen, so the screen needn't be cleared
    clearTo(game, clearColourOf(game, level), !hidden);
}

// Shares the rain and stars out among the views, so that a split screen doesn't multiply them: 250
// stars with 4 players become 62 in each view, the remainder being dropped. `players` is at least
// 1, which keeps the divisions valid when `playerCount` is 0. The level's own values stay whole,
// so a restart divides them afresh.
void setWeather(GameState& game, const LevelHeader& level) {
    const i32 players = std::max<i32>(game.playerCount, 1);
    for (i32 view = 0; view < players && view < i32(std::size(game.rain)); ++view) {
        Rain& rain = game.rain[view];
        rain = level.rain;
        rain.amount /= players;
        rain.target = i16(rain.target / players);
    }
    game.starField = level.stars;
    game.starField.count = i16(game.starField.count / players);
    game.ringEffect = {0, 0, -10, {}};
}

// `Ghosts_Setup` runs in every mode; recording and playing ghosts is left to time trials that are
// neither cutscenes nor menus.
void startGhosts(const GameState& game) {
    Ghosts_Setup();
    if (!(game.gameMode & GameMode::TimeTrial) || (game.gameMode & (GameMode::Cutscene | GameMode::MenuScene))) return;
    Ghost_StartAll();
    Ghost_AllocAndBegin();
    Recording_OnRaceStart();
}

// Starts the cameras' flights or turns before a race. Hubs and time trials have none.
void startIntros(GameState& game) {
    if (!(game.gameMode & GameMode::StartIntro) || (game.gameMode & (GameMode::Hub | GameMode::TimeTrial))) return;
    for (i32 player = 0; player < game.playerCount && player < i32(std::size(game.cameras)); ++player)
        if (const Driver* const driver = game.drivers[player]) CameraIntro_Begin(game.cameras[player], *driver);
}

// Counts starts of plain adventure races and boss races, up to 10 for each track. A boss race
// counts under `bossId`, other races under the level. An id outside the table, below zero or past
// its end, isn't counted.
void countAttempt(const GameState& game) {
    constexpr u8 MostAttempts = 10;
    constexpr u32 Others = GameMode::Cup | GameMode::Relic | GameMode::Hub | GameMode::Cutscene | GameMode::MenuScene;
    if (!(game.gameMode & GameMode::Adventure) || (game.gameMode & Others)) return;
    auto& counters = Globals().attemptCounters;
    const i32 track = game.gameMode & GameMode::BossRace ? game.bossId : CustomTrack_LevelIdOrCustom();
    if (track >= 0 && track < i32(std::size(counters)) && counters[track] < MostAttempts) ++counters[track];
}

void startRacing(GameState& game) {
    Race_ResetStartState(game, true);
    countAttempt(game);
    // Voices and camera intros belong to the first start after a load. A restart arrives with
    // `LevelStart::Again` and skips both.
    if (game.levelFreshlyLoaded == LevelStart::First) {
        RacerVoices_LoadIntoSoundRam();
        startIntros(game);
    }
    // In a demo nobody steers, so the players' karts are handed to the computer. Drivers that
    // already have the flag must not be converted twice.
    if (!game.demoMode) return;
    for (i32 seat = 0; seat < game.playerCount; ++seat)
        if (Driver* const driver = game.drivers[seat]; driver && !(driver->kartFlags & KartFlag::ComputerDriven)) Robot_ConvertDriver(*driver);
}
}  // namespace

// Clear colour and weather depend on `playerCount` and `gameMode`, so both must be final before
// this call.
void Race_SetUpLevel(GameState& game, LevelHeader& level) {
    constexpr u32 HudViewFlags = 0x02001000;
    Level_BirthInstances(game, Level_Part(&level, level.instances, level.instanceCount), level.instanceCount);
    TitleScene_Birth(game);
    Minimap_Fit(game, level);
    Level_FixQuadBlockLinks(&level);
    if (level.mesh) DevDump_QuadTable(*level.mesh);
    Level_AllocDriverBitLists(game);
    setClearColour(game, level);
    setWeather(game, level);
    Level_RecolourSuperPads(level);
    game.hudView.flags = HudViewFlags;
}

// The three calls at the top run while the drivers, the clock and `game.race` still hold the
// race's values; everything after them wipes that state.
void Race_Leave(GameState& game) {
    HintSequence_Abandon();
    Recording_OnRaceLeft();
    Multiworld_OnRaceLeft(game);
    emptyBuckets(game);
    // Only the pointers are dropped, nothing is freed through them. Later code tests the driver
    // slots for null, so an old pointer left here would be taken for a live kart.
    std::fill(std::begin(game.drivers), std::end(game.drivers), nullptr);
    std::fill(std::begin(game.driversByRank), std::end(game.driversByRank), nullptr);
    std::fill(std::begin(game.particleLists), std::end(game.particleLists), nullptr);
    game.particleCount = game.raceClock = 0;
    game.gameMode &= ~GameMode::WarpBallOut;
    game.gameMode2 &= ~GameMode2::FreezeDoor;
    Prize_FreeHub();
    game.race = {};
    Ghost_Recorder() = {};
    Boss_ForgetLast();
    AddedObjects_Clear();
    Pad_EndRumble();
}

// The order matters: `Race_Leave` has to finish with the race's objects before the pop gives up
// their memory. The loader doesn't run again on a restart, so the level data stays in place and
// its instance links are put right here.
void Race_Restart(GameState& game) {
    Race_Leave(game);
    MemPack_PopBookmark();
    Level_FixupInstanceLinks(game, game.level);
}

void Race_OnStart(GameState& game) {
    constexpr i32 DemoWait = 900;
    // Read before `Progress_ComputeTotals` replaces `completion`. The last line of this function
    // compares the two: 5 relics before and 6 after keep `AwardRelic`, 5 and 5 clear it.
    const i32 relicsBefore = game.completion.relics;
    clearPools(game);
    if (game.gameMode & GameMode::Adventure) game.completion = Progress_ComputeTotals(Progress_Adventure());
    Race_BirthDrivers(game);
    setUpViews(game);
    // Needs the drivers from `Race_BirthDrivers` and the view records from `setUpViews`, so it
    // follows both.
    setUpCameras(game);
    if (game.levelId == Level::MainMenu) game.idleCountdown = frames(DemoWait);
    if (game.level) Race_SetUpLevel(game, *game.level);
    RaceHud_Begin(game);
    if (game.levelFreshlyLoaded) startRacing(game);
    if (game.gameMode & GameMode::Battle) Battle_Begin(game);
    startGhosts(game);
    Thread_RunTree(game.threadBuckets[Bucket::LevelObject].first);
    if (game.gameMode & GameMode::Cutscene) {
        game.stateFlags = 0;
        Cutscene_StartIntroCamera();
    }
    if (!(game.gameMode & GameMode::Hub) || !game.sceneWord) return;
    Cutscene_StartPodium();
    if (game.completion.relics == relicsBefore) game.gameMode2 &= ~GameMode2::AwardRelic;  // a track's better relic doesn't count again
}
