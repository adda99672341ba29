// Makes levels, textures and samples as large as on the game's own disc, by adding data.
#pragma once
#include "payload.h"

void FullSize_Levels(Blob& archive);
void FullSize_Sounds(Blob& archive);
