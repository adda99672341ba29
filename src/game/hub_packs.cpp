/*
 * Lets the player drive from one hub to the next without a loading screen. Each frame the zone
 * byte of the first driver decides what happens: an exit zone asks for the hub behind it, which is
 * loaded into the other level memory, and a crossing zone changes to that hub. What can't be done
 * while the loader is busy is noted in `hubPacks` and taken up in a later frame. The change itself
 * removes the old hub's objects, selects the other memory and then binds and starts the new hub,
 * in this order.
 */
#include "game/hub_packs.h"

#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/object.h"
#include "core/log.h"
#include "core/table.h"
#include "game/draw/hud/hud_icons.h"
#include "game/engine/cards/progress.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_setup.h"
#include "game/engine/loading/load_queue.h"
#include "game/engine/loading/model_table.h"
#include "game/engine/mempack.h"
#include "game/engine/sound/music.h"
#include "game/level_loader.h"
#include "game/level_start.h"
#include "game/world/robot/robot.h"
#include "psx/vblank.h"

#include <algorithm>
#include <utility>

using namespace ids;

namespace {
// Needs the hubs' level numbers to follow one another without a gap.
bool isHub(i32 level) { return level >= Level::PrismHollow && level <= Level::IronspireKeep; }
bool loaderIsFree() { return !Globals().loaderBusy && LoadQueue_IsIdle(); }
// The memories are numbered 1 and 2, so 3 minus one gives the other. The arrays by memory start at
// 0, hence the -1 in `neighbour`.
i32 otherMemory() { return 3 - Game().levelMemoryIndex; }
i32 neighbour() { return Game().levelMemoryLevels[otherMemory() - 1]; }

// An exit zone takes precedence: with both kinds of bits set, the kart doesn't count as crossing.
bool isCrossing(const Driver& driver) { return !(driver.zoneByte & HubZone::Exit) && (driver.zoneByte & HubZone::Crossing); }
bool drivesFreely(const Driver& driver) { return driver.kartState == KartState::Driving || driver.kartState == KartState::Drifting; }

// If the loader is busy or the level isn't at hand, the wish is noted together with the present
// hub. `catchUp` then calls this function again, which may note it once more, until the load is
// queued or the player is in another hub.
void fetch(i32 hub) {
    GameGlobals& g = Globals();
    if (loaderIsFree() && Level_IsAtHand(hub)) return LoadQueue_AddHubBackground(g.bigfile, hub, otherMemory());
    g.hubPacks.queued = hub;
    g.hubPacks.queuedFrom = Game().levelId;
}

// Called only with exit bits set, so `exit` is at least 1 and the table index at least 0. An entry
// of 0 means that no hub lies behind this exit.
void driveTowards(const Driver& driver) {
    const i32 exit = (driver.zoneByte & HubZone::Exit) >> HubZone::ExitShift;
    const i32 hub = Table_At(Table_At(HubExits, Game().levelId - Level::PrismHollow), exit - 1);
    if (hub && hub != neighbour()) fetch(hub);
}

// With a busy loader or a waiting request the change is only noted, since the other memory may not
// yet hold the hub the player is heading for.
void cross() {
    auto& packs = Globals().hubPacks;
    if (!loaderIsFree() || packs.queued)
        packs.crossedFrom = Game().levelId;
    else if (isHub(neighbour()))
        Hub_FinishPackSwitch();
}

// Does what had to wait for the loader: loads the next hub, or changes to that hub if the player hasn't turned back.
void catchUp(const Driver& driver) {
    auto& packs = Globals().hubPacks;
    if (!loaderIsFree()) return;
    // The exchange clears the request before `fetch` may set it again. A request made in a
    // different hub is dropped.
    if (const i32 hub = std::exchange(packs.queued, 0); hub && packs.queuedFrom == Game().levelId) return fetch(hub);
    // The note is cleared even if the other conditions fail, so a player who has turned back must
    // enter the crossing zone again.
    if (std::exchange(packs.crossedFrom, 0) == Game().levelId && isCrossing(driver) && isHub(neighbour())) Hub_FinishPackSwitch();
}

// The kart and its camera stay.
void leaveHub(GameState& game) {
    for (int bucket = 0; bucket < BucketCount; ++bucket) {
        if (bucket == Bucket::Player || bucket == Bucket::Camera) continue;
        // The threads are only flagged here, not taken out of their lists, so the walk along the
        // siblings stays valid.
        for (Thread* thread = game.threadBuckets[bucket].first; thread; thread = thread->sibling) thread->flags |= ThreadFlag::Dead;
    }
    Level_FixupInstanceLinks(game, game.level);
    const InstanceDef* const all = Level_Part(game.level.get(), game.level->instances, game.level->instanceCount);
    for (u32 i = 0; all && i < game.level->instanceCount; ++i) Instance_Release(all[i].live);
    for (const PoolId id : {PoolId::Particle, PoolId::Oscillator}) Pool_Reset(Pool_Of(id));
    // The lists point into the pool that was just reset, so they have to be emptied with it.
    std::fill(std::begin(game.particleLists), std::end(game.particleLists), nullptr);
    game.particleCount = 0;
}

// Frees what the next hub allocated behind its file when that hub ran before.
void enterMemory(GameState& game, i32 memory) {
    game.levelMemoryIndex = i16(memory);
    MemPack_Select(memory);
    // Without a bookmark there is nothing to free. The one pushed below marks where this hub's own
    // allocations begin.
    if (Globals().currentMempack->bookmarkCount) MemPack_RestoreBookmark(0);
    MemPack_PushBookmark();
}

// Removes pointers into the last hub. The kart and the camera then find the ground of the new hub.
void setDown(Driver& driver, RaceCamera& camera) {
    driver.zoneByte = 0;
    driver.quadUnder = driver.currentQuad = nullptr;
    driver.tireSprites = IconGroup_Tyres();
    camera.zone = nullptr;
    camera.ground = nullptr;
    // A value of 0 keeps a visibility list of the last hub from passing for the one already
    // copied.
    std::fill(std::begin(camera.visSource), std::end(camera.visSource), 0);
}

void enterHub(GameState& game, i32 hub, LevelHeader& level) {
    // Has to come first: Level_BindHub derives the level's name from `levelId`.
    game.previousLevelId = std::exchange(game.levelId, hub);
    // One bit for each hub, counted from the first: the third hub sets bit 2, which is 4.
    if (game.gameMode & GameMode::Adventure) Progress_Adventure().hubsVisited |= 1u << (hub - Level::PrismHollow);
    Level_BindHub(game, &level);
    Robot_BindLanes(&level);
    setDown(*game.drivers[0], game.cameras[0]);
    Race_SetUpLevel(game, level);
    HudIcon_BirthForRace();
    Music_SetHubLayer(hub);
    game.levelFrameCount = game.levelTicks = 0;
    game.resumeCountdown = frames(90);
}
}  // namespace

