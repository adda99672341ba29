// GLSL texts of the renderer's shaders, except the screen and colour filters.
#include "renderer/shader.h"

// The version line must come first in a shader, so this text precedes everything else. The macros
// let one body use the same words in both stages: `varying` means `out` here and `in` in the
// fragment header.
const char* const kVertexHeader = R"(#version 140
precision lowp  int;
precision highp float;
#define varying out
#define attribute in
#define texture2D texture
)";

const char* const kFragmentHeader = R"(#version 140
precision lowp  int;
precision highp float;
#define varying in
#define texture2D texture
out vec4 fragColor;
)";

// Both stages include this same text, so their declarations can't differ. The flat values aren't
// interpolated: a triangle takes them from one of its corners, so its corners should agree on
// them.
const char* const kPrimitiveVaryings = R"(
varying vec4 v_texcoord;
varying vec4 v_color;  // v_color and v_screen are interpolated on the screen, not in perspective: divide them by v_screen.z
flat varying vec4 v_page_clut;
flat varying vec4 v_uvLimits;
flat varying float v_superPadCyan;
flat varying float v_sanityTag;
varying vec3 v_screen;  // in place of "noperspective", which Mesa's software drivers get wrong for clipped triangles
)";

// Unpacks the texture page and palette position, and places the corner. Page 21 gives x = 5 * 64 =
// 320 and y = 1 * 256 = 256. Palette 30740 gives x = 20 * 16 = 320 and row 480; -2028 gives the
// same place, but also sets the cyan flag. With a known depth d, w becomes d, and the depth after
// the division is 1 - 32 / d without a pull: -1 at 16, 0 at 32. `depthPull.x` must stay below 1,
// or the divisor reaches zero.
const char* const kPrimitiveVertexStage = R"(
attribute vec4 a_position;
attribute vec4 a_texcoord;
attribute vec4 a_color;
attribute vec4 a_extra;
attribute vec4 a_page_clut;
attribute vec4 a_uv_limits;
uniform mat4 Projection;
uniform vec2 depthPull;

void main() {
    v_uvLimits = a_uv_limits;
    v_texcoord = a_texcoord;
    v_texcoord.xy += a_extra.xy * 0.5;
    v_sanityTag = a_extra.z;

    float palette = a_page_clut.y;
    v_superPadCyan = palette < 0.0 ? 1.0 : 0.0;
    if (palette < 0.0) palette += 32768.0;
    v_page_clut = vec4(mod(a_page_clut.x, 16.0) * 64.0, floor(a_page_clut.x / 16.0) * 256.0, mod(palette, 64.0) * 16.0, floor(palette / 64.0));

    gl_Position = Projection * vec4(a_position.xy, 0.0, 1.0);
    if (a_position.z > 0.0) {  // the depth is known: textures follow the perspective
        gl_Position *= a_position.z;
        gl_Position.z = a_position.z - 32.0 / (1.0 - max(depthPull.x, 0.0));
    } else {
        gl_Position.z = depthPull.x < 0.0 ? gl_Position.w : -gl_Position.w;
    }
    v_color = vec4(a_color.rgb * a_texcoord.z, a_color.a) * gl_Position.w;
    v_screen = vec3(a_position.xy, 1.0) * gl_Position.w;
}
)";

// Needs `v_screen`, `v_texcoord` and `v_sanityTag`, so it must follow `kPrimitiveVaryings`. Pixel
// (2, 1) has `crossed` = 3, which gives 4 + 0 + 1 - 4 = 1, as in the third column of the table.
// `v_texcoord.w` scales the step, and 0 switches it off. Tags 1 to 3 use the first palette and 4
// to 6 the second, with strengths 0.70, 0.85 and 1.00 in each group; tag 0 leaves the colour
// alone.
const char* const kDitherBlock = R"(
uniform int disableDither;

vec3 dither(vec3 rgb) {
    if (disableDither != 0) return rgb;
    ivec2 at = ivec2(floor(v_screen.xy / v_screen.z));
    // By columns, the console's table is -4 0 -3 1, 2 -2 3 -1, -3 1 -4 0, 3 -1 2 -2. Software drivers are slow at looking it up.
    int crossed = at.x ^ at.y;
    int entry = (crossed & 1) * 4 + (at.x & 1) * 2 + (crossed >> 1 & 1) - 4;
    return rgb + float(entry) / 255.0 * v_texcoord.w;
}

vec3 sanityRecolour(vec3 rgb) {
    if (v_sanityTag < 0.5 || v_sanityTag > 6.5) return rgb;
    float tag = floor(v_sanityTag + 0.5) - 1.0;
    vec3 palette = tag < 3.0 ? vec3(112.0, 232.0, 96.0) : vec3(184.0, 86.0, 72.0);
    float light = dot(rgb, vec3(0.299, 0.587, 0.114));
    return mix(rgb, light * palette / 164.0, 0.70 + 0.15 * mod(tag, 3.0));
}
)";

