// Adds unused data to levels, textures and samples, since those on a player's disc may be much larger.
#pragma once
#include "payload.h"

void FullSize_Levels(Blob& archive);
void FullSize_Sounds(Blob& archive);
