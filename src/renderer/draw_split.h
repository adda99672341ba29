// What the renderer draws: vertices, and runs of vertices (splits) that share a render state.
#pragma once
#include "core/types.h"

constexpr int kMaxBatchVertices = 262144;
constexpr int kMaxBatchSplits = 4095;

struct VramRect {  // in pixels of the console's video memory
    i16 x, y, width, height;
    bool empty() const { return width < 1 || height < 1; }
    friend bool operator==(const VramRect&, const VramRect&) = default;
};
static_assert(sizeof(VramRect) == 8);

// `createStream` in draw.cpp describes this layout to OpenGL, so change both together.
struct RenderVertex {
    float x, y, depth;    // x and y in the console's pixels; depth: distance in front of the camera, 0 if unknown
    i16 page, palette;    // page: texture page, 0 to 31; bit 15 of `palette` recolours the texture cyan, unless the texture's kind is Plain
    u8 u, v, multiplier;  // multiplier: 1 untextured, 2 textured (a colour of 128 is then full intensity)
    u8 dither;
    u8 red, green, blue, alpha;
    i8 nudgeX, nudgeY;          // shift of u and v in half texels
    i8 recolourTag, spare;      // recolourTag 1 to 3: green tint, 4 to 6: red tint, each in three strengths
    u8 minU, minV, maxU, maxV;  // least and greatest u and v that may be read; no limits if `maxU` and `maxV` are both 0, or if the texture's kind is Plain
};
static_assert(sizeof(RenderVertex) == 32 && offsetof(RenderVertex, u) == 16 && offsetof(RenderVertex, minU) == 28);

enum class BlendMode : i32 {
    Opaque,
    Average,     // (back + front) / 2
    Add,         // back + front
    Subtract,    // back - front
    AddQuarter,  // back + front / 4
    Count
};

enum class TextureKind : i32 {
    Palette4,  // the first three are the console's formats: 4 or 8 bits per texel with a palette, or 15-bit colours
    Palette8,
    Direct15,
    Plain,  // an ordinary RGBA texture
    Count
};

enum class DepthMode : i32 {
    Off,
    Always,  // writes depth without testing it
    Test,    // tests depth, doesn't write it
    TestWrite,
    DepthOnly,  // writes depth and no colour, for `DrawPass::DepthFirst`
    Count
};

struct DrawSplit {
    VramRect target;         // nothing is drawn outside of this area
    VramRect display;        // display area when the split was recorded; empty: the current one
    bool drawsToDisplay;     // false: draws into video memory, not into the frame's picture
    bool displayAlwaysClip;  // clips to `target` even if `target` covers the display area; nothing sets this field
    BlendMode blend;
    TextureKind kind;
    u32 texture;                      // OpenGL's number of the texture; without a texture, that of `Renderer_WhiteTexture`
    i16 textureWidth, textureHeight;  // size of a texture of kind Plain
    i32 textureWindow;                // part of the texture page that is repeated, with the bits of the console's GPU command E2; 0: the whole page
    i32 stencilWrite;                 // nonzero: marks the pixels of this split; 0: doesn't draw over marked pixels
    bool twoPass;                     // first pass: opaque texels without the mask bit; second pass: texels with the mask bit, mixed by `blend`
    bool vramSampled;                 // a drawn pixel gets its texel's mask bit (bit 15)
    bool maskSet;                     // drawn pixels get the mask bit, whatever their texels have
    DepthMode depth;
    // true: polygons of the level
    bool inBuffer;
    bool deferred;        // semi-transparent and drawn later: before the next split with `flushPoint`, or after the level's last split
    bool redrawReadOnly;  // the second of two passes is drawn later; at present only tests turn this on
    bool prePass;         // the depth is drawn before everything else; at present only tests turn this on
    bool outlines;        // draws only the edges of triangles
    bool flushPoint;      // earlier deferred splits are drawn directly before this split
    i32 firstVertex, vertexCount;
    const char* label;  // name of the split in graphics debuggers; null for none
};
