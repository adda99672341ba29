/*
 * Turns the state of the running game into six hashes per frame and writes them as one row of a
 * text file. StateHash_WriteRow hands one Fields per group to the add functions, which feed it
 * values in a fixed order. That order is part of the hash, so adding, removing or moving a field
 * changes its group's column, and two runs compare well only with the same list of fields. For one
 * chosen row, the same calls also print names and values, which shows where two hashes part.
 */
#include "game/world/dev/state_hash.h"

#include "core/dev_race.h"
#include "core/ids/game_mode.h"
#include "core/ids/object.h"
#include "game/engine/cards/progress.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/random.h"
#include "platform/plat.h"

#include <cstdio>
#include <initializer_list>
#include <iterator>

using namespace ids;

namespace {
// Runs a 32-bit FNV-1a hash over the values it is given and prints them too if it has a file.
// Group and field names don't enter the hash, so renaming a field leaves the column as it was.
class Fields {
public:
    Fields(const char* group, std::FILE* names) : m_group(group), m_names(names) {}

    void add(const char* name, std::initializer_list<i64> values) {
        for (const i64 value : values) put(name, value);
    }
    template <class T, std::size_t count> void add(const char* name, const T (&values)[count]) {
        for (const T value : values) put(name, i64(value));
    }
    void add(const char* name, const LVec3& v) { add(name, {v.x, v.y, v.z}); }
    void add(const char* name, const SVec3& v) { add(name, {v.x, v.y, v.z}); }
    u32 hash() const { return m_hash; }

private:
    void put(const char* name, i64 value) {
        constexpr u32 Prime = 16777619;
        // Takes the low 32 bits, lowest byte first, so the result doesn't depend on the machine's
        // byte order. -1 goes in as four bytes of 255, and a 0 still multiplies four times. The
        // upper half of a wider value is printed below but isn't hashed.
        for (int shift = 0; shift < 32; shift += 8) m_hash = (m_hash ^ (u32(value) >> shift & 255)) * Prime;
        if (m_names) std::fprintf(m_names, "  %s %s %lld\n", m_group, name, static_cast<long long>(value));
    }

