// A level starts without drivers yet: its objects are born, its threads run, and the camera stands at the start.
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/ids/object.h"
#include "game/draw/view.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/level_request.h"
#include "game/engine/level_setup.h"
#include "game/engine/title_scene.h"
#include "game/world/logic_frame.h"
#include "game/world/race_models.h"
#include "game/world/race_start.h"

#include <cstdlib>
#include <cstring>

using namespace ids;

// Brings up a level and steps it frame by frame. The start routine empties the thread buckets,
// resets the pools and sets up the views, and only with a level does it go on to give birth to
// instances. Each logic frame advances the clocks, runs the thread trees and then removes dead
// threads. In the main menu, environment variables can ask for a race.
void Race_QueueDriverModels(const ArchiveDirectory* archive, i32, void (*completion)(LoadRequest*)) {
    const i32 character = Globals().characterIds[0];
    const bool scene =
        (Game().gameMode & (GameMode::Cutscene | GameMode::Hub)) || (Game().gameMode2 & GameMode2::CreditsScene) || Game().levelId == Level::Garage;
    LoadQueue_Add(archive, LoadKind::Memory, (scene ? Archive::PackAdventure0 : Archive::PackOnePlayer0) + character, nullptr, completion);
}
bool Race_DriverModelsArrived() { return true; }

static void standAtStart(const LevelHeader* level, CameraView& view) {
    if (!level) return;
    const StartPosition& start = level->start[0];
    const auto [sine, cosine] = Math_SinCos(start.angles.y + 1024);
    // Dividing by 4096 takes out the scale of sine and cosine: a sine of 4096 and a cosine of 0
    // move the camera by -400 in x and by nothing in z.
    view.position = {i16(start.position.x - sine * 400 / 4096), i16(start.position.y + 250), i16(start.position.z - cosine * 400 / 4096)};
    // The mask keeps the angle within one turn of 4096: a start angle of 3000 gives 6072, which
    // becomes 1976.
    view.angles = {i16(2048 - 200), i16((start.angles.y + 1024 + 2048) & 4095), 0};
}

static void clearTo(DisplayBuffer& buffer, u32 colour) {
    buffer.draw.clearBackground = 1;
    // The lowest byte comes first: 0x332211 gives 0x11, 0x22, 0x33.
    for (int i = 0; i < 3; ++i) buffer.draw.colour[i] = u8(colour >> (8 * i));
}

void ApRace_OnRaceStart(GameState& game) {
    MemPack_PushBookmark();
    std::memset(game.threadBuckets, 0, sizeof game.threadBuckets);
    // Must follow the memset, which clears these options too.
    for (const int bucket : {Bucket::LevelObject, Bucket::WarpPad, Bucket::Camera, Bucket::HudIcon}) game.threadBuckets[bucket].bucketOption = 1;
    Pools_ResetAll(game);
    for (i32 i = 0; i < game.playerCount; ++i) {
        View_SetupForPlayer(game.viewRecords[i], i, game.gameMode & GameMode::MenuScene ? 1 : game.playerCount);
        standAtStart(game.level, game.viewRecords[i]);
    }
    View_SetupForPlayer(game.hudView, 0, 1);
    // Without a level the pools and views are still set up, but nothing is born.
    if (!game.level) return;
    LevelHeader* const level = game.level;
    Level_BirthInstances(game, Level_Part(level, level->instances, level->instanceCount), level->instanceCount);
    TitleScene_Birth(game);
    for (DisplayBuffer& buffer : game.displayBuffers) clearTo(buffer, level->clearColour);
    Level_FixQuadBlockLinks(level);
    Level_AllocDriverBitLists(game);
}

// The main menu would start it.
static void startDeveloperRace(GameState& game) {
    const char* const race = std::getenv("VEK_DEV_RACE");
    const char* const players = std::getenv("VEK_DEV_PLAYERS");
    // This is called on each frame of the main menu, so a load that is under way must not be asked
    // for again.
    if (!race || !*race || Globals().loadStep != LoadStep::None) return;
    // Only the first character counts: "3" gives three players, "12" gives one, and so does
    // anything outside 1 to 4.
    game.playerCount2 = u8(players && *players >= '1' && *players <= '4' ? *players - '0' : 1);
    Globals().pendingModeSet |= GameMode::Arcade;
    ApLevel_RequestLoad(std::atoi(race));
}

void Game_LogicFrame(GameState& game, ControllerBlock&) {
    // Two frames of 16 advance the level's clock as far as one of 32.
    game.frameTicks = fps60Mode ? 16 : 32;
    ++game.frameCount;
    ++game.levelFrameCount;
    game.levelTicks += game.frameTicks;
    for (ThreadBucket& bucket : game.threadBuckets) Thread_RunTree(bucket.first);
    // Comes after all trees have run, so that a thread which marks itself dead is not removed in
    // the middle of the walk.
    Thread_DestroyDeadInBuckets();
    if (game.levelId == Level::MainMenu) startDeveloperRace(game);
    if (game.levelId == Level::Logo && Globals().loadStep == LoadStep::None) ApLevel_RequestLoad(Level::MainMenu);  // its scene would
}
