// Rings of light: upright quads in a circle around a place, bright below and dark above.
#pragma once
#include "game/engine/math_types.h"

struct CameraView;
struct IconEntry;

struct LightBand {
    LVec3 centre;  // of its lower edge
    i32 radius, height;
    i32 from, step;  // angles of 4096 to the full turn: where it begins, and how wide a quad is
    i32 quads;
    u32 lower, upper;                    // colours
    const IconEntry* picture = nullptr;  // on every quad
};
void LightBand_Draw(const LightBand& band, const CameraView& view);  // Gte_LoadViewRotation comes first
void LightBand_DrawInAllViews(const LightBand& band);
