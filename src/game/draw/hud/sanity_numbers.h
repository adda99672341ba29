// Numbers over crates and fruit that still hide a check, and other labels in the world.
#pragma once
#include "game/engine/math_types.h"

struct CameraView;

void SanityNumbers_Draw();
// Draws the text at a position in the world, or nothing if the position is too near, too far or out of view.
void World_DrawLabel(const CameraView& view, const LVec3& at, const char* text);
void World_DrawLabel(const CameraView& view, const LVec3& at, u32 number);  // shows the last three digits
