// Volumes, stereo, and whose pad shakes.
#pragma once
#include "core/types.h"

void SoundPage_Open();
bool SoundPage_Frame(u32 tapped);  // buttons of the first player; true when the page was left
