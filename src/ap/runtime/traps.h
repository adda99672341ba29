// The traps that other players have sent to this one. Each waits for a race where it may come, warns, and then runs until its time is over or it has
// struck. The end of the race, a restart, another level, a loaded state and a lost line end what runs; what only waits goes on waiting.
#pragma once
#include "core/types.h"

void ApTrap_Arm(i32 trap);          // ids::Trap
void ApTrap_ReceiveItem(i64 item);  // nothing when it is no trap, or when the seed means another one by it

struct TrapCounts {
    i32 armed, warning, active, suspended;  // suspended ones are active, too
};
TrapCounts ApTrap_Counts();
i32 ApTrap_StuckSide();  // the only one to which the kart still steers: -1 left, 1 right, 0 both
