// What a save state holds of the machine beside the game's memory: sound processor, pads and video memory.
#pragma once
#include "core/digest.h"

bool NativeState_Restore(Bytes block);  // refused as a whole when anything about its layout is wrong