// Reads textures from video memory. One of the next three texts adds the function `texel`.
static const char* const kVramAccess = R"(
uniform sampler2D s_texture;
uniform sampler2D s_rgLut;
uniform int psxSemiTransPass;
uniform int psxDrawMaskSet;
uniform int psxTextureOutputStp;
uniform int textureWindow;  // units of 8 texels, 5 bits each: mask x, mask y, start x, start y

ivec2 inWindow(ivec2 at) {
    ivec2 mask = (ivec2(textureWindow, textureWindow >> 5) & 31) * 8, start = (ivec2(textureWindow >> 10, textureWindow >> 15) & 31) * 8;
    return (at & ~mask) | (start & mask);
}
ivec2 vram(ivec2 at) {  // returns the pixel's low byte and high byte
    return ivec2(texelFetch(s_texture, at & ivec2(1023, 511), 0).rg * 255.0 + 0.5);
}
ivec2 fromPalette(int index) { return vram(ivec2(v_page_clut.zw) + ivec2(index, 0)); }
)";

// One 16-bit word holds four texels, the leftmost in the lowest bits. For x = 6 the word is 6 >> 2
// = 1; bit 1 of x selects the high byte and the clear bit 0 its lower half. That index then counts
// pixels to the right of the palette's start.
static const char* const kTexelPalette4 = R"(
ivec2 texel(ivec2 at, ivec2 page) {
    ivec2 word = vram(page + ivec2(at.x >> 2, at.y));
    int pair = (at.x & 2) == 0 ? word.x : word.y;
    return fromPalette((at.x & 1) == 0 ? pair & 15 : pair >> 4);
}
)";

// One word holds two texels. For x = 5 the word is 2, and the odd x selects its high byte as the
// palette index.
static const char* const kTexelPalette8 = R"(
ivec2 texel(ivec2 at, ivec2 page) {
    ivec2 word = vram(page + ivec2(at.x >> 1, at.y));
    return fromPalette((at.x & 1) == 0 ? word.x : word.y);
}
)";

// Each texel is a whole word that already holds the colour, so the palette isn't read.
static const char* const kTexelDirect = R"(
ivec2 texel(ivec2 at, ivec2 page) { return vram(page + at); }
)";

// A raw value of 0 is transparent, while 0x8000 is visible black, since its high byte is 128.
// Limits whose right and bottom are both 0 mean no clamping. The clamp comes before the filter
// picks its texels, and the texture window is applied to each of them separately. Pass 1 draws
// texels without the mask bit and pass 2 those with it; other values draw both. The output's alpha
// carries the mask bit for the target.
static const char* const kVramTextured = R"(
struct Texel {
    vec3 rgb;
    vec3 weight;  // 1 or 0 for a texel: x visible, y visible with the mask bit, z visible without the mask bit
};
Texel fetch(vec2 at) {
    ivec2 raw = texel(inWindow(ivec2(at)), ivec2(v_page_clut.xy));
    float visible = raw.x + raw.y > 0 ? 1.0 : 0.0;
    float stp = raw.y >= 128 ? visible : 0.0;
    return Texel(texelFetch(s_rgLut, raw, 0).rgb, vec3(visible, stp, visible - stp));
}
Texel sampleTexture(vec2 at) {
    if (v_uvLimits.z + v_uvLimits.w > 0.0) at = clamp(at, v_uvLimits.xy, v_uvLimits.zw);
    vec2 corner = floor(at), f = bilinearFilter == 0 ? vec2(0.0) : at - corner;
    Texel sum = Texel(vec3(0.0), vec3(0.0));
    int taps = bilinearFilter == 0 ? 1 : 4;
    for (int i = 0; i < taps; ++i) {
        vec2 side = vec2(float(i & 1), float(i >> 1)), share = mix(1.0 - f, f, side);
        Texel t = fetch(corner + side);
        sum.rgb += t.rgb * (share.x * share.y);
        sum.weight += t.weight * (share.x * share.y);
    }
    return sum;
}

void main() {
    Texel t = sampleTexture(v_texcoord.xy);
    if (t.weight.x < 0.5) discard;
    if (psxSemiTransPass == 1 && t.weight.z < 0.5) discard;
    if (psxSemiTransPass == 2 && t.weight.y < 0.5) discard;
    vec3 rgb = t.rgb;
    if (v_superPadCyan > 0.5) {
        float l = max(rgb.r, max(rgb.g, rgb.b));
        rgb = vec3(l * 0.3, min(1.0, l * 1.25), min(1.0, l * 1.25 + 0.065));
    }
    rgb = dither(sanityRecolour(rgb * v_color.rgb / v_screen.z));
    bool mask = psxDrawMaskSet != 0 || (psxTextureOutputStp != 0 && t.weight.y >= 0.5);
    fragColor = vec4(rgb, mask ? 1.0 : 0.0);
}
)";

