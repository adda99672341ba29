// Movers: objects that travel, swing, turn or fall as the level describes it, and carry or hit karts on their way. They calculate in floating point, but only
// with operations that are the same on every machine.
#pragma once
#include "game/engine/formats/mover_format.h"
#include "game/engine/thread.h"

struct Driver;

inline constexpr int MoverCount = 512;  // a mover with this or a higher index moves, too, but has no record and no effects

struct Mover {  // object of a mover's thread
    i32 index;
    LVec3 rest;       // place in the level, plus MoverDescription::rest
    i32 clock;        // ticks (960 a second) for which the mover has moved; timed paths use `pathTime`
    i32 pathTime;     // position in a timed path, in milliseconds
    i32 point;        // last point of the path that was passed
    i32 cycles;       // completed rounds of a timed path
    float progress;   // distance from `point`, in world units
    float speed[2];   // forward and backward, in units a second
    i32 turned;       // angle x 256 of a mover that rolls or turns on a timed path
    i32 direction;    // 1 forwards along the path, -1 backwards
    float facing[2];  // x and z of the direction in which a mover with MoverFlag::FacesWay points
};
static_assert(sizeof(Mover) <= 60);

// makes the tables for the level's movers (Mover_Tables); call before the instances are created
void Movers_ResetLevel(const InstanceDef* definitions, i32 count);
void Mover_Birth(Instance* instance);  // call for an instance whose definition has the tag "CMov"
void Movers_Update(Thread* thread);

// Moves, turns and hides the objects that belong to the mover (MoverDefStatic) together with the mover.
void Mover_CopyToSiblings(const Instance& mover, const Mover& state, const Matrix& matrix);
void Mover_LogEvent(const Mover& mover, const MoverDescription& description, i32 slot, const Instance& instance, const char* label);
