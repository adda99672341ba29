/*
 * Creates the karts of a level with their threads and Driver records. Race_BirthDrivers sets pace
 * and grid first, then fills the seats from 0 with players and continues with robots where the
 * mode has them. Players, robots and ghosts share birth(), which enters the new driver in
 * GameState::drivers under its seat. The seat also selects the character, the model and the
 * colour.
 */
#include "game/world/race/race_births.h"

#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/sound.h"
#include "core/log.h"
#include "game/asks/race_field.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/model_table.h"
#include "game/engine/race_entry.h"
#include "game/engine/race_time.h"
#include "game/engine/random.h"
#include "game/engine/sound/kart_sound.h"
#include "game/world/kart/apply_stats.h"
#include "game/world/kart/custom_racers.h"
#include "game/world/race/ghost.h"
#include "game/world/race/pace_and_grid.h"
#include "game/world/race/race_kind.h"
#include "game/world/robot/robot.h"
#include "game/world/weapons/drop_list.h"

#include <algorithm>
#include <cstring>
#include <string>
#include <utility>

using namespace ids;

namespace {
constexpr i32 Seats = 8, MenuKarts = 4;
constexpr u32 NoGrid = GameMode::Cutscene | GameMode::Hub | GameMode::MenuScene;
constexpr u32 NoRobots =
    GameMode::Battle | GameMode::MenuScene | GameMode::TimeTrial | GameMode::Hub | GameMode::Relic | GameMode::Crystal | GameMode::Cutscene;
// Stops the build if a change of the mode bits alters these sets.
static_assert(NoGrid == 0x20102000u && NoRobots == 0x2C122020u);
constexpr u32 EngineWord = 0x8080;  // volume 0 and the usual pitch, until the first `Sound_UpdateEngine`

constexpr u32 NeutralTyres = 0x2E808080;

// A model drawn for this seat goes before the one of its character.
ModelRecord* modelOf(i32 seat) {
    const GameGlobals& g = Globals();
    if (Race_EntryState().opponentModels[seat]) return Race_EntryState().opponentModels[seat];
    return Model_FindKart(g.characterIds[seat] & 15);
}

void setDefaults(Driver& d, i32 seat) {
    const GameState& game = Game();
    const bool large =
        (Globals().characterIds[seat] == num(CharacterId::Zyrox) && game.levelId != Level::MainMenu) || !Racer_StandardFactor(Kart_RacerSlotForDriver(seat));
    d.driverId = u8(seat);
    // In battles the team gives the colour, otherwise the seat. Two bits are kept, so seat 5 has
    // the colour of seat 1.
    d.colourNumber = u8((game.gameMode & GameMode::Battle ? game.battle.teams[seat] : seat) & 3);
    d.weaponKind = Weapon::None;
    d.tireSize = large ? i16(0) : NeutralScale;
    d.tireColour = NeutralTyres;
    d.tireSprites = IconGroup_Tyres();
    d.tyreLife = 2560;
    d.driveDirection = d.steerDirection = 1;
    // Not a ghost. Ghosts_Setup replaces this with 0 or 1 for its karts.
    d.ghostIndex = -1;
}

// Returns null if the thread or the kart can't be created. The seat in GameState::drivers then
// keeps its old entry.
Driver* birth(i32 seat, u32 bucket, i32 threadModel, Fn<ThreadUpdate> update, const char* name) {
    Thread* const thread = Thread_Birth(u32(sizeof(Driver)) << ThreadFlag::ObjectSizeShift | ThreadFlag::LargeStack | bucket, update, name, nullptr);
    if (!thread) return nullptr;
    Driver& driver = *Thread_Object<Driver>(thread);
    // Fields that setDefaults() doesn't name start from 0.
    std::memset(static_cast<void*>(&driver), 0, sizeof driver);
    thread->modelIndex = i16(threadModel);
    thread->instance = driver.kartInstance = Birth3D(modelOf(seat), name, thread);
    if (!driver.kartInstance) {
        // The thread exists already, so it is marked for removal instead of staying without a
        // kart.
        thread->flags |= ThreadFlag::Dead;
        return nullptr;
    }
    if (Game().levelId == Level::Garage) driver.kartInstance->flags |= InstanceFlag::Hidden;  // the choice of a racer shows karts of its own
    setDefaults(driver, seat);
    Kart_ApplyStats(&driver);
    Game().drivers[seat] = &driver;
    return &driver;
}

void birthPlayers(i32 first, i32 end) {
    for (i32 seat = end - 1; seat >= first; --seat) Race_BirthPlayerDriver(seat);
}

// Needs arcade or adventure, at most two players and none of the modes in NoRobots.
bool hasRobots(const GameState& game) {
    return !(game.gameMode & NoRobots) && game.playerCount <= 2 && (game.gameMode & (GameMode::Arcade | GameMode::Adventure));
}

// Logs the characters of all opponents, in seeds where hits on characters are checks.
void logField(const GameState& game, i32 end) {
    constexpr std::size_t Longest = 400, MostSeats = 351, MostExtras = 375, EndAt = 397;
    if (!ApHit_IsOn() || game.playerCount != 1 || end <= 1 || !(game.gameMode & GameMode::Adventure)) return;
    // The length is limited, because a name that fills its array has no zero at the end.
    const auto nameOf = [](const ModelRecord* model) { return model ? std::string(model->name, strnlen(model->name, sizeof model->name)) : std::string("?"); };
    std::string line = "[AP HIT] birth lvl=" + std::to_string(game.levelId) + " ai=[";
    // Stops adding names once the line is longer than MostSeats, which leaves room for the rest.
    for (i32 seat = 1; seat < end && line.size() <= MostSeats; ++seat) {
        const Driver* const driver = game.drivers[seat];
        const ModelRecord* const model = driver && driver->kartInstance ? driver->kartInstance->model.get() : nullptr;
        line += (seat > 1 ? "," : "") + std::to_string(seat) + ":" + std::to_string(Globals().characterIds[seat]) + " " + nameOf(model);
    }
    line += "] extras=[";
    bool isFirst = true;
    for (const ModelRecord* const extra : Globals().driverModels)
        if (extra && line.size() <= MostExtras) line += (std::exchange(isFirst, false) ? "" : ",") + nameOf(extra);
    if (line.size() + 2 <= EndAt) line += "]\n";
    ApLog_WriteLine(line.substr(0, Longest - 1).c_str());
}

// Returns the seat after the last robot. One player meets up to seven robots, two players meet
// four.
i32 robotSeatEnd(const GameState& game) {
    const i32 first = game.playerCount, drawn = Race_EntryState().rosterCount;
    // A boss race leaves before the roster count is applied, so that number can't remove the boss.
    if (game.gameMode & GameMode::BossRace) return first + (ApRace_IsRosterOverrideLive() ? 5 : 1);
    i32 end = first == 1 ? Seats : 6;
    if (Race_IsFifthCup(game)) {
        const i32 drivers = ApRace_DriverCountForLevel();
        // The given number includes one player, hence the -1. Without a number there are four
        // robots.
        end = first + (drivers > 0 ? drivers - 1 : 4);
    }
    // A drawn roster can only shorten the field: one player and 3 drawn opponents give 4, thus
    // robots on seats 1 to 3.
    return std::min(drawn >= 0 ? std::min(end, first + drawn) : end, Seats);
}

// All robots share two engine sounds, however many there are.
void startRobotEngines() {
    for (i32 kart = 0; kart < 2; ++kart) Sound_StartEngine(EngineSound::Others0 + kart, EngineWord);
}
}  // namespace

