/*
 * Builds the drawing packets of a model's triangles and links them into an ordering table.
 * Model_EmitTriangleAt picks an emitter by render mode, checks that the arena has room for its
 * longest packet, and limits the depth slot. The emitter writes its words behind the place for the
 * tag, and Packet_Link then adds the packet to the table. Screen points, depths and some colours
 * come straight from the geometry unit, so the triangle must stay loaded there until its packet is
 * written.
 */
#include "game/draw/model/model_triangle.h"

#include "core/ids/object.h"
#include "game/draw/extra_pictures.h"
#include "game/draw/model_modes.h"
#include "game/engine/picture/packet.h"
#include "game/engine/picture/prims.h"
#include "psx/gpu/texture_page.h"
#include "psx/gte/pgeo.h"

#include <algorithm>
#include <cstring>

constexpr u32 TagBits = 0x3C00;  // bits of a texture page word: the tint of an object that is an open check

// The low nine bits of the command hold the texture's number, counted from 1: number 5 reads table
// entry 4. Number 0 means a triangle in plain colours, whereas a missing layout or an unusable
// page means that the triangle isn't drawn at all.
TextureFound Model_FetchTextureLayout(const ModelDrawContext& context, u32 command, u32 (&texture)[3]) {
    constexpr u32 Number = 0x1FF;
    if (!(command & Number)) return TextureFound::None;
    const ConsolePtr<TextureLayout>* const table = context.view->textureLayouts;
    const TextureLayout* const layout = table ? table[(command & Number) - 1].get() : nullptr;
    if (!layout || (layout->page >= TexturePageLimit && !ExtraPicture_IsPage(layout->page))) return TextureFound::Skip;
    std::memcpy(texture, layout, sizeof texture);
    // The page word is the upper half of the second texture word, hence the shift by 16.
    texture[1] |= (context.tintMode & TagBits) << 16;
    return TextureFound::Yes;
}

// Mixes a colour with a tinted grey of the same brightness. Tags 4 to 6 use the first tint and 7
// to 9 the second, with rising strength within each group. `grey` already contains the strength:
// white with tag 4 gives 255 * 70 = 17850, and the result is red 198, green 255 (capped from 329)
// and blue 180. At strength 100 the old channel no longer counts. The top byte is kept.
u32 Color_TintByMode(u32 mode, u32 colour) {
    static constexpr u8 Tints[2][3] = {{112, 232, 96}, {184, 86, 72}};
    static constexpr int Strengths[3] = {70, 85, 100};
    const int tag = int(TexPage::tag(u16(mode)));
    if (!(mode & 0x3000) || tag < 4 || tag > 9) return colour;
    const int strength = Strengths[(tag - 4) % 3], red = colour & 255, green = colour >> 8 & 255, blue = colour >> 16 & 255;
    const int grey = (587 * green + 114 * blue + 299 * red) / 1000 * strength;
    const auto tinted = [&](int channel, int shift, int tint) { return u32(std::min((channel * (100 - strength) + grey * tint / 164) / 100, 255)) << shift; };
    const auto& tint = Tints[tag >= 7];
    return (colour & 0xFF000000) | tinted(red, 0, tint[0]) | tinted(green, 8, tint[1]) | tinted(blue, 16, tint[2]);
}

// Blends towards the geometry unit's far colour: an amount of 0 keeps the colour and 4096 replaces
// it. The input stays behind in `rgbc`.
static u32 towardsFarColour(u32 colour, i32 amount) {
    gte.rgbc.word = colour;
    gte.ir[0] = i16(amount);
    Gte_Execute(GteCommand::DPCS);
    return gte.rgb[2].word;
}

// The opposite of fog: what is near goes black and what is far keeps its colour. Between the
// limits the amount falls from 4096 to 0; at depth 4096 it is 2048, halfway to the far colour.
u32 Color_DepthFade(u32 colour, u32 depth) {
    constexpr u32 Near = 3072, Far = 5120;
    if (depth <= Near) return 0;
    return depth > Far ? colour : towardsFarColour(colour, i32(2 * Far - 2 * depth));
}

