// The screen on which each player picks a racer.
#pragma once
#include "core/types.h"

struct ModelRecord;

void CharSelect_Enter();
ModelRecord* CharSelect_LoadBossModel(i32 character);  // the final boss's model; null for any other racer, and if it can't be loaded
