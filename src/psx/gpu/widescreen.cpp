/*
 * Scales widths by the ratio of a 4:3 picture to the current one, in whole thousandths, about an
 * anchor or about a quad's middle.
 */
#include "psx/gpu/widescreen.h"

#include "renderer/renderer.h"

#include <algorithm>
#include <iterator>

static i32 perMille() {  // 1000 in a 4:3 picture, 750 in 16:9
    const auto aspect = unsigned(g_rendererOptions.aspect);
    const PictureShape& shape = PictureShapes[aspect < std::size(PictureShapes) ? aspect : 0];
    return (4000 * shape.height + 3 * shape.width / 2) / (3 * shape.width);
}

i32 Widescreen_Factor2048() { return perMille() * 2048 / 1000; }

i32 Widescreen_ScaleAbout(i32 x, i32 anchor) { return anchor + (x - anchor) * perMille() / 1000; }

void Widescreen_SquashQuadX(i16 (&x)[4], i32 anchor) {
    for (i16& corner : x) corner = i16(Widescreen_ScaleAbout(corner, anchor));
}

void Widescreen_NarrowQuad(i16 (&x)[4]) {
    // Half of the width to lose: at 750 and width 80, each side moves in by 10, which leaves 60.
    const i32 shift = (1000 - perMille()) * (x[1] - x[0]) / 2000;
    for (int i = 0; i < 4; ++i) x[i] = i16(x[i] + (i & 1 ? -shift : shift));
}
