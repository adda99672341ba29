// Data from the GPU packet decoder for the renderer: vertices, and runs of vertices (splits) that share one render state.
#pragma once
#include "core/types.h"

constexpr int kMaxBatchVertices = 262144;  // most vertices that are sent to the graphics card together; they take 8 MiB
constexpr int kMaxBatchSplits = 4095;

struct VramRect {  // in pixels of the console's video memory
    i16 x, y, width, height;
    bool empty() const { return width < 1 || height < 1; }
    friend bool operator==(const VramRect&, const VramRect&) = default;
};
static_assert(sizeof(VramRect) == 8);

// Uploaded as it is. `createStream` in draw.cpp describes this layout to OpenGL, so change both together.
struct RenderVertex {
    float x, y, depth;    // x and y in the console's pixels; depth: distance in front of the camera, 0 if unknown
    i16 page, palette;    // page: texture page, 0 to 31; palette: the palette word, whose bit 15 recolours the texture cyan
    u8 u, v, multiplier;  // colour multiplier: 1 untextured, 2 textured (a colour of 128 is then full intensity)
    u8 dither;
    u8 red, green, blue, alpha;
    i8 nudgeX, nudgeY;          // shift of u and v in half texels: -1 for upright rectangles while textures are filtered, otherwise 0
    i8 recolourTag, spare;      // recolourTag 1 to 3: green tint, 4 to 6: red tint, each in three strengths; other values: no tint
    u8 minU, minV, maxU, maxV;  // least and greatest u and v that may be read, only for textures in video memory; `maxU` and `maxV` both 0: no limits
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
    DepthOnly,  // for DrawPass::DepthFirst: writes depth and no colour; a split never has this mode
    Count
};

struct DrawSplit {
    VramRect target;         // the draw area: nothing is drawn outside of it, and nothing at all if it is empty
    VramRect display;        // the display area when the split was recorded; empty: the current one
    bool drawsToDisplay;     // false: draws into video memory alone, not into the frame's picture
    bool displayAlwaysClip;  // clips to `target` even if that covers the whole display area; never set at present
    BlendMode blend;
    TextureKind kind;
    u32 texture;                      // OpenGL's number of the texture; splits without a texture have the number of Renderer_WhiteTexture
    i16 textureWidth, textureHeight;  // size of a texture of kind Plain
    i32 textureWindow;                // the part of the texture page that is repeated, with the bits of the console's GPU command E2; 0: the whole page
    i32 stencilWrite;                 // nonzero: later splits whose `stencilWrite` is 0 don't draw over the pixels of this split
    bool twoPass;                     // first pass: texels without the mask bit, opaque; second pass: texels with the mask bit, mixed by `blend`
    bool vramSampled;                 // the texture is in one of the console's formats, so a drawn pixel gets its texel's mask bit (bit 15)
    bool maskSet;                     // every pixel that the split draws gets the mask bit, whatever its texel has
    DepthMode depth;
    // true: polygons of the level. Their last split is followed by the deferred ones, and with `twoPass` the semi-transparent texels test depth, too
    bool inBuffer;
    bool
        deferred;  // true for semi-transparent splits that only test depth: drawn later: before the next split with `flushPoint`, or after the level's last split
    bool redrawReadOnly;  // the second of two passes is drawn together with the deferred splits; never set at present
    bool prePass;         // the split's depth is drawn before everything else; never set at present
    bool outlines;        // draws only the edges of triangles
    bool flushPoint;      // earlier deferred splits are drawn directly before this one
    i32 firstVertex, vertexCount;
    const char* label;  // name of the split in graphics debuggers; null for none
};
