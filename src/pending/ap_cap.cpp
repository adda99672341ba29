// No item limits a kart.
#include "game/asks/kart_limits.h"

i32 ApCap_ChainCeiling(i32, i32) { return -1; }
i32 ApCap_MainChainCeiling(i32) { return -1; }
// 15 sets the lowest four bits, so chain bits 0 to 3 all count as unlocked.
u32 ApCap_UnlockedChainMask(i32) { return 15; }
int ApCap_StepSelection(i32, i32, i32) { return 0; }
void ApCap_ApplyToKart(KartStats&) {}
int ApCap_ApplyBoost(Driver*, i32, i32, i32) { return 0; }
