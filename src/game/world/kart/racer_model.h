// Checks the model file of a custom racer, which may come from a stranger, before the game uses the model.
#pragma once
#include "core/types.h"
#include <span>

bool RacerModel_IsSound(std::span<const u8> file);  // true: the file holds a model that the game can show safely. May be called on any thread
