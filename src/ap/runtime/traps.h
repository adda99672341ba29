// Traps that the player has received as items. Each waits until it may start, shows a warning, and then runs until its time is over or it has struck. The end
// of the race, a restart, another level, a loaded state and a lost connection end running traps. Waiting traps go on waiting, but a new connection drops them.
#pragma once
#include "core/types.h"

void ApTrap_Arm(i32 trap);          // adds a waiting trap, which starts as soon as it may; trap: a value of ids::Trap
void ApTrap_ReceiveItem(i64 item);  // does nothing if the item is no trap, or if the seed doesn't allow this trap

struct TrapCounts {
    i32 armed, warning, active, suspended;  // suspended: active traps that pause while the player can't drive; `active` includes these
};
TrapCounts ApTrap_Counts();
i32 ApTrap_StuckSide();  // the only direction in which the kart still steers: -1 left, 1 right, 0 both
