// What traps do to the kart of the first player, one function for each step of trap_table.cpp. They wait until the kart can be struck.
#pragma once
#include "ap/runtime/trap_table.h"

void Trap_KeepUsf(TrapRun& run, const TrapMoment& moment);
void Trap_KeepBoost(TrapRun& run, const TrapMoment& moment);
void Trap_Jump(TrapRun& run, const TrapMoment& moment);
void Trap_ChooseSide(TrapRun& run, const TrapMoment& moment);  // run.memory: the only one to which the kart still steers, -1 left, 1 right

void Trap_TakeFruit(TrapRun& run, const TrapMoment& moment);
void Trap_LeakFruit(TrapRun& run, const TrapMoment& moment);
void Trap_Reroll(TrapRun& run, const TrapMoment& moment);  // run.memory: the weapon that it was, from 1
void Trap_AwaitUse(TrapRun& run, const TrapMoment& moment);

void Trap_Flatten(TrapRun& run, const TrapMoment& moment);
void Trap_BlowUp(TrapRun& run, const TrapMoment& moment);
void Trap_Poison(TrapRun& run, const TrapMoment& moment);
void Trap_ClockOut(TrapRun& run, const TrapMoment& moment);
void Trap_LaunchWarpBall(TrapRun& run, const TrapMoment& moment);
