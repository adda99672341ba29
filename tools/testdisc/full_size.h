// Levels, textures and samples as large as those of the game's own disc: what is missing is filled up.
#pragma once
#include "payload.h"

void FullSize_Levels(Blob& archive);
void FullSize_Sounds(Blob& archive);
