// The effects of traps: functions that trap_table.cpp names.
#pragma once
#include "ap/runtime/trap_table.h"

void Trap_KeepUsf(TrapRun& run, const TrapMoment& moment);
void Trap_KeepBoost(TrapRun& run, const TrapMoment& moment);
void Trap_Jump(TrapRun& run, const TrapMoment& moment);
void Trap_ChooseSide(TrapRun& run, const TrapMoment& moment);  // stores in run.memory the only direction in which the kart still steers: -1 left, 1 right

void Trap_TakeFruit(TrapRun& run, const TrapMoment& moment);
void Trap_LeakFruit(TrapRun& run, const TrapMoment& moment);
void Trap_Reroll(TrapRun& run, const TrapMoment& moment);  // run.memory: the replaced weapon + 1, so that the roulette can avoid this weapon
void Trap_AwaitUse(TrapRun& run, const TrapMoment& moment);

void Trap_Flatten(TrapRun& run, const TrapMoment& moment);
void Trap_BlowUp(TrapRun& run, const TrapMoment& moment);
void Trap_Poison(TrapRun& run, const TrapMoment& moment);
void Trap_ClockOut(TrapRun& run, const TrapMoment& moment);
void Trap_LaunchWarpBall(TrapRun& run, const TrapMoment& moment);
