// GLSL of the screen and colour filters. SCREEN_FILTER and COLOUR_FILTER, defined before this text, choose the filters.
#include "renderer/shader.h"

// Both shader stages share this text, and the text before it must supply fragColor. SharpCoord
// relies on linear filtering: at 4 output pixels per texel, `region` is 0.375, so only the outer
// eighth on each side of a texel blends with its neighbour. Scanline filters calculate with
// squared colours as an estimate of linear light, so a square root must follow; Crt takes it
// itself, while main does for filter 4. Beam divides by its width times the root of 2 pi, so a
// wider line spreads its light without gaining any. Strength fades scanlines out from 2.5 down to
// 1.5 output rows per line.
const char* const kScreenFilterBody = R"(
#ifdef VERTEX
attribute vec2 a_position;
varying vec2 v_uv;
void main() {
    v_uv = a_position * 0.5 + 0.5;
    gl_Position = vec4(a_position, 0.0, 1.0);
}
#else
varying vec2 v_uv;
uniform sampler2D s_texture;
uniform vec2 sourceSize;   // size of the texture
uniform vec2 logicalSize;  // size of the console's picture
uniform vec2 outputSize;   // size of the picture in the window

vec3 Daltonize(vec3 c, vec3 r, vec3 g, vec3 b) {
    vec3 lin = c * c;
    vec3 lost = lin - vec3(dot(r, lin), dot(g, lin), dot(b, lin));
    lin += vec3(0.0, 0.7 * lost.r + lost.g, 0.7 * lost.r + lost.b);
    return sqrt(clamp(lin, 0.0, 1.0));
}

vec3 Colour(vec3 c, vec2 uv) {
#if COLOUR_FILTER == 1
    return vec3(dot(c, vec3(0.2126, 0.7152, 0.0722)));
#elif COLOUR_FILTER == 2
    return min(vec3(dot(c, vec3(0.393, 0.769, 0.189)), dot(c, vec3(0.349, 0.686, 0.168)), dot(c, vec3(0.272, 0.534, 0.131))), 1.0);
#elif COLOUR_FILTER == 3
    return 1.0 - c;
#elif COLOUR_FILTER == 4
    return c * mix(1.0, 0.35, smoothstep(0.3, 0.75, distance(uv, vec2(0.5))));
#elif COLOUR_FILTER == 5
    return Daltonize(c, vec3(0.152286, 1.052583, -0.204868), vec3(0.114503, 0.786281, 0.099216), vec3(-0.003882, -0.048116, 1.051998));
#elif COLOUR_FILTER == 6
    return Daltonize(c, vec3(0.367322, 0.860646, -0.227968), vec3(0.280085, 0.672501, 0.047413), vec3(-0.011820, 0.042940, 0.968881));
#else
    return c;
#endif
}

vec3 Fetch(vec2 uv) { return Colour(texture2D(s_texture, uv).rgb, uv); }

vec2 SharpCoord(vec2 uv, vec2 grid) {  // whole texels, with a soft border one pixel wide
    vec2 texel = uv * grid;
    vec2 scale = max(floor(outputSize / grid), 1.0);
    vec2 d = texel - floor(texel) - 0.5;
    vec2 region = 0.5 - 0.5 / scale;
    vec2 f = (d - clamp(d, -region, region)) * scale + 0.5;
    return (floor(texel) + f) / grid;
}

#if SCREEN_FILTER == 3
float Luma(vec3 c) { return dot(c, vec3(0.299, 0.587, 0.114)); }

vec3 Fxaa(vec2 uv) {
    vec2 px = 1.0 / sourceSize;
    float nw = Luma(Fetch(uv + vec2(-1.0, 1.0) * px)), ne = Luma(Fetch(uv + px));
    float sw = Luma(Fetch(uv - px)), se = Luma(Fetch(uv + vec2(1.0, -1.0) * px)), m = Luma(Fetch(uv));
    vec2 dir = vec2((sw + se) - (nw + ne), (ne + se) - (nw + sw));
    float reduce = max((nw + ne + sw + se) * 0.25 / 8.0, 1.0 / 128.0);
    dir = clamp(dir / (min(abs(dir.x), abs(dir.y)) + reduce), -8.0, 8.0) * px;
    vec3 narrow = (Fetch(uv + dir * (1.0 / 3.0 - 0.5)) + Fetch(uv + dir * (2.0 / 3.0 - 0.5))) * 0.5;
    vec3 wide = narrow * 0.5 + (Fetch(uv - dir * 0.5) + Fetch(uv + dir * 0.5)) * 0.25;
    float l = Luma(wide);
    float low = min(m, min(min(nw, ne), min(sw, se))), high = max(m, max(max(nw, ne), max(sw, se)));
    return l < low || l > high ? narrow : wide;
}
#endif

