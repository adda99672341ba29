// Checks whether a file from a stranger is the model of a racer.
#pragma once
#include "core/types.h"
#include <span>

bool RacerModel_IsSound(std::span<const u8> file);  // may be called on any thread
