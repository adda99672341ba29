// Small harmless things that move in a level: the start banner, flashing rings, and dripping water.
#pragma once
#include "game/engine/thread.h"

void StartBanner_Birth(Instance* banner);
void Level_EmitDrips();  // call once a frame in any level; only Loopy Drains has drips, and only with a single player

struct RingFlash {  // the flash where a kart has vanished in a warp pad
    i32 frame;
    SVec3 point;
    i16 pad;
};
static_assert(sizeof(RingFlash) == 12);

Thread* RingFlash_Birth(const SVec3& point);  // null: the pools are empty
void RingFlash_Update(Thread* thread);
