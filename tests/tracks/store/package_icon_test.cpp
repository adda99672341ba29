/*
 * Checks how a track's icon is cut out of texture memory. The first test goes the whole way, from
 * a package in the store to pixels, and the second feeds the decoder small hand-made memory. Both
 * write into an IconPicture, whose rows the two halves of a map share.
 */
#include "tracks/store/package_icon.h"

#include "core/ids/archive.h"
#include "tests/support/places.h"
#include "tests/support/test_level.h"
#include "tests/tracks/store/test_package.h"
#include "tracks/runtime/vrm_file.h"
#include "tracks/store/package_store.h"

#include <algorithm>
#include <gtest/gtest.h>

TEST(PackageIcon, ShowsTheMapOfAnInstalledTrack) {
    const ScratchFolder assets;
    // The level's VRM is this entry and its LEV is the next one.
    const int entry = ids::Archive::level(3);
    const auto copy = [](std::span<const u8> file) { return std::vector<u8>(file.begin(), file.end()); };
    TestPackage package;
    package.add("lev", "a.lev", copy(TestLevel_File(entry + 1))).add("vrm", "a.vrm", copy(TestLevel_File(entry)));
    package.writeTo(PackageStore_Folder(assets.path()));
    IconPicture picture;
    ASSERT_TRUE(InstalledPackage_ReadIconPicture(assets.path(), package.pin(), picture));
    EXPECT_GT(picture.width1, 0);
    EXPECT_GT(picture.width2, 0);
    const u16* const pixels = picture.pixels[0];
    EXPECT_GT(std::count_if(pixels, pixels + IconPicture::Size * (picture.height1 + picture.height2), [](u16 p) { return p != 0; }), 100);
    EXPECT_FALSE(InstalledPackage_ReadIconPicture(assets.path(), std::string(64, '0'), picture));
}

TEST(PackageIcon, ReadsEveryKindOfColours) {
    VideoMemory vram(VramWidth * VramHeight);
    for (u16 i = 0; i < 256; ++i) vram[256 * VramWidth + i] = u16(1000 + i);
    vram[64] = 0x4321;  // first word of the second texture page
    vram[65] = 0x00FF;
    IconPicture picture = {};
    i32 width, height;
    const auto decode = [&](u16 colours, u8 u0, u8 u1, u8 v2, i32 firstRow, u16 palette = 256 << 6) {
        const TextureLayout icon = {u0, 0, palette, u1, 0, u16(1 | colours << 7), u0, v2, u1, v2};
        return IconPicture_DecodeIcon(vram, icon, picture, firstRow, width, height);
    };
    EXPECT_TRUE(decode(0, 1, 3, 1, 0));
    // The nibbles of 0x4321 are read from the low end, 1, 2, 3, 4, so texel 1 has colour 2.
    EXPECT_EQ(picture.pixels[0][0], 1002);
    EXPECT_EQ(picture.pixels[0][1], 1003);
    EXPECT_TRUE(decode(1, 1, 3, 1, 2));
    EXPECT_EQ(picture.pixels[2][0], 1000 + 0x43);
    EXPECT_EQ(picture.pixels[2][1], 1000 + 0xFF);
    EXPECT_TRUE(decode(2, 0, 1, 1, 3));
    EXPECT_EQ(picture.pixels[3][0], 0x4321);
    EXPECT_FALSE(decode(3, 0, 1, 1, 0));
    // Palette column 49 starts at 49 * 16 = 784, and 256 colours from there would end at 1040,
    // beyond a row of 1024.
    EXPECT_FALSE(decode(1, 0, 1, 1, 0, 49)) << "the palette ends outside the memory";
    // 65 rows from row 63 end exactly at 128; one row lower they no longer fit.
    EXPECT_TRUE(decode(0, 0, 1, 65, 63));
    EXPECT_FALSE(decode(0, 0, 1, 65, 64));
    EXPECT_FALSE(decode(0, 2, 2, 1, 0));
}
