// The game is silent yet.
#include "game/engine/sound.h"

u32 Sound_PlayEffect(u32, u32, u32) { return 0; }
