/*
 * Checks the readers for textures and models on small data built by hand, so that each expected
 * number can be worked out from it. `textureFile` supplies a file for region decoding and for the
 * crate atlas, another test samples a bare copy of video memory, and `makeLevel` lays out a level
 * with one crate for the model readers. `Page` and `Palette` are shared by these parts, so a
 * change to either moves the expected places in several tests. Besides the good case, the tests
 * pass truncated or misplaced data, which the readers have to refuse.
 */
#include "ap/content/model_reader.h"
#include <algorithm>
#include <cstring>
#include <gtest/gtest.h>
#include <vector>

namespace {

// A texture file with two pictures. The first has the texels 0, 1, 2, 3 again and again. The second is a palette: colour 0 is transparent, and colour i has red
// i + 1.
std::vector<u8> textureFile() {
    std::vector<u16> words = {32, 0};
    // The length counts the bytes behind itself: 12 of zeros, 8 for the place and size, then the
    // texels. The first picture gets 20 + 2 * 32 * 64 = 4116, the palette 20 + 32 = 52.
    auto picture = [&words](u16 x, u16 y, u16 width, u16 height, auto texel) {
        const u32 length = 20 + 2u * width * height;
        words.insert(words.end(), {u16(length), u16(length >> 16), 0, 0, 0, 0, 0, 0, x, y, width, height});
        for (int i = 0; i < width * height; i++) words.push_back(u16(texel(i)));
    };
    // One word holds four texels, the lowest four bits first, so 32 words make a row of 128
    // texels.
    picture(64, 256, 32, 64, [](int) { return 0x3210; });
    picture(16, 480, 16, 1, [](int i) { return i ? i + 1 : 0x8000; });
    // A length of zero ends the list of pictures.
    words.insert(words.end(), {0, 0});
    std::vector<u8> bytes(words.size() * 2);
    std::memcpy(bytes.data(), words.data(), bytes.size());
    return bytes;
}

// `Page` stores x 64 as 1 and y 256 as bit 4; the 3 in bits 5 and 6 makes the face opaque.
// `Palette` stores x 16 as 1 and y 480 from bit 6 on. `Region` names the same places in plain
// numbers.
constexpr u16 Page = 1 | 1 << 4 | 3 << 5, Palette = 1 | 480 << 6;
constexpr TextureRegion Region{64, 256, 16, 480, 2, 1, 16, 16, 0};

TEST(TextureReader, DecodesRegionOfOnePicture) {
    const std::vector<u8> file = textureFile();
    u8 rgba[16][64];
    ASSERT_TRUE(Vrm_DecodeRegion(file, Region, rgba[0], 64));
    // The region starts at u 2, so its first column shows texel 2, whose red is 3. Five bits
    // become eight by a factor of 8. Column 2 is at u 4, where the texels start again with 0.
    EXPECT_EQ(rgba[5][0], 3 * 8);
    EXPECT_EQ(rgba[5][3], 255);
    EXPECT_EQ(rgba[5][2 * 4 + 3], 0) << "colour 0";

    // Each change just leaves the data: page x 80 leaves 64 texels for a width of 128, palette x
    // 32 lies right behind the palette, and 64 rows from v 1 need a 65th. A width of 0 is refused
    // as well.
    for (auto [part, value] :
         {std::pair(&TextureRegion::pageX, 80), {&TextureRegion::paletteX, 32}, {&TextureRegion::height, 64}, {&TextureRegion::width, 0}}) {
        TextureRegion outside = Region;
        outside.*part = u16(value);
        outside.width = part == &TextureRegion::pageX ? 128 : outside.width;
        EXPECT_FALSE(Vrm_DecodeRegion(file, outside, rgba[0], 64)) << value;
    }
    for (std::size_t cut = 0; cut < file.size(); cut += 13) {  // the buffer has exactly the damaged file's size, so debug builds notice a read behind its end
        const std::vector<u8> damaged(file.begin(), file.begin() + i64(cut));
        Vrm_DecodeRegion(damaged, Region, rgba[0], 64);
    }
}

TEST(TextureReader, CollectsCrateFaces) {
    // The last number is the one that the calls below select by. Palette 99 means x 560, y 1,
    // where the file has no picture, so the atlas for 2 can't be built.
    const CrateFace faces[] = {{Page, Palette, 0, 0, 1}, {Page, Palette, 64, 0, 1}, {Page, 99, 0, 0, 2}};
    const auto atlas = std::make_unique<u32[][CrateAtlasSize * CrateAtlasSize]>(1);
    ASSERT_TRUE(Vrm_BuildAtlas(textureFile(), faces, 1, atlas[0]));
    // Here red is scaled by 255 / 31 and rounded down: texel 1 has red 2, which gives 16, and
    // texel 3 has red 4, which gives 32.
    EXPECT_EQ(atlas[0][1], 0xFF000000u | 2 * 255 / 31);
    EXPECT_EQ(atlas[0][64 + 3], 0xFF000000u | 4 * 255 / 31);
    EXPECT_EQ(atlas[0][128], 0u);
    EXPECT_FALSE(Vrm_BuildAtlas(textureFile(), faces, 2, atlas[0]));

    // These corners span u 64 to 127, which is the second face.
    TextureLayout layout{64, 0, Palette, 127, 0, Page, 64, 63, 127, 63};
    EXPECT_FALSE(Model_PatchFaceUv(layout, faces, 2));
    EXPECT_TRUE(Model_PatchFaceUv(layout, faces, 1));
    EXPECT_EQ(layout.u1, 127);
    EXPECT_EQ(layout.page, CratePage | TexturePageOpaque);
}

TEST(TextureReader, SamplesVideoMemory) {
    std::vector<u16> memory(1024 * 512);
    const std::span<u16, VideoMemory::extent> vram(memory.data(), memory.size());
    // x, y, width and height, then two texels: 12 bytes in all. The first 10 bytes lack a texel
    // and are refused.
    const u16 record[] = {64, 256, 2, 1, 0x4321, 0x0605};
    const std::span<const u8> bytes(reinterpret_cast<const u8*>(record), sizeof record);
    ASSERT_TRUE(Vram_BlitRect(vram, bytes));
    EXPECT_FALSE(Vram_BlitRect(vram, bytes.first(10)));
    for (int i = 0; i < 16; i++) memory[std::size_t(480 * 1024 + 16 + i)] = u16(i);
    TextureLayout face{1, 0, Palette, 0, 0, Page, 0, 0, 0, 0};
    // The face starts at u 1, so offset 1 reads the third four-bit texel of 0x4321, which is 3. In
    // this palette colour i has red i, not i + 1.
    EXPECT_EQ(Vram_SampleRgba(vram, face, 1, 0), 0xFF000000u | 3 * 255 / 31);
    EXPECT_EQ(Vram_SampleRgba(vram, face, 7, 0), 0u);
    // Bits 7 and 8 choose the texel's size. With eight bits, u 2 is the low byte of 0x0605; with
    // sixteen, u 1 is that whole word, a colour without a palette. The last value, 3, yields
    // nothing.
    face.page |= 1 << 7;
    EXPECT_EQ(Vram_SampleRgba(vram, face, 1, 0), 0xFF000000u | 5 * 255 / 31);
    face.page += 1 << 7;
    EXPECT_EQ(Vram_SampleRgba(vram, face, 0, 0), 0xFF000000u | 5 * 255 / 31 | (0x605 >> 5 & 31) * 255 / 31 << 8 | (0x605 >> 10) * 255 / 31 << 16);
    face.page += 1 << 7;
    EXPECT_EQ(Vram_SampleRgba(vram, face, 0, 0), 0u);
}

struct SmallLevel {  // a level with one crate, which is a triangle with one texture
    LevelHeader header;
    InstanceDef instance;
    ModelRecord model;
    ModelLod lod;
    u32 commands[5];
    ConsolePtr<TextureLayout> textures[1];
    TextureLayout layout;
    ModelFrame frame;
    u8 vertices[3][3];
};

SmallLevel& makeLevel() {
    // The level has to lie in the console's memory, because its pointers hold console addresses.
    // Each call overwrites the level of the call before.
    SmallLevel& l = *reinterpret_cast<SmallLevel*>(g_console + 0x1000);
    l = {};
    l.header.instanceCount = 1;
    l.header.instances = &l.instance;
    l.instance.model = &l.model;
    l.model = {"crate", 8, 1, &l.lod};
    l.lod.commands = l.commands;
    l.lod.textures = l.textures;
    l.lod.frame = &l.frame;
    l.lod.scale[1] = 2048;
    const u32 vertex = 1u << 16 | 1;
    const u32 commands[5] = {0, vertex | ModelCommand::NewStrip, vertex, vertex, ModelCommand::End};
    std::copy_n(commands, 5, l.commands);
    l.textures[0] = &l.layout;
    // The corners are inclusive: u 8 to 23 is a width of 16. The fourth corner stays 0 and must
    // not count, since a triangle has three.
    l.layout = {8, 16, Palette, 23, 16, Page, 8, 31, 0, 0};
    l.frame.origin[1] = -100;
    l.frame.verticesAt = sizeof(ModelFrame);
    const u8 vertices[3][3] = {{10, 20, 30}, {20, 220, 30}, {10, 20, 90}};
    std::memcpy(l.vertices, vertices, sizeof vertices);
    return l;
}

TEST(ModelReader, FindsTextureOfGivenSize) {
    SmallLevel& level = makeLevel();
    TextureRegion region;
    ASSERT_TRUE(Model_FindTexturePage(&level.header, sizeof level, 8, true, region));
    EXPECT_EQ(region.pageX, 64);
    EXPECT_EQ(region.paletteY, 480);
    EXPECT_EQ(region.u, 8);
    EXPECT_EQ(region.width, 16);
    EXPECT_FALSE(Model_FindTexturePage(&level.header, sizeof level, 8, false, region));
    EXPECT_FALSE(Model_FindTexturePage(&level.header, sizeof level, 7, true, region));
    EXPECT_FALSE(Model_FindTexturePage(&level.header, offsetof(SmallLevel, layout), 8, true, region)) << "it leads out of the file";
    level.layout.page &= u16(~(3 << 5));
    EXPECT_FALSE(Model_FindTexturePage(&level.header, sizeof level, 8, true, region)) << "half transparent";
}

TEST(ModelReader, MeasuresFirstFrame) {
    SmallLevel& level = makeLevel();
    i16 origin[3];
    i32 span;
    ASSERT_TRUE(Model_LargestSpan(level.model, origin, span));
    // The second coordinate runs from 20 to 220, the widest of the three.
    EXPECT_EQ(span, 200);
    EXPECT_EQ(origin[1], -100);
    ModelHeights heights;
    ASSERT_TRUE(Model_GroundOffsets(level.model, heights));
    // The second coordinate is the height. With the origin at -100 it runs from -80 to 120, and
    // the scale of 2048 halves that: 40 below the ground and 60 above it.
    EXPECT_EQ(heights.lift, 40);
    EXPECT_EQ(heights.top, 60);
    EXPECT_EQ(heights.height, 100);
    // The list now ends before its first vertex, so there is nothing to measure.
    level.commands[1] = ModelCommand::End;
    EXPECT_FALSE(Model_GroundOffsets(level.model, heights));
}

}  // namespace