// Brightness of the highlight: a steep peak where the normal is parallel to InstanceView::highlight.
static i32 shineAt(i32 angle) {
    static constexpr u8 Peak[128] = {0,    0,    0,    0,    0,    0,    0,    0,    0,    0,    0,    0,    0,    0,    0,    0,    0,    0,    0,
                                     0,    0,    0,    0,    0,    0,    0,    0,    0,    0,    0,    0,    0,    1,    1,    1,    1,    1,    1,
                                     1,    1,    1,    1,    1,    1,    1,    1,    1,    1,    2,    2,    2,    2,    2,    2,    2,    3,    3,
                                     3,    3,    3,    4,    4,    4,    4,    5,    5,    5,    6,    6,    7,    7,    8,    8,    9,    9,    0x0A,
                                     0x0B, 0x0B, 0x0C, 0x0D, 0x0E, 0x0F, 0x10, 0x11, 0x12, 0x13, 0x14, 0x16, 0x17, 0x19, 0x1A, 0x1C, 0x1E, 0x20, 0x22,
                                     0x24, 0x27, 0x29, 0x2C, 0x2F, 0x32, 0x35, 0x38, 0x3C, 0x40, 0x44, 0x48, 0x4C, 0x51, 0x56, 0x5C, 0x62, 0x68, 0x6E,
                                     0x75, 0x7C, 0x84, 0x8C, 0x95, 0x9E, 0xA8, 0xB3, 0xBE, 0xC9, 0xD5, 0xE3, 0xF0, 0xFF};
    constexpr i32 First = 384;
    // An angle of 512 would be index 128, so the index is capped at the last entry.
    return angle < First ? 0 : Peak[std::min(angle - First, 127)];
}

// The model's base colour must be in `rgbc` on entry; it is still there afterwards, because the
// blend below writes back the same value.
u32 Color_EnvironmentShade(u32 normal, bool farSide) {
    // Scales a signed byte to the unit's fixed point, where 4096 is 1: -128 becomes -4096 and 127
    // becomes 4064.
    for (int i = 0; i < 3; ++i) gte.ir[i + 1] = i16(32 * i8(normal >> 8 * i));
    Gte_Execute(GteCommand::mvmva(2, 3, 3));
    const i32 light = gte.ir[1], mirror = gte.ir[3] >> 3;
    const i32 shine = shineAt(mirror < 0 ? -mirror : mirror) >> (farSide ? 3 : 0);
    // A light of 4096 gives the full amount of 4096, 0 gives 2304 and -4096 gives 512. The far
    // side gets half of that, and an eighth of the highlight.
    const GteColour lit = {towardsFarColour(gte.rgbc.word, (7 * light + 0x9000) >> (farSide ? 5 : 4))};
    u32 colour = 0;
    for (int i = 0; i < 3; ++i) colour |= u32(std::min(lit.part[i] + shine, 255)) << 8 * i;
    return colour;
}

