// Effects of the game.
#pragma once
#include "core/types.h"

// word: volume in bits 16-23, pitch 8-15 (128 as it is), balance 0-7 (128 centre), bit 31 echo. mode: 1 starts it anew, 2 only when it is silent.
u32 Sound_PlayEffect(u32 id, u32 mode, u32 word);  // its handle, 0 none
