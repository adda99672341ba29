/*
 * Builds recoloured copies of models. Model_MakeTintedCopy first counts the colours and textures
 * that the commands of each level of detail use, then fills one slot of a shared block that is
 * allocated on first use. The commands themselves are not copied: the copy points to those of the
 * source model, which must stay in memory as long as the copy is drawn. Pointers inside a slot
 * lead back into the same slot, so a Copy can't be moved.
 */
#include "game/draw/tinted_model.h"

#include "psx/console_space.h"

#include <algorithm>
#include <iterator>

namespace {
constexpr int MostLods = 2, MostColours = 32, MostTextures = 48, MostCommands = 65536;
constexpr u16 BlendBits = 3 << 5, SubtractBlend = 2 << 5;

struct Copy {
    ModelRecord model;
    ModelLod lods[MostLods];
    u32 colours[MostLods][MostColours];
    ConsolePtr<TextureLayout> texturePointers[MostLods][MostTextures];
    TextureLayout textures[MostLods][MostTextures];
};

struct Usage {  // by the model's commands: the tables have no length of their own
    int colours, textures;
};
Usage usageOf(const ModelLod& lod) {
    Usage out{};
    const u32* command = lod.commands;
    // The walk skips word 0, and gives up after MostCommands words if no End turns up.
    for (int i = 1; command && i < MostCommands && command[i] != ModelCommand::End; ++i) {
        if (command[i] <= ModelCommand::LastColour) continue;
        // Colour numbers start at 0, so the count is the highest number plus 1. Texture numbers
        // start at 1, so the highest one is already the count.
        out.colours = std::max(out.colours, int(command[i] >> 9 & 127) + 1);
        out.textures = std::max(out.textures, int(command[i] & 511));
    }
    return out;
}

u32 tinted(u32 colour, const u8 (&tint)[3]) {
    const u32 brightest = std::max({colour & 255, colour >> 8 & 255, colour >> 16 & 255});
    u32 out = colour & 0xFF000000;
    // Colour 0x00204080 has 128 as its brightest channel. With tint {0, 128, 255} the channels
    // become 0, 128 * 128 / 255 = 64 and 128, which gives 0x00804000.
    for (int i = 0; i < 3; ++i) out |= tint[i] * brightest / 255 << (8 * i);
    return out;
}

Copy* copyAt(int slot) {
    static Copy* copies;
    if (!copies) copies = static_cast<Copy*>(Arena_Alloc(sizeof(Copy) * TintedModels));
    return copies && slot >= 0 && slot < TintedModels ? copies + slot : nullptr;
}

void copyTextures(Copy& out, int lod, const ModelLod& from, int count) {
    for (int i = 0; i < count; ++i) {
        const TextureLayout* const texture = from.textures[i];
        out.texturePointers[lod][i] = nullptr;
        if (!texture) continue;
        out.textures[lod][i] = *texture;
        out.textures[lod][i].page = u16((texture->page & ~BlendBits) | SubtractBlend);
        out.texturePointers[lod][i] = &out.textures[lod][i];
    }
    out.lods[lod].textures = out.texturePointers[lod];
}
}  // namespace

ModelRecord* Model_MakeTintedCopy(const ModelRecord& model, const u8 (&tint)[3], int slot, bool translucent) {
    if (model.lodCount < 1 || model.lodCount > MostLods || !model.lods) return nullptr;
    Usage usage[MostLods];
    // All levels of detail are checked before the slot is touched, so a refused model leaves the
    // slot's earlier copy intact.
    for (int i = 0; i < model.lodCount; ++i) {
        usage[i] = usageOf(model.lods[i]);
        if (!model.lods[i].colours || usage[i].colours > MostColours) return nullptr;
    }
    Copy* const out = copyAt(slot);
    if (!out) return nullptr;
    for (int i = 0; i < model.lodCount; ++i) {
        const ModelLod& from = model.lods[i];
        out->lods[i] = from;
        std::transform(from.colours.get(), from.colours.get() + usage[i].colours, out->colours[i], [&](u32 colour) { return tinted(colour, tint); });
        out->lods[i].colours = out->colours[i];
        // With too many textures, this level of detail keeps the source's own texture table, and
        // with it the source's blending.
        if (translucent && from.textures && usage[i].textures <= MostTextures) copyTextures(*out, i, from, usage[i].textures);
    }
    out->model = model;
    out->model.lods = out->lods;
    return &out->model;
}