// For ordinary textures with `texelSize` as one texel's share of the picture. The added half texel
// hits the centre: at a width of 64, coordinate 3 becomes 3.5 / 64. Nothing is discarded here, and
// the mask bit comes from `psxDrawMaskSet` alone.
static const char* const kPlainBody = R"(
uniform sampler2D s_texture;
uniform vec2 texelSize;
uniform int psxDrawMaskSet;

void main() {
    vec3 rgb = texture2D(s_texture, v_texcoord.xy * texelSize + texelSize * 0.5).rgb * v_color.rgb / v_screen.z;
    fragColor = vec4(dither(sanityRecolour(rgb)), psxDrawMaskSet != 0 ? 1.0 : 0.0);
}
)";

// The result needs the varyings and `dither`, so compile it with `withPrimitiveStage` set.
// `filtered` makes no difference for `Plain`.
std::string Shader_DrawBody(TextureKind kind, bool filtered) {
    static const char* const texels[] = {kTexelPalette4, kTexelPalette8, kTexelDirect};
    if (kind == TextureKind::Plain) return kPlainBody;
    // A constant `bilinearFilter` removes the filter loop, which a software driver would run for every pixel.
    const std::string filter = filtered ? "uniform int bilinearFilter;" : "const int bilinearFilter = 0;";
    // GLSL needs a declaration before its use: `texel` calls functions from `kVramAccess`, and
    // `kVramTextured` uses `texel` and `bilinearFilter`. The kinds other than `Plain` must have
    // the values 0 to 2, in the order of `texels`. In the unfiltered text `bilinearFilter` is no
    // uniform, so its location is -1 and setting it does nothing.
    return filter + kVramAccess + texels[static_cast<int>(kind)] + kVramTextured;
}

// Converts a picture to 16-bit pixels: low byte in red, high byte in green.
const char* const kPackBody = R"(
#ifdef VERTEX
attribute vec2 a_position;
varying vec2 v_uv;
uniform int flipY;
void main() {
    v_uv = a_position * 0.5 + 0.5;
    if (flipY != 0) v_uv.y = 1.0 - v_uv.y;
    gl_Position = vec4(a_position, 0.0, 1.0);
}
#else
varying vec2 v_uv;
uniform sampler2D s_src;
void main() {
    // Where a pixel's centre lies exactly between two texels of the picture, the small addition decides for one of them.
    ivec4 c = ivec4(texture2D(s_src, v_uv + 0.00001) * 255.0 + 0.5);
    int pixel = (c.r >> 3) | (c.g >> 3) << 5 | (c.b >> 3) << 10 | (c.a >> 7) << 15;
    fragColor = vec4(float(pixel & 255) / 255.0, float(pixel >> 8) / 255.0, 0.0, 1.0);
}
#endif
)";

// `sourceRect` is the start and size in video memory pixels, and positions past the edge wrap
// round. Each 5-bit channel repeats its top bits at the bottom, so 31 becomes 248 | 7 = 255 and 16
// becomes 128 | 4 = 132.
const char* const kVramViewBody = R"(
#ifdef VERTEX
attribute vec2 a_position;
varying vec2 v_at;
uniform vec4 sourceRect;
void main() {
    v_at = sourceRect.xy + vec2(a_position.x * 0.5 + 0.5, 0.5 - a_position.y * 0.5) * sourceRect.zw;
    gl_Position = vec4(a_position, 0.0, 1.0);
}
#else
varying vec2 v_at;
uniform sampler2D s_texture;
void main() {
    ivec2 bytes = ivec2(texelFetch(s_texture, ivec2(floor(v_at)) & ivec2(1023, 511), 0).rg * 255.0 + 0.5);
    int pixel = bytes.x | bytes.y << 8;
    ivec3 c = ivec3(pixel & 31, (pixel >> 5) & 31, (pixel >> 10) & 31);
    fragColor = vec4(vec3((c << 3) | (c >> 2)) / 255.0, float(pixel >> 15));
}
#endif
)";

// Stretches the texture over the whole target. The y axis is turned round so that the texture's
// first row appears at the top.
const char* const kImageBody = R"(
#ifdef VERTEX
attribute vec2 a_position;
varying vec2 v_uv;
void main() {
    v_uv = vec2(a_position.x * 0.5 + 0.5, 0.5 - a_position.y * 0.5);
    gl_Position = vec4(a_position, 0.0, 1.0);
}
#else
varying vec2 v_uv;
uniform sampler2D s_texture;
void main() { fragColor = texture2D(s_texture, v_uv); }
#endif
)";
