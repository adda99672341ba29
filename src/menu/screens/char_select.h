// The screen for the choice of racers.
#pragma once
#include "core/types.h"

struct ModelRecord;

void CharSelect_Enter();
ModelRecord* CharSelect_LoadBossModel(i32 character);  // null: the character isn't Zyrox, or the model can't be loaded
