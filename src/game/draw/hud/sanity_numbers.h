// Numbers over crates and fruit that still hide a location.
#pragma once
#include "game/engine/math_types.h"

struct CameraView;

void SanityNumbers_Draw();
// Draws the text at a position in the world, unless that is too near or too far.
void World_DrawLabel(const CameraView& view, const LVec3& at, const char* text);
void World_DrawLabel(const CameraView& view, const LVec3& at, u32 number);
