// Fills in a primitive's vertices: precise positions and depths, and the colours. Also writes primitives to the developers' polygon dump.
#pragma once
#include "renderer/draw_split.h"

#include <span>

struct TextureWords;

// Gives the vertices what PgeoMode asks for: screen positions with fractions, and depths. xy: pointers to the positions in the packet, since the fractions are
// found by these addresses. A vertex without fractions stays on whole pixels, and then the whole primitive gets no depth.
void PreciseVertex_ApplyToPrimitive(RenderVertex* v, std::span<const u32* const> xy, float originX, float originY);
void PolyDump_SetColours(RenderVertex* v, std::span<const u32> rgb);
void PolyDump_Texture(const RenderVertex* v, int count, const TextureWords& words);
