// Rings of light: upright quads in a circle, bright at the bottom and dark at the top.
#pragma once
#include "game/engine/math_types.h"

struct CameraView;
struct IconEntry;

struct LightBand {
    LVec3 centre;  // centre of the lower edge
    i32 radius, height;
    i32 from, step;  // first angle and width of a quad; 4096 is a full turn
    i32 quads;
    u32 lower, upper;                    // colours
    const IconEntry* picture = nullptr;  // texture for every quad
};
void LightBand_Draw(const LightBand& band, const CameraView& view);  // call Gte_LoadViewRotation first
void LightBand_DrawInAllViews(const LightBand& band);
