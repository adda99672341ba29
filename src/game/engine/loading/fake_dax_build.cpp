/*
 * Builds ten archive entries in which the American files get the Japanese form of one character,
 * Fake Dax. The Japanese standalone model is read first, because the video memory it samples
 * limits what the models in packs may use and selects the pixels to exchange in the shared
 * picture. Standalone models are replaced whole, in packs the model's span is spliced in, and the
 * picture keeps its layout. Any mismatch throws, so the caller gets all ten files or none.
 */
#include "game/engine/loading/fake_dax_build.h"

#include "core/text.h"
#include "game/engine/formats/model_format.h"
#include "game/engine/loading/fake_dax_pack.h"
#include "game/engine/loading/reloc_asset.h"

#include <algorithm>
#include <bitset>
#include <cstring>
#include <optional>
#include <set>
#include <stdexcept>

namespace {
constexpr std::string_view ModelName = "fake";
constexpr i32 MenuPack = 216, FirstSingle = 256, SharedVram = 258;
constexpr u32 VramWidth = 1024, VramHeight = 512;
// The exchange in the shared picture must change exactly this many 16-bit pixels, so a different
// pair of discs doesn't pass unnoticed.
constexpr std::size_t ChangedWords = 192;

void require(bool holds, const char* fault) {
    if (!holds) throw std::runtime_error(fault);
}

// Nothing in the payload marks a model, so a place counts as one if it has a name, its `lods`
// field is in the pointer map and its count is positive.
bool isModel(const RelocAsset& asset, u32 at) {
    const std::string_view name = asset.name(at);
    return !name.empty() && asset.isPointer(at + offsetof(ModelRecord, lods)) && asset.get<ModelRecord>(at).lodCount > 0;
}

std::set<u32> modelsOf(const RelocAsset& asset) {
    std::set<u32> models;
    for (const u32 slot : asset.slots)
        if (const u32 target = asset.get<u32>(slot); isModel(asset, target)) models.insert(target);
    return models;
}

// A model ends before the next model, and before data that another part of the file uses.
AssetSpan spanOf(const RelocAsset& asset, const std::set<u32>& models, u32 start) {
    const auto next = models.upper_bound(start);
    const u32 limit = next == models.end() ? u32(asset.payload.size()) : *next;
    AssetSpan span{start, limit};
    for (const u32 slot : asset.slots) {
        const u32 target = asset.get<u32>(slot);
        // A pointer from outside to a place behind the start shows that the place belongs to other
        // data. With a model at 0x100, the next at 0x400 and a pointer from 0x800 to 0x300, the
        // span ends at 0x300. A pointer to the start itself is the usual reference to the model
        // and cuts nothing. Outside is measured by `limit`, not by the shrinking end, so the order
        // of the slots doesn't matter.
        if ((slot < start || slot >= limit) && target > start && target < span.end) span.end = target;
    }
    return span;
}

bool staysInside(const RelocAsset& asset, AssetSpan span) {
    return std::all_of(asset.slots.begin(), asset.slots.end(), [&](u32 slot) {
        const u32 target = asset.get<u32>(slot);
        // Only pointers that lie in the span are tested. Null and a pointer to the span's very end
        // are allowed.
        return !span.contains(slot) || !target || (target >= span.start && target <= span.end);
    });
}

u32 pointersIn(const RelocAsset& asset, AssetSpan span) {
    return u32(std::count_if(asset.slots.begin(), asset.slots.end(), [&](u32 slot) { return span.contains(slot); }));
}

AssetSpan findModel(const RelocAsset& asset, bool isMenu) {
    const std::set<u32> models = modelsOf(asset);
    std::optional<u32> found;
    for (const u32 model : models) {
        if (!Str_EqualsNoCase(asset.name(model), ModelName)) continue;
        // Two matches would leave open which one to replace, so the name must occur exactly once.
        require(!found, "multiple Fake Dax models");
        found = model;
    }
    require(found.has_value(), isMenu ? "main menu has no Fake Dax model" : "driver pack has no Fake Dax model");
    return spanOf(asset, models, *found);
}

u32 textureCount(const RelocAsset& asset, u32 commands) {  // returns the highest texture number; the first texture has number 1
    static constexpr u32 TextureBits = 511;
    u32 count = 0, word;
    // The first word of the list isn't a command and is skipped. Of the others, only words above
    // `LastColour` carry a texture number, in their low 9 bits; 0 there means none. Numbers 3, 7
    // and 0 give 7, which is also the length of the texture table.
    for (u32 at = commands + 4; (word = asset.get<u32>(at)) != ModelCommand::End; at += 4)
        if (word > ModelCommand::LastColour) count = std::max(count, word & TextureBits);
    return count;
}

std::vector<u32> textureSlots(const RelocAsset& asset, AssetSpan model) {  // offsets of the TextureLayouts that the model uses
    const auto record = asset.get<ModelRecord>(model.start);
    // The count is compared by division, so a huge value can't overflow, and the loop below stays
    // within what the model has space for.
    require(record.lodCount >= 1 && u32(record.lodCount) <= model.size() / sizeof(ModelLod), "invalid Fake Dax model headers");
    std::vector<u32> layouts;
    for (u32 i = 0; i < u32(record.lodCount); ++i) {
        const auto lod = asset.get<ModelLod>(record.lods.raw + i * u32(sizeof(ModelLod)));
        // A level of detail without a texture table adds nothing, and its commands aren't read.
        const u32 count = lod.textures.raw ? textureCount(asset, lod.commands.raw) : 0;
        for (u32 slot = lod.textures.raw; slot < lod.textures.raw + 4 * count; slot += 4) {
            // Table entries are followed only if they lie in the model and are in the pointer map.
            require(model.contains(slot) && asset.isPointer(slot), "invalid Fake Dax texture table");
            const u32 layout = asset.get<u32>(slot);
            require(model.contains(layout) && layout + sizeof(TextureLayout) <= model.end, "invalid Fake Dax texture layout");
            // Levels of detail can share layouts. Each is kept once, in the order of first use, by
            // which `useRaceTextures` pairs two models.
            if (std::find(layouts.begin(), layouts.end(), layout) == layouts.end()) layouts.push_back(layout);
        }
    }
    return layouts;
}

struct TextureBox {
    u32 u0, v0, u1, v1;  // the texels at u1 and v1 belong to the texture, too
};
TextureBox boxOf(const TextureLayout& t) {
    // The corners can come in any order, as in a mirrored texture, so the box takes the smallest
    // and largest of the four.
    const auto [u0, u1] = std::minmax({t.u0, t.u1, t.u2, t.u3});
    const auto [v0, v1] = std::minmax({t.v0, t.v1, t.v2, t.v3});
    return {u0, v0, u1, v1};
}
u32 depthOf(const TextureLayout& layout) { return layout.page >> 7 & 3; }  // bits in a texel: 0 stands for 4, 1 for 8, 2 for 16

using Footprint = std::bitset<VramWidth * VramHeight>;

void mark(Footprint& out, u32 x, u32 y, u32 endX, u32 endY) {
    // The ends are exclusive and checked before a bit is set, so a bad layout can't wrap into the
    // next row.
    require(endX <= VramWidth && endY <= VramHeight, "invalid Fake Dax texture layout");
    for (; y < endY; ++y)
        for (u32 i = x; i < endX; ++i) out.set(y * VramWidth + i);
}

Footprint footprintOf(const RelocAsset& asset, const std::vector<u32>& layouts) {
    Footprint out;
    for (const u32 at : layouts) {
        const auto t = asset.get<TextureLayout>(at);
        // The page's low four bits choose a column of 64 words, the next bit a row of 256 lines.
        const u32 depth = depthOf(t), left = (t.page & 15u) * 64, top = (t.page >> 4 & 1u) * 256;
        require(depth < 3, "invalid Fake Dax texture depth");
        const TextureBox box = boxOf(t);
        // Video memory is counted in 16-bit words, which hold four, two or one texels, so u is
        // shifted by 2, 1 or 0. With 4-bit texels, page column 2 and u from 16 to 47, the words
        // run from 128 + 4 = 132 to 128 + 11 = 139, and the exclusive end is 140.
        const u32 shift = 2 - depth;
        mark(out, left + (box.u0 >> shift), top + box.v0, left + (box.u1 >> shift) + 1, top + box.v1 + 1);
        const u32 paletteX = (t.palette & 63u) * 16, paletteY = t.palette >> 6;
        // The palette is sampled too: one line of 16 colours for 4-bit texels or 256 for 8-bit
        // ones. Texels of 16 bits have no palette.
        if (depth < 2) mark(out, paletteX, paletteY, paletteX + (depth ? 256 : 16), paletteY + 1);
    }
    return out;
}

// Fake Dax's kart model with all details. In packs of models, the character may use only this model's parts of the video memory.
struct RaceModel {
    RelocAsset asset;
    std::vector<u32> textures;
    Footprint footprint;
};

RaceModel readSingle(const std::vector<u8>& file) {
    RaceModel out{RelocAsset_Parse(file), {}, {}};
    require(isModel(out.asset, 0) && Str_EqualsNoCase(out.asset.name(0), ModelName), "expected standalone Fake Dax");
    // In a standalone file the model begins at offset 0 and may use the whole payload.
    out.textures = textureSlots(out.asset, {0, u32(out.asset.payload.size())});
    out.footprint = footprintOf(out.asset, out.textures);
    return out;
}

std::vector<u8> buildSingle(const std::vector<u8>& american, std::vector<u8> japanese) {
    require(japanese.size() <= american.size(), "replacement exceeds the retail buffer");
    // The Japanese file is passed on unchanged, so it must fit the space of the old one and read
    // exactly the same words of video memory.
    require(readSingle(american).footprint == readSingle(japanese).footprint, "standalone Fake Dax samples different VRAM");
    return japanese;
}

// The menu's own picture with the character's textures isn't replaced, so the menu's model uses the textures of the races.
void useRaceTextures(RelocAsset& menu, const std::vector<u32>& textures, const RaceModel& race) {
    // Layouts are paired by index, which works only if both models use the same number of them.
    require(textures.size() == race.textures.size(), "menu and race texture slots differ");
    for (std::size_t i = 0; i < textures.size(); ++i) {
        const auto own = menu.get<TextureLayout>(textures[i]), wanted = race.asset.get<TextureLayout>(race.textures[i]);
        require(depthOf(own) == depthOf(wanted), "menu and race texture depth differs");
        const TextureBox a = boxOf(own), b = boxOf(wanted);
        // The position may differ but not the extent: u from 0 to 31 and u from 64 to 95 both span
        // 31 and match.
        require(a.u1 - a.u0 == b.u1 - b.u0 && a.v1 - a.v0 == b.v1 - b.v0, "menu and race texture shapes differ");
        // Replaces the whole layout, with its page, palette and coordinates. It has no pointers to
        // correct.
        std::memcpy(menu.payload.data() + textures[i], &wanted, sizeof wanted);
    }
}

std::vector<u8> buildPack(const std::vector<u8>& american, const std::vector<u8>& japanese, bool isMenu, const RaceModel& race) {
    const RelocAsset old = RelocAsset_Parse(american);
    RelocAsset fresh = RelocAsset_Parse(japanese);
    const AssetSpan oldModel = findModel(old, isMenu), freshModel = findModel(fresh, isMenu);
    // The model moves to another file, where a pointer out of its span would lead to unrelated
    // data.
    require(staysInside(fresh, freshModel), "Japanese model has an external pointer");
    // The same test on the old file: the part that is cut out must not depend on what stays.
    require(staysInside(old, oldModel), "another model points inside Fake Dax");
    require(pointersIn(old, oldModel) == pointersIn(fresh, freshModel), "Fake Dax pointer counts differ");
    // The new model may be smaller than the old one but never larger.
    require(freshModel.size() <= oldModel.size(), "replacement exceeds the retail buffer");
    const std::vector<u32> textures = textureSlots(fresh, freshModel);
    // Must come before the next check, which reads the layouts from `fresh` again and would
    // otherwise judge the menu's own textures.
    if (isMenu) useRaceTextures(fresh, textures, race);
    // A pack's model may sample less than the standalone one, but no word beyond it, since only
    // those words are exchanged in the shared picture.
    require((footprintOf(fresh, textures) & ~race.footprint).none(), "Fake Dax model samples other VRAM");
    return RelocAsset_Write(RelocAsset_Splice(old, oldModel, fresh, freshModel));
}

// `visit` gets the pixel's place in video memory (y * VramWidth + x) and the pixel's offset in the file.
template <class Visit> void forEachPixel(const std::vector<u8>& file, Visit visit) {
    const auto word = [&](std::size_t at) {
        u32 value = 0;
        // Past the end this gives 0, so a list without a closing zero ends there, too.
        if (at + 4 <= file.size()) std::memcpy(&value, file.data() + at, 4);
        return value;
    };
    const auto block = [&](std::size_t at, std::size_t length) {
        VramImage image;
        // `at` is never beyond the file's end here, so the subtraction can't wrap.
        require(length >= sizeof image && length <= file.size() - at, "invalid VRM block");
        std::memcpy(&image, file.data() + at, sizeof image);
        const bool inside = image.x + image.width <= int(VramWidth) && image.y + image.height <= int(VramHeight);
        // The rectangle must lie in video memory and its pixels in the block, so `visit` gets only
        // valid places and offsets.
        require(inside && sizeof image + 2u * image.width * image.height <= length, "VRM block outside video memory");
        std::size_t pixel = at + sizeof image;
        for (u32 y = 0; y < image.height; ++y)
            for (u32 x = 0; x < image.width; ++x, pixel += 2) visit((image.y + y) * VramWidth + image.x + x, pixel);
    };
    // Without the list's mark, the whole file is a single picture.
    if (word(0) != VramImageList) return block(0, file.size());
    std::size_t at = 4;
    // The low two bits of a length are dropped. A block of 32 bytes announced at 4 begins at 8,
    // and the next length is at 40. A length of zero ends the list.
    while (const u32 length = word(at) & ~3u) {
        block(at + 4, length);
        at += 4 + length;
    }
}

std::vector<u8> buildVram(std::vector<u8> american, const std::vector<u8>& japanese, const Footprint& footprint) {
    // Zero can stand for none because pixels lie behind an image header, never at offset 0.
    std::vector<std::size_t> places(footprint.size());  // by place in video memory: offset in the Japanese file; 0: none
    forEachPixel(japanese, [&](u32 place, std::size_t at) { places[place] = at; });
    std::size_t changed = 0;
    // The file is changed while it is walked. Only pixels are written, so the headers and lengths
    // still to be read stay intact.
    forEachPixel(american, [&](u32 place, std::size_t at) {
        if (!footprint[place]) return;
        // Every sampled word that the American picture has must be in the Japanese one, too; a gap
        // would mix the two textures.
        require(places[place] != 0, "missing Japanese Fake Dax VRAM word");
        const u8* const pixel = japanese.data() + places[place];
        // Compared before the copy, since afterwards both would be equal.
        changed += !std::equal(pixel, pixel + 2, american.begin() + std::ptrdiff_t(at));
        std::copy(pixel, pixel + 2, american.begin() + std::ptrdiff_t(at));
    });
    require(changed == ChangedWords, "unexpected number of changed Fake Dax VRAM words");
    return american;
}
}  // namespace

std::array<std::vector<u8>, 10> FakeDax_Build(const FakeDaxSource& american, const FakeDaxSource& japanese) {
    static constexpr i32 Singles[] = {FirstSingle, 322, 346};
    // Read before the loop, because packs and the shared picture need it whatever the order of the
    // entries.
    const RaceModel race = readSingle(japanese(FirstSingle));
    std::array<std::vector<u8>, 10> files;
    for (std::size_t i = 0; i < files.size(); ++i) {
        // Each result has the same index as its number in `FakeDaxEntries`, so a caller can match
        // them.
        const i32 entry = FakeDaxEntries[i];
        const std::vector<u8> old = american(entry), fresh = japanese(entry);
        if (entry == SharedVram)
            files[i] = buildVram(old, fresh, race.footprint);
        else if (std::find(std::begin(Singles), std::end(Singles), entry) != std::end(Singles))
            files[i] = buildSingle(old, fresh);
        else
            files[i] = buildPack(old, fresh, entry == MenuPack, race);
    }
    return files;
}
