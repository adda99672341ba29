// Adds unused data to levels, textures and samples, so that they are about as large as on the game's own disc.
#pragma once
#include "payload.h"

void FullSize_Levels(Blob& archive);
void FullSize_Sounds(Blob& archive);
