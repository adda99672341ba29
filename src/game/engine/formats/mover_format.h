// What a level tells about its movers.
#pragma once
#include "game/engine/formats/level_format.h"

namespace MoverKind {
enum Type : u16 {
    Still = 0,  // or on a path of points; may be knocked loose
    BackAndForth = 1,
    Bob = 2,
    StepTurn = 3,
    Spin = 4,
    Press = 5,
    TimedPath = 6,
    Circle = 7,
    Pendulum = 8,
    PointPath = 9,
    Pusher = 10,
    Fixed = 11,
    RidesKart = 12,
    Hidden13 = 13,  // and 15: not seen until something shows it
    Hidden15 = 15,
};
}
namespace MoverFlag {
inline constexpr u16 HitMask = 0x0007;   // HitKind for karts that it meets
inline constexpr u16 FacesWay = 0x0100;  // turns gently into the way that it goes
inline constexpr u16 Rolls = 0x0200, Scripted = 0x0800, Shown = 0x2000, NoTurn = 0x8000;
inline constexpr u16 KeepsRotation = FacesWay | Rolls | NoTurn;  // no spin
}  // namespace MoverFlag
inline constexpr u32 MoverDefStatic = 0x40000000u;  // InstanceDef::flags: goes with the moving one of the same index

struct MoverDescription {
    u16 kind, flags;
    u16 period, hold, phase, spare10;  // ticks
    SVec3 rest, axisA, axisB;          // rest: added to the level's place
    u16 spare30;
};
static_assert(sizeof(MoverDescription) == 32);

struct MoverPoint {
    SVec3 position;
    u16 time;   // in units of the path
    u16 flags;  // 0x8000 hidden here
    u8 lap;     // waits until the leader has begun this lap, 0 goes on
    u8 radius;  // x 16: waits while a kart is so near, 0 goes on
};
static_assert(sizeof(MoverPoint) == 12);
struct MoverPath {
    u16 count, endMode;   // 0 round, 1 back and forth, else it stops
    u16 unit, loopPoint;  // ms of a time unit; where a timed path goes on
    u16 lapStep, spin;    // laps that a round adds to the points' laps; angle a second
    i16 radius, spare14;  // of what rolls, 0: 64
    ConsolePtr<MoverPoint> points;
};
static_assert(sizeof(MoverPath) == 20);

struct MoverParameters {    // 4096 = 1.0
    i32 amplitude, speed;   // units or angle; units a second
    i32 backSpeed, radius;  // radius: of contact with karts, 0 none
    i32 driver;             // whom it rides
    ConsolePtr<MoverPath> path;
    i32 spare[2];
};
static_assert(sizeof(MoverParameters) == 32);

struct MoverEntry {  // the level has one for each index
    ConsolePtr<MoverDescription> description;
    ConsolePtr<MoverParameters> parameters;
};
struct MoverTable {
    u32 count;
    ConsolePtr<MoverEntry> entries;
};
