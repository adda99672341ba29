// At 60 frames a second the game's frames come in pairs. Steps of 1/30 s are taken in the second frame of each pair.
#pragma once
#include "game/engine/game_globals.h"

inline bool isWholeFrame() { return !fps60Mode || (Game().frameCount & 1); }
