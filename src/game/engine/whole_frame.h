// At 60 frames a second the game's frames come in pairs: what has steps of 1/30 s takes one in the second of them.
#pragma once
#include "game/engine/game_globals.h"

inline bool isWholeFrame() { return !fps60Mode || (Game().frameCount & 1); }
