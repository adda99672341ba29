// The screen on which each player picks a racer.
#pragma once
#include "core/types.h"

struct ModelRecord;

void CharSelect_Enter();
ModelRecord* CharSelect_LoadBossModel(i32 character);  // model of the final boss, which no model pack has; null for other racers, and after a failure
