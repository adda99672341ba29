/*
 * Simulates karts that drive three laps along the track's centre line, and stores each run as a
 * tape record with a stream of places directly behind it. The places are `Step` units apart, and a
 * simple model of acceleration and top speed gives the time at which the kart reaches each of
 * them.
 */
#include "ghosts.h"
#include "core/ids/character.h"
#include "game/engine/ghost_tape.h"
#include <numbers>

namespace {
constexpr double Step = 350, TicksPerSecond = 960;
constexpr i16 Marker = -4;

struct Run {
    ids::CharacterId racer;
    double speed;  // top speed, in world units a second
};
constexpr Run Runs[] = {{ids::CharacterId::Tickard, 1580}, {ids::CharacterId::Zyrox, 1700}};

void addBig(Blob& out, int value) {
    out.push_back(u8(value >> 8));
    out.push_back(u8(value));
}

// A record has 11 bytes, with the high byte first in its numbers. Positions are in steps of 8
// units. The direction keeps only its upper 8 bits, and the cast wraps negative angles: -1024
// becomes -64, stored as 192.
void addPlace(Blob& stream, const Vec& at, const Vec& next, int ticks) {
    const double yaw = std::atan2(next.x - at.x, next.z - at.z) * FullTurn / (2 * std::numbers::pi);
    stream.push_back(GhostCode::Place);
    for (const double value : {at.x, at.y, at.z}) addBig(stream, int(std::lround(value / 8)));
    addBig(stream, ticks);
    stream.push_back(u8(std::lround(yaw) >> 4));
    stream.push_back(0);
}

double ticksAt(double way, double speed) {  // ticks that a kart with the top speed `speed` needs for the way, from a standing start
    constexpr double Acceleration = 450;
    // Way until the top speed is reached: 1580 * 1580 / 900, about 2774 units for the slower
    // racer. Both formulas give the same time there, so the ticks don't jump.
    const double rolling = speed * speed / (2 * Acceleration);
    return TicksPerSecond * (way < rolling ? std::sqrt(2 * way / Acceleration) : speed / Acceleration + (way - rolling) / speed);
}

// Calculates a ghost's run of three laps, from the first row of the grid to a little beyond the finish.
void addRun(Payload& payload, const Track& track, const Run& run) {
    constexpr int Laps = 3, Beyond = 4;
    constexpr double Start = -500;
    const double length = track.line.length, finish = Laps * length;
    // The run starts before the line, and `fmod` keeps the sign of a negative distance, so a lap
    // is added first.
    const auto placeAt = [&](double distance) { return track.ground(std::fmod(distance + length, length), 0); };
    Blob stream;
    int told = 0;
    for (double distance = Start; distance < finish + Beyond * Step; distance += Step) {
        // Differences of the truncated totals keep rounding errors from adding up. The first
        // record gets 0 ticks, and the second, 350 units from a standing start, gets 1197.
        const int now = int(ticksAt(distance - Start, run.speed));
        addPlace(stream, placeAt(distance), placeAt(distance + Step), now - told);
        told = now;
    }
    GhostTape tape{};
    tape.marker = Marker;
    tape.length = u16(stream.size());
    tape.character = i16(run.racer);
    tape.endSpeed = i32(run.speed * 256 / 30);
    tape.raceTime = i32(ticksAt(finish - Start, run.speed));
    const At<GhostTape> at = payload.add(tape);
    const At<u8> first = payload.addAll(stream);
    if (first.offset != at.offset + sizeof tape) throw std::logic_error("a stream follows its tape");
}
}  // namespace

void Ghosts_Add(Payload& payload, const Track& track) {
    for (const Run& run : Runs) addRun(payload, track, run);
}
