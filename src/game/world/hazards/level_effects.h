// Small things that move in a level and hurt nobody: the start banner, rings that flash up, and water that drips from the pipes.
#pragma once
#include "game/engine/thread.h"

void StartBanner_Birth(Instance* banner);
void Level_EmitDrips();  // once a frame

struct RingFlash {  // a ring that flashes up where something happened
    i32 frame;
    SVec3 point;
    i16 pad;
};
static_assert(sizeof(RingFlash) == 12);

Thread* RingFlash_Birth(const SVec3& point);  // null when the pools are empty
void RingFlash_Update(Thread* thread);
