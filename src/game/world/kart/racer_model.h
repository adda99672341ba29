// Checks the model file of a custom racer, which may come from a stranger.
#pragma once
#include "core/types.h"
#include <span>

// may be called on any thread
bool RacerModel_IsSound(std::span<const u8> file);
