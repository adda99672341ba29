// Movers: objects of a level that travel, swing, turn or fall by a description in the level, and carry or hit karts on their way.
// Unlike the rest of the race they calculate in floating point, but only by what is the same on every machine: the game's own sine, and roots.
// Positions stay whole numbers and angles 4096 a turn.
#pragma once
#include "game/engine/formats/mover_format.h"
#include "game/engine/thread.h"

struct Driver;

inline constexpr int MoverCount = 512;  // indices that are registered; a mover beyond them moves all the same

struct Mover {  // object of the "mover" thread
    i32 index;
    LVec3 rest;       // place in the level
    i32 clock;        // ticks, 960 a second
    i32 pathTime;     // ms into a timed path
    i32 point;        // of the path, passed last
    i32 cycles;       // times round the path
    float progress;   // units from that point
    float speed[2];   // forth and back, units a second
    i32 turned;       // angle x 256 of a mover that spins
    i32 direction;    // 1 or -1 along the path
    float facing[2];  // x and z of its way, for one that turns into it
};
static_assert(sizeof(Mover) <= 60);

void Movers_ResetLevel(const InstanceDef* definitions, i32 count);  // before a level's instances are born
void Mover_Birth(Instance* instance);                               // of a definition with the tag "CMov"
void Movers_Update(Thread* thread);

// Every other instance of the same index goes where this one is.
void Mover_CopyToSiblings(const Instance& mover, const Mover& state, const Matrix& matrix);
void Mover_LogEvent(const Mover& mover, const MoverDescription& description, i32 slot, const Instance& kart, const char* label);