namespace {
constexpr u32 Translucent = 2;
constexpr u32 BlendBits = 0x600000, BlendAdd = 0x200000, BlendSubtract = 0x400000;  // bits of a texture's second word; all BlendBits set: opaque
constexpr int TexturedWords = 9, PlainWords = 6, ShinyWords = 7, GhostWords = 15;

u32 coded(u32 code, u32 colour) { return code << 24 | (colour & 0xFFFFFF); }

// Each corner takes three words: colour, screen point, texture. The code shares the first word
// with a colour, so it is added after the loop has cleared the top byte.
void putTextured(u32* at, u32 code, const u32 (&colour)[3], const u32 (&texture)[3]) {
    for (int i = 0; i < 3; ++i) {
        at[3 * i] = colour[i] & 0xFFFFFF;
        at[3 * i + 2] = texture[i];
    }
    at[0] |= code << 24;
    Prim_StoreScreenTriple(at + 1, 3);
}

void putPlain(const ModelDrawContext& context, u32* at, u32 code, const u32 (&colour)[3]) {
    // An untextured packet has no page word to carry the tint, so the colours are tinted here.
    for (int i = 0; i < 3; ++i) at[2 * i] = Color_TintByMode(context.tintMode, colour[i]) & 0xFFFFFF;
    at[0] |= code << 24;
    Prim_StoreScreenTriple(at + 1, 2);
}

void fadeColours(const ModelDrawContext& context, u32 (&colour)[3]) {
    if (!context.view->haze) return;
    for (int i = 0; i < 3; ++i) gte.rgb[i].word = colour[i];
    gte.ir[0] = context.view->haze;
    // Blends the three queued colours in one command and leaves them in the same order.
    Gte_Execute(GteCommand::DPCT);
    for (int i = 0; i < 3; ++i) colour[i] = gte.rgb[i].word;
}

u32 darken(u32 colour, u32 light) {  // light: 256 leaves the colour as it is
    u32 out = colour & 0xFF000000;
    for (const u32 shift : {0u, 8u, 16u}) out |= (colour >> shift & 0xFF) * light / 256 << shift;
    return out;
}

// A fade of 2048 leaves 128, which is half the light; at 4096 nothing is left.
u32 lightLeft(const InstanceView& view) { return u32(4096 - view.nearFade) >> 4; }  // 256: nothing of the model has faded out yet

constexpr u32 GouraudTextured = 0x34;

bool isOpaque(const ModelTriangle& triangle) { return !triangle.textured || (triangle.texture[1] & BlendBits) == BlendBits; }

void emitStandard(const ModelDrawContext& context, const ModelTriangle& triangle, u32* entry) {
    u32 colour[3];
    std::copy_n(triangle.colour, 3, colour);
    fadeColours(context, colour);
    // Darkening makes added or subtracted light weaker. A texture with blend bits 0 is averaged
    // with the background, where darker colours would leave a dark patch instead.
    if (!isOpaque(triangle) && (triangle.texture[1] & BlendBits))  // adds light or takes light away
        for (u32& one : colour) one = darken(one, lightLeft(*context.view));
    u32* const words = context.arena->cursor + 1;
    if (triangle.textured) {
        putTextured(words, GouraudTextured | (isOpaque(triangle) ? 0 : Translucent), colour, triangle.texture);
    } else {
        putPlain(context, words, PolyCode::G3, colour);
    }
    Packet_Link(*context.arena, entry, triangle.textured ? TexturedWords : PlainWords);
}

void emitDepthFaded(const ModelDrawContext& context, const ModelTriangle& triangle, u32* entry) {
    u32 colour[3];
    for (int i = 0; i < 3; ++i) colour[i] = Color_DepthFade(triangle.colour[i], gte.sz[i + 1]);
    // A triangle that has gone black at all three corners is dropped before anything is written to
    // the arena.
    if (!triangle.textured || !((colour[0] | colour[1] | colour[2]) & 0xFFFFFF)) return;
    putTextured(context.arena->cursor + 1, GouraudTextured | Translucent, colour, triangle.texture);
    Packet_Link(*context.arena, entry, TexturedWords);
}

// A partial blend is chosen only where the texture's own blend bits are 0. The caller can
// therefore OR the result into the page word without mixing two modes.
u32 shinyBlend(const ModelDrawContext& context, const ModelTriangle& triangle, bool farSide) {
    const bool glass = context.instance->renderMode == ModelMode::ShinyGlass, clear = !(triangle.texture[1] & BlendBits);
    if (farSide) return glass && clear && !triangle.cut ? BlendSubtract : BlendBits;
    if (!clear) return BlendBits;
    return glass && triangle.cut ? BlendSubtract : BlendAdd;
}

void emitShiny(const ModelDrawContext& context, const ModelTriangle& triangle, u32* entry) {
    if (!triangle.textured) return;
    Gte_Execute(GteCommand::NCLIP);
    // Only the sign counts: NCLIP yields the signed area on the screen, and bit 29 of the command,
    // moved into the sign bit, reverses the test.
    const bool farSide = (gte.mac[0] ^ i32(triangle.command << 2) ^ i32(context.view->flags & 0xFFFF)) < 0;
    // Moves the far side one entry on, but not past the instance's last slot.
    if (farSide && triangle.slot < u32(context.view->slotFar)) ++entry;
    const u32 blend = shinyBlend(context, triangle, farSide);
    constexpr u32 FlatTextured = 0x24;
    u32* const words = context.arena->cursor + 1;
    // The packet is flat, so the normal of the first corner shades the whole triangle.
    words[0] = coded(FlatTextured | (blend == BlendBits ? 0 : Translucent), Color_EnvironmentShade(triangle.colour[0], farSide));
    for (int i = 0; i < 3; ++i) words[2 + 2 * i] = triangle.texture[i];
    words[4] |= blend;
    Prim_StoreScreenTriple(words + 1, 2);
    Packet_Link(*context.arena, entry, ShinyWords);
}

// With haze and right before the camera, the background is darkened first, then the model's colours are added.
void emitGhostly(const ModelDrawContext& context, const ModelTriangle& triangle, u32* entry) {
    const InstanceView& view = *context.view;
    const i32 haze = context.instance->renderMode == ModelMode::Ghostly ? view.haze : 0;  // the haze of other models is a colour
    if (!haze && !view.nearFade) return emitStandard(context, triangle, entry);
    u32 colour[3];
    std::copy_n(triangle.colour, 3, colour);
    fadeColours(context, colour);
    // Haze 2048 leaves 128 and haze 0 leaves 255, so the cover fits into a byte.
    const u32 near = lightLeft(view), left = u32(std::clamp(4096 - haze, 0, 4095)) >> 4;
    for (u32& one : colour) one = darken(one, near);
    if (!haze && !isOpaque(triangle)) {  // fire only shines, so the background stays as it is
        putTextured(context.arena->cursor + 1, GouraudTextured | Translucent, colour, triangle.texture);
        return Packet_Link(*context.arena, entry, TexturedWords);
    }
    // The fade is applied twice here but once to the colours. With `left` 255 and `near` 128, the
    // cover drops to 63 while the colours are halved. Without a fade it is 255, which blackens the
    // background, so the added colours look solid.
    const u32 cover = left * near / 256 * near / 256;  // right before the camera, a model must not become a dark patch
    u32* const words = context.arena->cursor + 1;
    // Both passes share one packet, so nothing else can be sorted between them. The untextured
    // triangles need a draw mode word to set their blending; a textured one brings its own in the
    // page word. The words add up to 6 + 9 with a texture and 6 + 8 without.
    words[0] = DrawMode::Subtract;
    words[1] = 0;
    words[2] = coded(PolyCode::F3 | Translucent, cover * 0x010101);
    Prim_StoreScreenTriple(words + 3, 1);
    if (triangle.textured) {
        const u32 texture[3] = {triangle.texture[0], (triangle.texture[1] & ~BlendBits) | BlendAdd, triangle.texture[2]};
        putTextured(words + 6, GouraudTextured | Translucent, colour, texture);
        return Packet_Link(*context.arena, entry, GhostWords);
    }
    words[6] = DrawMode::Add;
    words[7] = 0;
    putPlain(context, words + 8, PolyCode::G3 | Translucent, colour);
    Packet_Link(*context.arena, entry, GhostWords - 1);
}

using Emitter = void (*)(const ModelDrawContext&, const ModelTriangle&, u32*);
struct Look {
    u32 mode;
    Emitter emit;
    int words;  // longest packet of `emit`, without its tag
};
// `words` is what the space check relies on, so it must grow with the emitter's longest packet.
constexpr Look Looks[] = {
    {ModelMode::Standard, emitStandard, TexturedWords},     {ModelMode::StandardByCommand, emitStandard, TexturedWords},
    {ModelMode::Clamped, emitStandard, TexturedWords},      {ModelMode::Ghostly, emitGhostly, GhostWords},
    {ModelMode::DepthFaded, emitDepthFaded, TexturedWords}, {ModelMode::Shiny, emitShiny, ShinyWords},
    {ModelMode::ShinyGlass, emitShiny, ShinyWords},
};
}  // namespace

