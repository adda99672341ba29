// Traps that the player has received as items. Usually a trap waits until it may start, shows a warning, and then runs.
#pragma once
#include "core/types.h"

void ApTrap_Arm(i32 trap);          // trap: a value of ids::Trap
void ApTrap_ReceiveItem(i64 item);  // does nothing if the item is no trap, or if the seed doesn't allow this trap

struct TrapCounts {
    i32 armed, warning, active, suspended;  // suspended: active traps that pause while the player can't drive
};
TrapCounts ApTrap_Counts();
i32 ApTrap_StuckSide();  // direction in which the kart still steers: -1 left, 1 right, 0 both
