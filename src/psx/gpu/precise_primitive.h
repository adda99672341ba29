// Fills in a primitive's precise positions, depths and colours, and writes the developers' polygon dump.
#pragma once
#include "renderer/draw_split.h"

#include <span>

struct TextureWords;

// `xy`: pointers into the packet, since precise positions are found by address. A vertex without a precise position leaves the whole primitive without depth.
void PreciseVertex_ApplyToPrimitive(RenderVertex* v, std::span<const u32* const> xy, float originX, float originY);
void PolyDump_SetColours(RenderVertex* v, std::span<const u32> rgb);
void PolyDump_Texture(const RenderVertex* v, int count, const TextureWords& words);