Driver* Race_BirthPlayerDriver(i32 seat) { return birth(seat, Bucket::Player, Model::PlayerKart, nullptr, "player"); }

Driver* Race_BirthAiDriver(i32 seat) {
    constexpr i32 LeastPause = 300;
    GameState& game = Game();
    Driver* const driver = birth(seat, Bucket::Robot, Model::RobotKart, callback<Robot_DriveUpdate>, "robot");
    if (!driver) return nullptr;
    // Between 300 and 555, drawn for each robot, so that they don't all become ready to use
    // weapons at once. Each draw advances the game's random state, so the number of robots
    // influences later draws.
    const i32 pause = LeastPause + i32(GameRng_Step(game.rngState) & 0xFF);
    driver->aiWeaponCooldown = i16(frames(pause));
    driver->kartFlags |= KartFlag::ComputerDriven;
    ++game.aiCount;
    return driver;
}

Driver* Race_BirthGhostDriver(i32 seat) {
    // birth() enters the ghost under its seat. The previous entry is put back afterwards, because
    // a ghost must not take the place of a racing driver.
    const Ptr<Driver> seated = Game().drivers[seat];
    Driver* const driver = birth(seat, Bucket::Ghost, Model::GhostKart, callback<Ghost_PlaybackUpdate>, "ghost");
    Game().drivers[seat] = seated;
    if (driver) driver->kartFlags |= KartFlag::ComputerDriven;
    return driver;
}

i32 Race_SeatEnd(const GameState& game) { return hasRobots(game) ? robotSeatEnd(game) : i32(game.playerCount); }

void Race_BirthDrivers(GameState& game) {
    // Race_BirthAiDriver counts up from here.
    game.aiCount = 0;
    Robot_BindLanes(game.level);
    if (!(game.gameMode & NoGrid)) Race_SetupPaceAndGrid(game);
    if (game.overlayIndex == Overlay::Race) HomingList_Reset(game);

    const i32 players = std::min<i32>(game.playerCount, MenuKarts);
    birthPlayers(0, players);
    // Menu scenes show four karts, whatever the number of players.
    if (game.gameMode & GameMode::MenuScene) birthPlayers(players, MenuKarts);
    if (!hasRobots(game)) return;
    const i32 end = Race_SeatEnd(game);
    for (i32 seat = players; seat < end; ++seat) Race_BirthAiDriver(seat);
    // Follows the robots that were really created, since a birth can fail.
    game.race.aiWeapons = game.aiCount > 0;
    if (game.aiCount) startRobotEngines();
    logField(game, end);
}
