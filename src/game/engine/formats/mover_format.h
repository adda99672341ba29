// How a level file describes its movers, the objects that travel, swing or turn.
#pragma once
#include "game/engine/formats/level_format.h"

namespace MoverKind {
enum Type : u16 {
    Still = 0,  // follows a path of points if the mover has one; a kart may knock the mover loose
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
    Hidden13 = 13,
    Hidden15 = 15,
};
}
namespace MoverFlag {
inline constexpr u16 HitMask = 0x0007;   // HitKind for karts that touch the mover, 0 none
inline constexpr u16 FacesWay = 0x0100;  // the mover turns gently into the direction of its movement
inline constexpr u16 Rolls = 0x0200, Scripted = 0x0800, Shown = 0x2000, NoTurn = 0x8000;
inline constexpr u16 KeepsRotation = FacesWay | Rolls | NoTurn;  // these movers ignore MoverPath::spin, and aren't turned abruptly on a timed path
}  // namespace MoverFlag
// bit of InstanceDef::flags: the object moves along with the mover that has the same InstanceDef::moverIndex
inline constexpr u32 MoverDefStatic = 0x40000000u;

struct MoverDescription {
    u16 kind, flags;
    // ticks, 960 a second; hold: time in each period at which a mover of the kind MoverKind::Press begins to return; phase: shifts the period
    u16 period, hold, phase, spare10;
    SVec3 rest, axisA, axisB;  // rest: added to the position in the level; axisA, axisB: direction and length of the movement
    u16 spare30;
};
static_assert(sizeof(MoverDescription) == 32);

struct MoverPoint {
    SVec3 position;
    u16 time;   // time at which a timed path reaches this point, in units of MoverPath::unit
    u16 flags;  // 0x8000: on a timed path, the mover is hidden from this point to the next
    u8 lap;     // on a timed path, the mover waits here until the leading kart has begun this lap; 0: no waiting
    u8 radius;  // distance / 16: on a timed path, the mover waits here while a kart is this near; 0: no waiting
};
static_assert(sizeof(MoverPoint) == 12);
struct MoverPath {
    u16 count, endMode;   // endMode, for paths without times: 0 the mover goes round, 1 back and forth, else the mover stops at the end
    u16 unit, loopPoint;  // milliseconds of a time unit; point at which a timed path starts again
    u16 lapStep, spin;    // laps that each round adds to MoverPoint::lap; angle that the mover turns in a second
    i16 radius, spare14;  // radius of a rolling mover, 0: 64
    ConsolePtr<MoverPoint> points;
};
static_assert(sizeof(MoverPath) == 20);

struct MoverParameters {
    // The meaning of `amplitude` depends on the kind of mover: angle of a pendulum, strength of a pusher, or height up to which a spinning mover carries karts
    // along. For movements along the axes it is a factor, where 4096 or 0 stands for 1.0.
    i32 amplitude, speed;   // speed: units a second x 4096
    i32 backSpeed, radius;  // backSpeed: speed on the way back, 0: the same. radius: size of the mover for hits, pushes and rides, 0: none of these
    i32 driver;             // for MoverKind::RidesKart: seat of the player whose kart carries the mover
    ConsolePtr<MoverPath> path;
    i32 spare[2];
};
static_assert(sizeof(MoverParameters) == 32);

struct MoverEntry {  // data of one mover; the entry's number in the table is the mover's InstanceDef::moverIndex
    ConsolePtr<MoverDescription> description;
    ConsolePtr<MoverParameters> parameters;
};
struct MoverTable {
    u32 count;
    ConsolePtr<MoverEntry> entries;
};
