// No reward has a location behind it.
#include "game/asks/checks.h"

void ApCheck_TryUnlockRewardBit(i32) {}
bool ApCheck_IsRewardOpen(i32) { return true; }