bool Model_EmitTriangle(const ModelDrawContext& context, const ModelTriangle& triangle) {
    return Model_EmitTriangleAt(context, triangle, context.view->otBase);
}

bool Model_EmitTriangleAt(const ModelDrawContext& context, const ModelTriangle& triangle, u32 otBase) {
    const InstanceView& view = *context.view;
    const u32 mode = context.instance->renderMode;
    // Opaque standard models borrow the ghostly look while they fade out before the camera, which
    // also raises the space they need from 9 to 15 words.
    const bool fadesOut = view.nearFade && isOpaque(triangle) && (mode == ModelMode::Standard || mode == ModelMode::StandardByCommand);
    const u32 shown = fadesOut ? u32(ModelMode::Ghostly) : mode;
    // This mode ignores the table passed in. Bit 25 of the command moves into the sign bit, and a
    // set bit selects the reflected table.
    if (mode == ModelMode::StandardByCommand) otBase = i32(triangle.command << 6) > 0 ? view.otBase : view.otBaseReflected;
    const Look* const look = std::find_if(std::begin(Looks), std::end(Looks), [&](const Look& l) { return l.mode == shown; });
    // Counts as success, so the strip goes on although nothing was drawn.
    if (look == std::end(Looks) || !otBase) return true;
    if (!Packet_HasSpace(*context.arena, look->words)) return false;
    // Between two frames of the animation, triangles can lie beyond the instance's own ordering table.
    const i32 slot = std::clamp<i32>(i32(triangle.slot), view.slotNear, std::max(view.slotNear, view.slotFar));
    look->emit(context, triangle, static_cast<u32*>(console_ptr::decode(otBase + 4 * u32(slot))));
    return true;
}
