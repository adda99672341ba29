#include "psx/gpu/widescreen.h"

#include "renderer/renderer.h"

#include <algorithm>
#include <iterator>

namespace {
struct WideMode {
    i32 perMille;
    int width, height;
};
constexpr WideMode Modes[] = {{1000, 4, 3}, {750, 16, 9}, {833, 16, 10}, {563, 64, 27}};

const WideMode& mode() {
    const auto aspect = unsigned(g_rendererOptions.aspect);
    return Modes[aspect < std::size(Modes) ? aspect : 0];
}
}  // namespace

i32 Widescreen_Factor2048() { return mode().perMille * 2048 / 1000; }
i32 Widescreen_UnscaleX(i32 x) { return (x & 0x1FFFFF) * 2048 / Widescreen_Factor2048(); }

bool Widescreen_AspectRatio(int& width, int& height) {
    if (&mode() == Modes) return false;
    width = mode().width;
    height = mode().height;
    return true;
}

void Rect_FitAspect(int& width, int& height, int a, int b) {
    const i64 fullWidth = width, fullHeight = height;
    if (fullWidth * b / a <= fullHeight)
        height = int(fullWidth * b / a);
    else
        width = int(fullHeight * a / b);
    width = std::max(width, 1);
    height = std::max(height, 1);
}

i32 Widescreen_ScaleAbout(i32 x, i32 anchor) { return anchor + (x - anchor) * mode().perMille / 1000; }

void Widescreen_SquashQuadX(i16 (&x)[4], i32 anchor) {
    for (i16& corner : x) corner = i16(Widescreen_ScaleAbout(corner, anchor));
}

void Widescreen_NarrowQuad(i16 (&x)[4]) {
    const i32 shift = (1000 - mode().perMille) * (x[1] - x[0]) / 2000;
    for (int i = 0; i < 4; ++i) x[i] = i16(x[i] + (i & 1 ? -shift : shift));
}
