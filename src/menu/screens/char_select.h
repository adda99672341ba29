// The screen on which each player picks a racer.
#pragma once
#include "core/types.h"

struct ModelRecord;

void CharSelect_Enter();
ModelRecord* CharSelect_LoadBossModel(i32 character);  // the final boss's model from its own file; null for any other racer, and if the file can't be used
