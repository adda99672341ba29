// No reward has a location behind it.
#include "ap/runtime/ap_check.h"

void ApCheck_TryUnlockRewardBit(i32) {}
bool ApCheck_IsRewardOpen(i32) { return true; }
