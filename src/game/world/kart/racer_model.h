// Checks the model file of a custom racer, which may come from a stranger, before the game uses the model.
#pragma once
#include "core/types.h"
#include <span>

// true: the file holds a sound model; the game still has to check the copy that it places in memory. May be called on any thread
bool RacerModel_IsSound(std::span<const u8> file);
