// Numbers over the crates and fruit that still hide a location.
#pragma once
#include "game/engine/math_types.h"

struct CameraView;

void SanityNumbers_Draw();
// Over a place in the world, unless it is too near or too far.
void World_DrawLabel(const CameraView& view, const LVec3& at, const char* text);
void World_DrawLabel(const CameraView& view, const LVec3& at, u32 number);
