// A kart's wheels: four quads that face the camera.
#pragma once
#include "core/types.h"

struct FacingQuads {
    i32 centre[4][3];  // relative to the camera, times 4
    u32 wideCentres;   // bit n set: the centre of quad n doesn't fit into 16 bits
    i16 up[4][4];
    i32 size;
};

// Calculates the vectors from each quad's centre to two of its edges, in double precision.
void Pgeo_PrepareQuadAxes(const FacingQuads& quads, int view, const i16 viewPosition[3], const void* object, bool withHeight);
// Corners: centre - a - b, centre + a - b, centre - a + b, centre + a + b. Corner k goes into `screen[order[k]]`.
void Gte_ProjectQuadCorners(const FacingQuads& quads, int quad, const i16 a[3], const i16 b[3], const u8 order[4], u32 screen[4]);
