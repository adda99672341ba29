// Custom tracks bring no music.
#include "game/engine/custom_music.h"

bool CustomMusic_ReadSectors(void*, u32, u32) { return false; }
