/*
 * Puts karts in their starting place and brings them into the state to drive from there.
 * Kart_PlaceAtSpawn clears the last race if asked, chooses a place, sets the kart on the ground
 * there and enters the first driving state. The grid is the fallback for each choice; on arrival
 * in a hub a chain of rules looks for a better place, and the first that fits wins. Robot karts
 * skip that choice and start on their lane from the grid.
 */
#include "game/world/kart/kart_spawn.h"

#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/pad_number.h"
#include "core/ids/progress.h"
#include "core/log.h"
#include "game/asks/checks.h"
#include "game/asks/hub_doors.h"
#include "game/asks/seed_races.h"
#include "game/asks/seed_scenes.h"
#include "game/engine/cards/progress.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/kart_sound.h"
#include "game/engine/sound/sound.h"
#include "game/world/collision/coll.h"
#include "game/world/hub/hub_races.h"
#include "game/world/hub/warp_pads.h"
#include "game/world/kart/kart_states.h"
#include "game/world/race/race_laps.h"
#include "game/world/race/start_points.h"
#include "game/world/robot/robot.h"

#include <algorithm>
#include <cstring>
#include <iterator>

using namespace ids;

namespace {
// A turn has 4096 steps; FullTurn is the mask that wraps an angle into 0 to 4095.
constexpr i32 QuarterTurn = 1024, HalfTurn = 2048, FullTurn = 4095;
constexpr i32 TracksOfHub = 4;

struct Spawn {
    SVec3 place;
    i32 yaw;  // a quarter turn less than the yaw that the kart gets
};

Spawn gridPlace(const LevelHeader& level, const Driver& driver) {
    const StartPosition& start = Grid_PlaceOf(level, driver);
    return {start.position, start.angles.y};
}

// Returns a pointer into the level data, or null if the level has no such door. The comparison
// stops at the size of the name field, so a name that fills it without a closing zero is not read
// beyond its end.
const InstanceDef* firstKeyDoor(const LevelHeader& level) {
    const InstanceDef* const all = Level_Part(&level, level.instances, level.instanceCount);
    for (u32 i = 0; all && i < level.instanceCount; ++i) {
        const ModelRecord* const model = Level_Part(&level, all[i].model);
        if (model && model->id == Model::Door && std::strncmp(all[i].name, "door#5", sizeof all[i].name) == 0) return &all[i];
    }
    return nullptr;
}

// After the scene of the first key, the player appears in front of the door that this key opens.
bool placeBeforeKeyDoor(GameState& game, Spawn& spawn) {
    // Distance: from the door to the kart; Middle: from the hinge to the middle of the doorway
    constexpr i32 Distance = 800, Middle = 768;
    if (game.sceneWord != Model::Key || game.completion.keys != 1) return false;
    const InstanceDef* const door = firstKeyDoor(*game.level);
    if (!door) return false;
    const auto [sine, cosine] = Math_SinCos(door->angles.y);
    // Turns the offset (Middle, Distance) by the door's yaw; sine and cosine are scaled by 4096.
    // For a door at yaw 0 the kart stands at x + 768, z + 800.
    const i32 x = door->position.x + (cosine * Middle + sine * Distance) / 4096, z = door->position.z + (cosine * Distance - sine * Middle) / 4096;
    // The half turn makes the kart face the door. The quarter is taken off because place() adds it
    // again.
    spawn = {{i16(x), door->position.y, i16(z)}, door->angles.y + HalfTurn - QuarterTurn};
    // Set only once the door is found, so a failed attempt leaves the game state as it was.
    game.gameMode2 |= GameMode2::FreezeDoor;
    ApLog_Print("[AP DOOR] armed first-key door freeze: podiumRewardID=%d profile_keys=%d received_keys=%d lvl=%d prev=%d\n", game.sceneWord,
                game.completion.keys, ApHub_Access().keys, game.levelId, game.previousLevelId);
    return true;
}

// The boss calls after the scene of a trophy if all four trophies of the hub are won and the boss isn't beaten. In a seed, the seed's own rule decides.
bool isBossCalling(const GameState& game) {
    const i32 hub = game.levelId - Level::PrismHollow;
    // Hub 0 is left out, which keeps `hub - 1` below from going negative.
    if (game.sceneWord != Model::Trophy || hub < 1 || hub >= i32(Hubs.size())) return false;
    if (ApHub_Access().seedLoaded) return ApHub_BossSceneSpawnApplies(hub);
    // The list holds four tracks per hub, beginning with hub 1: hub 2 uses entries 4 to 7.
    const int* const tracks = &LevelOfApTrack[std::size_t(hub - 1) * TracksOfHub];
    return !RewardBit_IsDone(RewardBit::HubBoss0 + Hubs[std::size_t(hub)].bossIndex) &&
           std::all_of(tracks, tracks + TracksOfHub, [&](i32 track) { return RewardBit_IsDone(RewardBit::Trophy0 + track); });
}

bool placeAtBoss(const GameState& game, Spawn& spawn) {
    const bool fromRace = game.previousLevelId >= 0 && game.previousLevelId < Level::PrismHollow;
    // Levels numbered below the first hub count as races. The flag works after a race; a calling
    // boss needs no flag.
    if (!(fromRace && (game.gameMode2 & GameMode2::SpawnAtBoss)) && !isBossCalling(game)) return false;
    const StartPosition* const boss = game.level->bossMarker.as<StartPosition>();
    if (!boss) return false;
    // With the quarter that place() adds, the kart ends up half a turn from the marker's yaw, or
    // three quarters in the last hub: 2048 or 3072 for a marker at 0.
    spawn = {boss->position, boss->angles.y + QuarterTurn * (game.levelId == Hubs[4].level ? 2 : 1)};
    return true;
}

// Needs a scene that was just shown; without one the podium place is ignored even if the level has
// it.
bool placeAtPodium(const GameState& game, Spawn& spawn) {
    const StartPosition* const podium = game.sceneWord ? game.level->podiumSpawn.as<StartPosition>() : nullptr;
    if (podium) spawn = {podium->position, podium->angles.y};
    return podium;
}

// After a race the player appears in front of the pad that led to the race. If this hub has no such pad, the pad of the cup is used.
bool placeAtPad(const GameState& game, Spawn& spawn) {
    PadPlace place;
    const bool fromRace = game.previousLevelId >= 0 && game.previousLevelId < Level::PrismHollow;
    const i32 pad = ApEntry_ReturnPad();
    // A negative return pad means none is noted, and then the number of the previous level serves
    // as the pad number.
    if (!WarpPad_SpawnPoint(*game.level, pad >= 0 ? pad : game.previousLevelId, place) &&
        !(fromRace && WarpPad_SpawnPoint(*game.level, PadNumber::GemCup0 + game.cupId, place)))
        return false;
    spawn = {place.position, place.yaw};
    return true;
}

bool placeAtSavePoint(const GameState& game, Spawn& spawn) {
    HubLanding landing;
    if (!ApTravel_PlaceAtSaveScreen(game.levelId, landing)) return false;
    spawn = {landing.position, landing.yaw};
    return true;
}

// The player appears at the pad of the race chosen in the tracker.
bool placeAtCallingPad(const GameState& game, Spawn& spawn) {
    PadPlace place;
    const i32 pad = ApTracker_Call().pad;
    if (pad < 0 || !WarpPad_SpawnPoint(*game.level, pad, place)) return false;
    spawn = {place.position, place.yaw};
    return true;
}

// Each rule writes `spawn` only when it succeeds, so if all fail the grid place passed in
// survives. The key door and a calling boss come first and keep the travel entry. The second
// placeAtBoss serves SpawnAtBoss alone, which ranks below the tracker's pad and the save point.
void chooseHubPlace(GameState& game, Spawn& spawn) {
    if (placeBeforeKeyDoor(game, spawn) || (isBossCalling(game) && placeAtBoss(game, spawn))) return ApTravel_KeepEntry(game.levelId);
    (void)(placeAtCallingPad(game, spawn) || placeAtSavePoint(game, spawn) || placeAtBoss(game, spawn) || placeAtPodium(game, spawn) ||
           placeAtPad(game, spawn));
}

Spawn choosePlace(GameState& game, const Driver& driver, u32 flags) {
    Spawn spawn = gridPlace(*game.level, driver);
    // Outside a hub, or without LevelStart, the grid place is final and the arrival flags stay
    // untouched.
    if (!(flags & SpawnFlag::LevelStart) || !(game.gameMode & GameMode::Hub)) return spawn;
    chooseHubPlace(game, spawn);
    game.gameMode2 &= ~(GameMode2::SpawnAtBoss | GameMode2::SpawnAtPad);  // SpawnAtBoss counts for a single arrival in a hub; nothing sets SpawnAtPad
    return spawn;
}

// Clears what a race leaves in the driver. The running sound loops are stopped through their
// handles first.
void forgetRace(Driver& d) {
    for (u32& loop : d.loopHandles) Sound_StopHandleSlot(&loop);
    d.weaponKind = Weapon::None;
    d.weaponCount = d.fruitCount = d.itemBlink = 0;
    d.itemTimer = d.clockTicks = d.clockFlash = d.clockUseFrames = d.hitShake = 0;
    d.invulnerableTicks = d.invisibleTicks = d.superEngineTicks = 0;
    d.maskObject = d.cloudThread = d.incomingTracker = d.eatenBy = nullptr;
    d.carriedObject = d.shieldInstance = d.lastBomb = nullptr;
    d.pendingHitKind = 0;
    d.lapIndex = d.checkpoint = d.lastCheckpoint = 0;
    d.raceTime = d.crystals = 0;
    d.distanceToFinish = NotPlaced;
    // The mask keeps the index within the eight grid slots.
    d.rank = Game().race.gridSlots[d.driverId & 7];
    // Assigns the whole word instead of clearing single flags, so StatsFinal goes too and
    // Kart_FinalizeRaceStats can work again. ComputerDriven is the one flag carried over.
    d.kartFlags = KartFlag::BehindLine | (d.kartFlags & KartFlag::ComputerDriven);
}

// The order matters for `ground`: the search may move it first, and the height is then added to
// the result.
void place(Driver& d, const Spawn& spawn, i32 height) {
    SVec3 ground = spawn.place;
    (void)Coll_FindGroundBelow(ground);  // without ground there, the kart stays where the level has it
    // Positions are in 1/256 of a world unit. The previous position is set as well, so the move to
    // the start doesn't look like a movement of the kart.
    d.position = d.previousPosition = {ground.x << 8, (ground.y + height) << 8, ground.z << 8};
    // The mask wraps the sum: a yaw of 3500 becomes 4524 and then 428.
    d.rotation = d.previousRotation = {0, i16((spawn.yaw + QuarterTurn) & FullTurn), 0};
    Kart_StopMotion(d);
    d.kartFlags &= ~(KartFlag::Airborne | KartFlag::Held40 | KartFlag::Turbo);
    d.effectTimerA = d.effectTimerB = d.stateTimer = 0;
    // Drivers without a camera of their own, with an index beyond the array, are skipped.
    if (d.driverId < std::size(Game().cameras)) Game().cameras[d.driverId].flags |= CameraFlag::Reset;
}

Thread* threadOf(const Driver& driver) { return driver.kartInstance ? driver.kartInstance->thread.get() : nullptr; }

void enterFirstState(const GameState& game, Driver& driver) {
    Thread* const thread = threadOf(driver);
    // Scenes are tested before the hub, so a cutscene within a hub holds the kart. What remains is
    // a race, which begins with revving.
    if (game.gameMode & (GameMode::Cutscene | GameMode::MenuScene))
        Driver_EnterHeldState(thread, &driver);
    else if (game.gameMode & GameMode::Hub)
        Driver_EnterDrivingState(thread, &driver);
    else
        Driver_EnterRevvingState(thread, &driver);
}

// Goes by the model of the thread, not by ComputerDriven. A kart without an instance or thread
// counts as no robot.
bool isRobot(const Driver& driver) {
    const Thread* const thread = threadOf(driver);
    return thread && thread->modelIndex == Model::RobotKart;
}
}  // namespace

