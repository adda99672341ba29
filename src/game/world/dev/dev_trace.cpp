/*
 * Writes a comma-separated table with one row per call. DevTrace_WriteRow passes a fresh Row
 * through the add functions, each of which appends its columns, and then prints it, with the
 * column names before the first row only. The add functions therefore have to append the same
 * columns in the same order every time, whether or not a kart, ghost or terrain exists.
 */
#include "game/world/dev/dev_trace.h"

#include "core/dev_race.h"
#include "core/ids/game_mode.h"
#include "core/ids/object.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/surface.h"
#include "game/engine/view/race_camera.h"
#include "game/world/dev/dev_pad.h"
#include "platform/plat.h"
#include "psx/gte/precise_camera.h"

#include <cmath>
#include <cstdio>
#include <string>

using namespace ids;

namespace {
// Collects names and values side by side, so that a column's heading and its number are added in
// one call and cannot drift apart.
class Row {
public:
    void add(const char* name, i64 value) { put(name, "%lld", static_cast<long long>(value)); }
    void add(const char* name, double value, int decimals) {
        char format[] = "%.0f";
        // Replaces the 0 in the format, so 3 decimals give "%.3f". Only one digit fits: `decimals`
        // has to be from 0 to 9.
        format[2] = char('0' + decimals);
        put(name, format, value);
    }
    void write(std::FILE* out, bool withNames) const {
        if (withNames) std::fprintf(out, "%s\n", names.c_str());
        std::fprintf(out, "%s\n", values.c_str());
    }

private:
    template <class Value> void put(const char* name, const char* format, Value value) {
        char text[48];
        std::snprintf(text, sizeof text, format, value);
        // An empty `names` marks the first column, which takes no comma; the first name must not
        // be empty.
        if (!names.empty()) names += ',', values += ',';
        names += name;
        values += text;
    }
    std::string names, values;
};

void addRace(Row& row, int frame, int raceMs, const GameState& game) {
    row.add("frame", frame);
    row.add("fps60", fps60Mode);
    row.add("level", game.levelId);
    row.add("lights", game.startCountdown);
    row.add("end", (game.gameMode & GameMode::RaceOver) != 0);
    row.add("raceMS", raceMs);
}

void addKart(Row& row, const Driver& d) {
    const Instance* const kart = d.kartInstance;
    row.add("x", d.position.x);
    row.add("y", d.position.y);
    row.add("z", d.position.z);
    row.add("angle", d.headingYaw);
    row.add("speed", d.speed);
    row.add("air", d.airTime);
    row.add("kart", d.kartState);
    row.add("lap", d.lapIndex);
    row.add("reserves", d.reserves);
    row.add("anim", kart ? kart->animIndex : 0);
    row.add("animFrame", kart ? kart->animFrame : 0);
}

void addGhost(Row& row, const GameState& game) {
    const Driver* ghost = nullptr;  // the ghost that the player has loaded, not the track's own
    // Goes through the whole list, so the last match counts if there are several. Without a match
    // the place is all zeros and `gvis` is 0, which keeps the columns in line.
    for (Thread* thread = game.threadBuckets[Bucket::Ghost].first; thread; thread = thread->sibling)
        if (const Driver* const d = Thread_Object<Driver>(thread); d && d->ghostTape && d->ghostIndex == 0) ghost = d;
    const LVec3 place = ghost ? ghost->position : LVec3{};
    row.add("gx", place.x);
    row.add("gy", place.y);
    row.add("gz", place.z);
    row.add("gvis", ghost && ghost->ghostStarted);
}

void addSteering(Row& row, const Driver& d) {
    const DevPilotView pilot = DevPad_Pilot(0);
    row.add("nav", pilot.node);
    row.add("navTarget", pilot.target);
    row.add("want", pilot.heading);
    row.add("steer", d.steerInput);
    row.add("vx", d.velocity.x);
    row.add("vy", d.velocity.y);
    row.add("vz", d.velocity.z);
    row.add("coll", d.collisionFlags);
    row.add("timer", d.stateTimer);
    row.add("fireCap", d.boostSpeed);
}

void addCamera(Row& row, const GameState& game, const Driver& d) {
    const CameraView& view = game.viewRecords[0];
    row.add("cx", view.position.x);
    row.add("cy", view.position.y);
    row.add("cz", view.position.z);
    row.add("crx", view.angles.x);
    row.add("cry", view.angles.y);
    row.add("crz", view.angles.z);
    row.add("turn", d.turnApplied);
    row.add("rotW", d.cameraYaw);
    row.add("camSpeed", game.cameras[0].speedFilter);
    // Both vectors start with the whole numbers of the view, so the precise columns have defined
    // starting values before the two calls work on them.
    Vec3d precise = {double(view.position.x), double(view.position.y), double(view.position.z)};
    Vec3d angles = {double(view.angles.x), double(view.angles.y), double(view.angles.z)};
    PreciseCamera_Position(0, nullptr, true, precise);
    PreciseCamera_Angles(0, angles);
    row.add("pcx", precise.x, 3);
    row.add("pcy", precise.y, 3);
    row.add("pcz", precise.z, 3);
    row.add("pcrx", angles.x, 3);
    row.add("pcry", angles.y, 3);
    row.add("pcrz", angles.z, 3);
}

void addBody(Row& row, const GameState& game, const Driver& d) {
    // 4096 units make a full turn: 4096 / (2 * pi) is about 651.9, so a quarter turn is written as
    // 1024.00.
    constexpr double UnitsPerRadian = 651.8986469044033;
    row.add("spin", d.spinOffset);
    row.add("wobble", d.leanShown);
    row.add("lerpVel", d.spinVelocity);
    row.add("rotPrevW", d.yawShown);
    row.add("drift", d.slideCharge);
    row.add("clock", d.clockTicks);
    row.add("base", d.speedTarget);
    row.add("fire", d.turboSpeed);
    // The same position as in `x`, `y` and `z`, but without the 8 fractional bits: 384 there is
    // 1.500 here.
    row.add("kx", d.position.x / 256.0, 3);
    row.add("ky", d.position.y / 256.0, 3);
    row.add("kz", d.position.z / 256.0, 3);
    row.add("rollIn", d.leanVelocity);
    row.add("roll", game.cameras[0].rollFilter);
    row.add("zoomOff", game.cameras[0].zoom);
    row.add("tilt", std::atan2(double(d.bodyMatrix.m[1][0]), double(d.bodyMatrix.m[1][1])) * UnitsPerRadian, 2);
    // The distance from entry 0 is the index in the surface table, so the third entry gives 2.
    // This needs the entries to lie in one array; -1 means no terrain.
    row.add("terrain", d.terrain ? i64(d.terrain.get() - &Surface_For(0)) : -1);
    row.add("terrainSound", d.terrain ? d.terrain->engineSound : -1);
}
}  // namespace

void DevTrace_WriteRow(int frame, int raceMs, const GameState& game, const Driver* driver) {
    // Opened once, at the first call. Without a file name, or if opening gives null, every later
    // call returns early and the file is not tried again.
    static std::FILE* const out = DevEnv_RaceSettings().traceFile ? Plat_Open(DevEnv_RaceSettings().traceFile, "w") : nullptr;
    static bool hasNames;
    if (!out) return;
    // Stands in for a missing kart with zeroed fields. Its null instance and terrain take the
    // fallback branches in addKart and addBody, so the row keeps its full width.
    static const Driver Nobody = {};
    const Driver& d = driver ? *driver : Nobody;
    Row row;
    addRace(row, frame, raceMs, game);
    addKart(row, d);
    addGhost(row, game);
    addSteering(row, d);
    addCamera(row, game, d);
    addBody(row, game, d);
    row.write(out, !hasNames);
    hasNames = true;
}
