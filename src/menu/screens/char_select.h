// Where each player picks his racer, who turns in a window of his own.
#pragma once
#include "core/types.h"

struct ModelRecord;

void CharSelect_Enter();
ModelRecord* CharSelect_LoadBossModel(i32 character);  // of the final boss, who is in no pack; null when he can't be had
