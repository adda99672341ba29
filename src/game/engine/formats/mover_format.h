// How a level file describes movers: objects that travel, swing or turn.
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
inline constexpr u16 HitMask = 0x0007;   // HitKind for karts that touch the mover; 0: none
inline constexpr u16 FacesWay = 0x0100;  // a mover on a path turns gently into the direction of its movement
inline constexpr u16 Rolls = 0x0200, Scripted = 0x0800, Shown = 0x2000, NoTurn = 0x8000;
inline constexpr u16 KeepsRotation = FacesWay | Rolls | NoTurn;  // these movers ignore MoverPath::spin
}  // namespace MoverFlag
// bit of InstanceDef::flags: the object moves along with the mover that has the same InstanceDef::moverIndex
inline constexpr u32 MoverDefStatic = 0x40000000u;

struct MoverDescription {
    u16 kind, flags;
    // ticks; hold: when a mover of the kind MoverKind::Press begins to return; phase: shifts the period
    u16 period, hold, phase, spare10;
    SVec3 rest, axisA, axisB;  // rest: added to the position in the level; axisA, axisB: direction and length of the movement
    u16 spare30;
};
static_assert(sizeof(MoverDescription) == 32);

struct MoverPoint {
    SVec3 position;
    u16 time;   // when a timed path reaches this point, in units of MoverPath::unit
    u16 flags;  // 0x8000: on a timed path, the mover is hidden until the next point
    u8 lap;     // on a timed path, the mover waits here for the leading kart to begin this lap; 0: no waiting
    u8 radius;  // distance / 16: on a timed path, the mover waits here while a kart is this near; 0: no waiting
};
static_assert(sizeof(MoverPoint) == 12);
struct MoverPath {
    u16 count, endMode;   // endMode, for paths without times: 0 the mover goes round, 1 back and forth, else the mover stops at the end
    u16 unit, loopPoint;  // unit: its length in ms, for `MoverPoint::time`; loopPoint: where a timed path starts again
    u16 lapStep, spin;    // for timed paths; lapStep: added to MoverPoint::lap in each round; spin: angle that the mover turns in a second
    i16 radius, spare14;  // radius of a rolling mover; 0 stands for 64
    ConsolePtr<MoverPoint> points;
};
static_assert(sizeof(MoverPath) == 20);

struct MoverParameters {
    // amplitude: angle of a pendulum, strength of a pusher, or height (at least 128) up to which a spinning mover carries karts. For movements along the axes:
    // a factor, 4096 or 0 for 1.0.
    i32 amplitude, speed;  // speed: units a second x 4096
    // backSpeed: on the way back, 0: like `speed`; radius: reach of the mover's hits, of a MoverKind::Pusher, and of a MoverKind::Spin that carries karts
    i32 backSpeed, radius;
    i32 driver;  // for MoverKind::RidesKart: seat of the player whose kart carries the mover
    ConsolePtr<MoverPath> path;
    i32 spare[2];
};
static_assert(sizeof(MoverParameters) == 32);

struct MoverEntry {  // the entry's number in the table is the mover's InstanceDef::moverIndex
    ConsolePtr<MoverDescription> description;
    ConsolePtr<MoverParameters> parameters;
};
struct MoverTable {
    u32 count;
    ConsolePtr<MoverEntry> entries;
};
