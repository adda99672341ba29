// Movers: objects of a level that travel, swing, turn or fall.
#pragma once
#include "game/engine/formats/mover_format.h"
#include "game/engine/thread.h"

struct Driver;

inline constexpr int MoverCount = 512;  // movers from this index on have no record and no effects

struct Mover {
    i32 index;
    LVec3 rest;       // place in the level, plus MoverDescription::rest
    i32 clock;        // ticks (960 a second) for which the mover has moved; timed paths use `pathTime`
    i32 pathTime;     // position in a timed path, in milliseconds
    i32 point;        // last point of the path that was passed
    i32 cycles;       // completed rounds of a timed path
    float progress;   // distance from `point`, in world units
    float speed[2];   // forward and backward, in units a second
    i32 turned;       // angle x 256 of a mover that rolls or turns on a timed path
    i32 direction;    // along the path: 1 forwards, -1 backwards
    float facing[2];  // x and z of the mover's direction
};
static_assert(sizeof(Mover) <= 60);

// call before the level's instances are created
void Movers_ResetLevel(const InstanceDef* definitions, i32 count);
void Mover_Birth(Instance* instance);  // for an instance whose definition has the tag "CMov"
void Movers_Update(Thread* thread);

// Moves and hides the objects that belong to the mover (MoverDefStatic) together with the mover, and turns these objects.
void Mover_CopyToSiblings(const Instance& mover, const Mover& state, const Matrix& matrix);
void Mover_LogEvent(const Mover& mover, const MoverDescription& description, i32 slot, const Instance& instance, const char* label);
