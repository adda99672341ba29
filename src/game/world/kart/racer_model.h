// Whether a file of a stranger is the model of a racer.
#pragma once
#include "core/types.h"
#include <span>

bool RacerModel_IsSound(std::span<const u8> file);  // any thread may ask
