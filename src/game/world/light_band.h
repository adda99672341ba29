// Rings of light: upright quads in a circle or in a part of one.
#pragma once
#include "game/engine/math_types.h"

struct CameraView;
struct IconEntry;

struct LightBand {
    LVec3 centre;  // middle of the circle, at the height of the quads' lower edges
    i32 radius, height;
    i32 from, step;  // from: angle of the first quad; step: width of a quad; 4096 is a full turn
    i32 quads;
    u32 lower, upper;                    // colours of the lower and the upper edge, 0xBBGGRR; they are added to the picture behind, so black is invisible
    const IconEntry* picture = nullptr;  // texture of each quad; null: plain colours
};
void LightBand_Draw(const LightBand& band, const CameraView& view);  // call `Gte_LoadViewRotation` for `view` first
void LightBand_DrawInAllViews(const LightBand& band);
