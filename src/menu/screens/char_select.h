// The screen for the choice of racers.
#pragma once
#include "core/types.h"

struct ModelRecord;

void CharSelect_Enter();
ModelRecord* CharSelect_LoadModel(i32 character);  // for racers that the loaded pack lacks; null: the model can't be loaded