// Does nothing until a level is loaded. forgetRace must come before place(), since it rewrites the
// flags that place() then adjusts, and the state is entered last, when the kart already stands in
// its place.
void Kart_PlaceAtSpawn(Driver& driver, u32 flags, i32 height) {
    GameState& game = Game();
    if (!game.level) return;
    if (flags & SpawnFlag::NewRace) forgetRace(driver);
    place(driver, choosePlace(game, driver, flags), height);
    enterFirstState(game, driver);
}

// Takes the position as the driver stores it, in 1/256 of a unit, and looks for no ground.
// Weapons, flags and the driving state stay as they are.
void Kart_PutBack(Driver& d, const LVec3& position, const SVec3& rotation) {
    d.position = d.previousPosition = position;
    d.rotation = d.previousRotation = rotation;
    Kart_StopMotion(d);
    if (d.driverId < std::size(Game().cameras)) Game().cameras[d.driverId].flags |= CameraFlag::Reset;
}

// Always forgets the last race, whatever flags a reset was given, and uses the grid even in a hub.
// The lane is entered after the kart has its position.
void Kart_PlaceAiAtSpawn(Driver& driver) {
    if (!Game().level) return;
    forgetRace(driver);
    place(driver, gridPlace(*Game().level, driver), 0);
    Robot_StartOnLane(driver);
}

// Robots ignore `flags`. Other karts always get LevelStart, but their weapons, fruit and laps are
// cleared only if the caller passes NewRace.
void Kart_ResetAllSpawns(u32 flags) {
    for (const Ptr<Driver> driver : Game().drivers) {
        if (!driver) continue;
        if (isRobot(*driver))
            Kart_PlaceAiAtSpawn(*driver);
        else
            Kart_PlaceAtSpawn(*driver, flags | SpawnFlag::LevelStart, 0);
    }
}
