// The ram test of developers: player one is driven into every mover of a level, and a file tells what came of it (VEK_DEV_RAM).
#pragma once
#include "core/dev_race.h"
#include "game/engine/math_types.h"

struct Driver;
struct GameState;

namespace RamEvent {
inline constexpr u32 Hit = 1, Struck = 2, Pushed = 4;
}

bool RamTest_IsOpen();
void RamTest_Step(const DevRaceSettings& dev, const GameState& game, Driver& player);  // once a frame
const LVec3* RamTest_Target();                                                         // that the kart shall drive at, null for none

// Told by the movers. Their places also serve the camera tours.
void DevRam_RecordPosition(i32 mover, const LVec3& place, i32 radius);
void RamTest_NoteEvent(i32 mover, u32 events);