void Hub_FinishPackSwitch() {
    GameState& game = Game();
    // Blocks the game, so the queue has to be advanced from within the loop for the wait to end.
    while (!loaderIsFree()) {
        LoadQueue_Advance();
        VSync_Wait(0);
    }
    const i32 hub = neighbour(), memory = otherMemory();
    // Read only after the wait, as a load that was still running may just have filled it in. If no
    // hub has arrived, the function returns and the present hub goes on.
    LevelHeader* const level = Globals().hubPacks.inMemory[memory - 1];
    if (!isHub(hub) || !level || !game.drivers[0]) return;
    NativeLog_Print("[VEK] Hub %d: the road goes on to hub %d\n", game.levelId, hub);
    leaveHub(game);
    enterMemory(game, memory);
    enterHub(game, hub, *level);
}

void Hub_StepCrossing() {
    const GameState& game = Game();
    const Driver* const driver = game.drivers[0];
    const bool runs = game.overlayIndex == Overlay::Hub && isHub(game.levelId) && Globals().loadingStage == LoadingStage::Running &&
                      Globals().loadStep == LoadStep::None && !(game.gameMode & GameMode::AnyPause);
    if (!runs || !driver || !drivesFreely(*driver)) return;
    // Waiting work goes first; while there is some, the zone under the kart starts nothing new.
    if (Globals().hubPacks.queued || Globals().hubPacks.crossedFrom) return catchUp(*driver);
    if (driver->zoneByte & HubZone::Exit) return driveTowards(*driver);
    if (isCrossing(*driver)) cross();
}

bool Hub_CanSwapCharacter(const GameState& game) {
    const Driver* const driver = game.drivers[0];
    // A zone byte below this limit has no bits from ExitShift upwards, which leaves out exit
    // zones.
    return (game.gameMode & GameMode::Hub) && game.overlayIndex == Overlay::Hub && !(game.gameMode & GameMode::AnyPause) && driver && driver->kartInstance &&
           driver->zoneByte < 1 << HubZone::ExitShift && !Globals().hubPacks.crossedFrom && loaderIsFree();
}
