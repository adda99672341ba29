// Sounds that come from an object: quieter with the distance to the nearest view, and from the side on which it lies.
#pragma once
#include "core/types.h"

struct CameraView;
struct Instance;

u32 Sound_WordAtInstance(const Instance& instance, i32 volume = 255, i32 pitch = 128);  // 0 when no view is near
u32 Sound_PlayAtInstance(i32 id, const Instance& instance);                             // the handle; 0 also when no view is near
void Sound_UpdateAtInstance(u32* slot, i32 id, const Instance& instance);               // a loop, every frame; -1 ends it
i32 Sound_BalanceInView(const CameraView& view, const Instance& instance);
i32 Sound_DistanceToView(const CameraView& view, const Instance& instance);