    u32 m_hash = 2166136261u;
    const char* m_group;
    std::FILE* m_names;  // file for names and values; null: only the hash is wanted
};

void addMotion(Fields& f, const Driver& d) {
    f.add("position", d.position);
    f.add("velocity", d.velocity);
    f.add("rotation", d.rotation);
    f.add("speed", {d.speed, d.forwardSpeed, d.sideSpeed, d.speedTarget, d.speedClamp, d.boostSpeed});
    f.add("heading", {d.headingYaw, d.moveYaw, d.turnRate, d.slideAngle, d.driftAngle});
    f.add("drift", {d.driftDirection, d.driftCounter, d.driftTimer, d.slideCharge, d.turboChain});
    f.add("air", {d.airTime, d.jumpTimer, d.jumpStrength});
    f.add("path", {d.navPath, d.navProgress, d.pathSpeed, d.vertSpeed, d.robotHitTimer, d.aiWeaponCooldown});
}

void addKart(Fields& f, const Driver& d) {
    f.add("seat", {d.driverId});
    addMotion(f, d);
    f.add("state", {d.kartState, d.stateTimer, d.kartFlags, d.reserves, d.turboSpeed});
    f.add("weapon", {d.weaponKind, d.weaponCount, d.itemTimer, d.fruitCount});
    f.add("hit", {d.pendingHitKind, d.effectTimerA, d.effectTimerB, d.clockTicks, d.invulnerableTicks, d.invisibleTicks, d.superEngineTicks});
    f.add("hitsOnDriver", d.hitsOnDriver);
    f.add("hitsFromDriver", d.hitsFromDriver);
    f.add("race", {d.rank, d.lapIndex, d.checkpoint, d.distanceToFinish, d.raceTime, d.crystals, d.cratesBroken});
}

// An empty slot adds nothing, so a missing kart moves up the values of those behind it. In the
// printed fields, the seat that opens a kart's block tells whose values follow.
void addKarts(Fields& f, const GameState& game) {
    for (const Ptr<Driver> driver : game.drivers)
        if (driver) addKart(f, *driver);
}

// Goes through siblings in a loop and through children by recursion, a parent before its children.
// The order of the thread lists thus enters the hash: the same objects in another order give
// another value. A thread without an instance adds nothing itself, but its children are still
// visited.
void addObjects(Fields& f, const Thread* thread) {
    for (; thread; thread = thread->sibling) {
        if (const Instance* const instance = thread->instance) {
            f.add("model", {thread->modelIndex, instance->scale[0]});
            f.add("place", instance->matrix.t);
        }
        addObjects(f, thread->child);
    }
}

void addBuckets(Fields& f, const GameState& game) {
    for (int bucket = 0; bucket < int(std::size(game.threadBuckets)); ++bucket)
        if (bucket != Bucket::Camera && bucket != Bucket::HudIcon) addObjects(f, game.threadBuckets[bucket].first);
}

void addClocks(Fields& f, const GameState& game) {
    f.add("level", {game.levelFrameCount, game.levelTicks, game.frameTicks});
    f.add("race", {game.startCountdown, game.raceClock, game.race.frozenTicks, game.timeLimit});
    f.add("end", {game.race.endCountdown, Game().race.endFrames});
    f.add("pause", {game.pauseCountdown, game.resumeCountdown});
}

void addRandom(Fields& f, const GameGlobals& g, const GameState& game) {
    f.add("race", game.rngState);
    f.add("menu", g.menuRngState);
    f.add("seeds", {g.menuRngValue, Rand_GetSeed()});
}

void addModes(Fields& f, const GameGlobals& g, const GameState& game) {
    f.add("mode", {game.gameMode, game.gameMode2, game.stateFlags, game.levelId, game.lapCount, game.playerCount, game.aiCount});
    // For the menu, just whether one is open goes in. The pointer itself is an address, which can
    // differ between two builds in the same state.
    f.add("screen", {g.mainMenuScreen, bool(g.activeMenu)});
    f.add("cup", {game.cupId, game.cupRaceIndex, game.bossId});
    f.add("cupPoints", game.cupPoints);
    const BattleState& battle = game.battle;
    f.add("battle", {battle.target, battle.teamsInPlay});
    f.add("scores", battle.scores);
    f.add("lives", battle.lives);
    for (const auto& team : battle.standings) f.add("standings", team);
}

void addTable(Fields& f, const char* name, const RecordTable& table) {
    f.add(name, {table.bestLap.time, table.bestLap.character});
    for (const RecordEntry& entry : table.time) f.add(name, {entry.time, entry.character});
}

void addProgress(Fields& f, const GameGlobals& g, const GameState& game) {
    const RecordsBlock& records = Progress_Records();
    f.add("rewardBits", Progress_Adventure().rewardBits);
    f.add("hub", {Progress_Adventure().hubLevel, i64(Progress_Adventure().hubsVisited), game.hubDestination, game.sceneWord});
    f.add("unlockBits", {records.unlockBits[0], records.unlockBits[1], records.spare0});
    f.add("attempts", g.attemptCounters);
    for (const TrackRecords& track : records.track) {
        addTable(f, "records", track.normal);
        addTable(f, "relicRecords", track.relic);
    }
}
}  // namespace

void StateHash_WriteRow() {
    // These statics are set at the first call, so the variables are read once and the file is
    // opened, and emptied, once. Without a path `out` stays null and the function returns early.
    static const char* const path = DevEnv_Value("VEK_DEV_HASH");
    static std::FILE* const out = path ? Plat_Open(path, "w") : nullptr;
    // The default of -1 matches no row, since `line` counts from 0.
    static const int shown = DevEnv_Number("VEK_DEV_HASH_FIELDS", -1);
    static int line = 0;
    const GameGlobals& g = Globals();
    const GameState& game = Game();
    // Skipped frames don't advance `line`, so a load that takes more frames in one run doesn't
    // shift its row numbers against the other run.
    if (!out || g.loadStep != LoadStep::None || g.loadingStage != LoadingStage::Running) return;
    if (!line) std::fputs("line level karts objects clocks random modes progress\n", out);

    // The fields are printed while the groups are being filled, so they stand in the file above
    // the row they belong to.
    std::FILE* const names = line == shown ? out : nullptr;
    Fields karts("karts", names), objects("objects", names), clocks("clocks", names), random("random", names), modes("modes", names),
        progress("progress", names);
    addKarts(karts, game);
    addBuckets(objects, game);
    addClocks(clocks, game);
    addRandom(random, g, game);
    addModes(modes, g, game);
    addProgress(progress, g, game);
    std::fprintf(out, "%d %d", line++, game.levelId);
    // Must keep the order of the column names in the header, which is written once before row 0.
    for (const Fields* group : {&karts, &objects, &clocks, &random, &modes, &progress}) std::fprintf(out, " %08x", group->hash());
    std::fputc('\n', out);
}
