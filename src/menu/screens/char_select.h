// Each player picks a racer, who turns in a window of the player's own.
#pragma once
#include "core/types.h"

struct ModelRecord;

void CharSelect_Enter();
ModelRecord* CharSelect_LoadBossModel(i32 character);  // for the final boss, who is in no pack; null for others, and after a failure
