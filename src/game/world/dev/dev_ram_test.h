// Drives player one into a level's movers and writes down what happens, for developers.
#pragma once
#include "core/dev_race.h"
#include "game/engine/math_types.h"

struct Driver;
struct GameState;

namespace RamEvent {
inline constexpr u32 Hit = 1, Struck = 2, Pushed = 4;
}

bool RamTest_IsOpen();
void RamTest_Step(const DevRaceSettings& dev, const GameState& game, Driver& player);  // call in each frame of a race while the clock runs
const LVec3* RamTest_Target();                                                         // null: no target

// Called by the movers. The camera tours of dev_camera.h use the positions, too.
void DevRam_RecordPosition(i32 mover, const LVec3& place, i32 radius);
void RamTest_NoteEvent(i32 mover, u32 events);