#if SCREEN_FILTER == 4 || SCREEN_FILTER == 5
vec3 FetchRaster(vec2 uv, float row) {
    float y = row / logicalSize.y;
#if SCREEN_FILTER == 4
    return Fetch(vec2(SharpCoord(uv, logicalSize).x, y));
#else
    float column = uv.x * logicalSize.x - 0.5, base = floor(column);
    return mix(Fetch(vec2((base + 0.5) / logicalSize.x, y)), Fetch(vec2((base + 1.5) / logicalSize.x, y)), column - base);
#endif
}

vec3 Beam(vec3 colour, float dist) {  // brighter lines are wider
    vec3 width = mix(vec3(0.28), vec3(0.42), colour);
    vec3 d = dist / width;
    return colour * exp(-0.5 * d * d) / (width * 2.5066283);
}

float Strength() { return clamp(outputSize.y / logicalSize.y - 1.5, 0.0, 1.0); }

vec3 ScanlinesLinear(vec2 uv) {
    float row = uv.y * logicalSize.y - 0.5, base = floor(row), f = row - base;
    vec3 lower = FetchRaster(uv, base + 0.5), upper = FetchRaster(uv, base + 1.5);
    lower *= lower;
    upper *= upper;
    return mix(mix(lower, upper, f), Beam(lower, f) + Beam(upper, 1.0 - f), Strength());
}
#endif

#if SCREEN_FILTER == 5
vec3 Crt(vec2 uv) {
    vec2 c = uv * 2.0 - 1.0;
    c *= 1.0 + vec2(0.03, 0.04) * (c.yx * c.yx);
    uv = c * 0.5 + 0.5;
    if (any(lessThan(uv, vec2(0.0))) || any(greaterThan(uv, vec2(1.0)))) return vec3(0.0);
    vec3 grille = vec3(0.8);
    grille[int(mod(floor(gl_FragCoord.x), 3.0))] = 1.4;
    return sqrt(ScanlinesLinear(uv) * mix(vec3(1.0), grille, Strength()));
}
#endif

#if SCREEN_FILTER == 6
vec3 Lcd(vec2 uv) {
    vec3 colour = Fetch(SharpCoord(uv, logicalSize));
    vec2 cell = fract(uv * logicalSize);
    vec3 stripes = 1.0 - abs(fract(cell.x - vec3(1.0, 3.0, 5.0) / 6.0 + 0.5) * 2.0 - 1.0);
    float rows = 1.0 - abs(cell.y * 2.0 - 1.0);
    vec2 strength = clamp(outputSize / logicalSize - vec2(2.5, 1.5), 0.0, 1.0);
    return sqrt(colour * colour * (1.0 + 0.6 * strength.x * (stripes * 2.0 - 1.0)) * (1.0 + 0.3 * strength.y * (rows * 2.0 - 1.0)));
}
#endif

void main() {
#if SCREEN_FILTER == 1
    vec3 colour = Fetch((floor(v_uv * sourceSize) + 0.5) / sourceSize);
#elif SCREEN_FILTER == 2
    vec3 colour = Fetch(SharpCoord(v_uv, sourceSize));
#elif SCREEN_FILTER == 3
    vec3 colour = Fxaa(v_uv);
#elif SCREEN_FILTER == 4
    vec3 colour = sqrt(ScanlinesLinear(v_uv));
#elif SCREEN_FILTER == 5
    vec3 colour = Crt(v_uv);
#elif SCREEN_FILTER == 6
    vec3 colour = Lcd(v_uv);
#else
    vec3 colour = Fetch(v_uv);
#endif
    fragColor = vec4(colour, 1.0);
}
#endif
)";
