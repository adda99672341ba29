// Sounds of objects. The nearest player's view decides how loud an object sounds, and from which side.
#pragma once
#include "core/types.h"

struct CameraView;
struct Instance;

// volume, pitch, balance and echo in one word, as Sound_PlayEffect needs them; 0 if no view is near
u32 Sound_WordAtInstance(const Instance& instance, i32 volume = 255, i32 pitch = 128);
u32 Sound_PlayAtInstance(i32 id, const Instance& instance);  // returns the handle; 0 if no view is near or the sound can't play
// Plays a loop. Call in every frame; `slot` keeps the loop's handle, and id -1 ends the loop.
void Sound_UpdateAtInstance(u32* slot, i32 id, const Instance& instance);
i32 Sound_BalanceInView(const CameraView& view, const Instance& instance);
i32 Sound_DistanceToView(const CameraView& view, const Instance& instance);
