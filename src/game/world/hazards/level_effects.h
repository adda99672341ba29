// Small things that move in a level and hurt nobody: the start banner, and water that drips from the pipes.
#pragma once
#include "game/engine/thread.h"

void StartBanner_Birth(Instance* banner);
void Level_EmitDrips();  // once a frame
