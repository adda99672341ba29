// Sounds of objects, as heard in the nearest player's view.
#pragma once
#include "core/types.h"

struct CameraView;
struct Instance;

// returns a word for `Sound_PlayEffect`; 0: no view is near
u32 Sound_WordAtInstance(const Instance& instance, i32 volume = 255, i32 pitch = 128);
u32 Sound_PlayAtInstance(i32 id, const Instance& instance);  // returns the handle; 0 if no view is near or the sound can't play
// Plays a loop. Call in every frame; `slot` keeps the loop's handle, and id -1 ends the loop.
void Sound_UpdateAtInstance(u32* slot, i32 id, const Instance& instance);
i32 Sound_BalanceInView(const CameraView& view, const Instance& instance);
i32 Sound_DistanceToView(const CameraView& view, const Instance& instance);
