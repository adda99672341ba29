// For steps that last 1/30 s: at 60 frames a second every other frame takes such a step.
#pragma once
#include "game/engine/game_globals.h"

inline bool isWholeFrame() { return !fps60Mode || (Game().frameCount & 1); }
