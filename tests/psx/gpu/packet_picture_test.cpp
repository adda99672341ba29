// Draws packets for the console's graphics processor, and checks the pictures.
#include "core/dev_switches.h"
#include "psx/gpu/draw_library.h"
#include "psx/gpu/frame_end.h"
#include "renderer/vram.h"
#include "tests/psx/gpu/packet_list.h"
#include "tests/renderer/stage.h"
#include "tests/support/places.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <fstream>

namespace {
constexpr int Width = 512, Height = 216;
constexpr int CellWidth = 42, CellHeight = 40, KindCount = 12;
// The low bits count steps of 64 pixels in video memory: 8, 9 and 10 are x = 512, 576 and 640,
// where `loadTextures` writes. Bits 7 and 8 choose 4, 8 or 15 bits per texel. The palette is at x
// = 0 in row 480.
enum { Page4 = 8, Page8 = 9 | 1 << 7, Page15 = 10 | 2 << 7, Palette = 480 << 6 };

u16 pixel(int red, int green, int blue, int mask = 0) { return u16(red | green << 5 | blue << 10 | mask << 15); }

// Creates 32 x 32 textures with 4, 8 and 15 bits per texel: rings with plain and half transparent colours, and a hole in the middle.
void loadTextures() {
    // The mask bit in entries 1 and 2 makes those texels half transparent when the primitive asks
    // for it. Entry 0 is the hole, since a texel of 0 is not drawn.
    const u16 palette[16] = {0, pixel(31, 31, 31, 1), pixel(31, 16, 0, 1), pixel(31, 4, 4), pixel(4, 31, 4), pixel(4, 4, 31), pixel(31, 31, 4)};
    Vram_LoadImage({0, 480, 16, 1}, palette);
    for (int y = 0; y < 32; ++y)
        for (int x = 0; x < 32; ++x) {
            // Counts square rings from 0 in the middle to 15 at the edge. Rings 0 to 3 are the
            // hole, 4 to 9 use the two masked colours, and the outer ones have a plain colour for
            // each quarter. For example, x = 20, y = 5 is ring 10 and gives entry 4.
            const int ring = std::max(std::abs(2 * x - 31), std::abs(2 * y - 31)) / 2;
            const int i = ring < 4 ? 0 : ring < 10 ? 1 + (x > 15) : 3 + (x > 15) + 2 * (y > 15);
            // Four texels share a word, with the leftmost in the lowest bits: x = 6 goes to word
            // 513, shifted by 8. The bits are only added, so this area must be empty or already
            // hold the same textures.
            g_vramMirror[y][512 + x / 4] |= u16(i << x % 4 * 4);
            g_vramMirror[y][576 + x / 2] |= u16(i << x % 2 * 8);
            g_vramMirror[y][640 + x] = palette[i];
        }
    // The loop wrote to the mirror directly, so the change must be reported here. One rectangle, x
    // = 512 to 703, covers all three textures.
    Vram_QueueDirtyRect(512, 0, 192, 32);
}

constexpr u32 Red = 0x2020FF, Green = 0x20FF20, Blue = 0xFF2020, White = 0xFFFFFF, Grey = 0x808080;

class PacketPictures : public Stage {
protected:
    void SetUp() override {
        Stage::SetUp();
        PacketList_ShowPicture(Width, Height);
        showDisplay(0, 0, Width, Height, {0, 0, 0});
        loadTextures();
    }

    // The upper halves of the first two texture words carry the palette and the page; those of the
    // other two are unused. The right and lower edges use 32, one past the last texel.
    void textured(u32 code, int x, int y, u32 page, u32 colour = Grey) {
        const int r = x + 32, b = y + 32;
        list.add({code << 24 | colour, Xy(x, y), Uv(0, 0, Palette), Xy(r, y), Uv(32, 0, page), Xy(x, b), Uv(0, 32), Xy(r, b), Uv(32, 32)});
    }

    // `kind`: column of the sheet; `half`: 0 opaque, 2 half transparent; `blend`: blend mode, 0 to 3
    void primitive(int kind, int x, int y, u32 half, u32 blend) {
        const int r = x + 32, b = y + 32;
        const u32 page = blend << 5;
        const auto code = [&](u32 c) { return (c | half) << 24; };
        // Untextured primitives and rectangles have no page word of their own, so they take the
        // blend mode, and kind 11 also its texture page, from this setting.
        list.add({0xE1000000 | page | Page4});
        switch (kind) {
        case 0: list.add({code(0x20) | 0x4080C0, Xy(x, y), Xy(r, y), Xy(x, b)}); break;
        case 1: list.add({code(0x28) | 0x4080C0, Xy(x + 6, y), Xy(r, y), Xy(x, b), Xy(r - 6, b)}); break;
        case 2: list.add({code(0x30) | Red, Xy(x, y), Green, Xy(r, y), Blue, Xy(x + 16, b)}); break;
        case 3: list.add({code(0x38) | Red, Xy(x, y), Green, Xy(r, y), Blue, Xy(x, b), White, Xy(r, b)}); break;
        case 4: textured(0x2C | half, x, y, Page4 | page); break;
        case 5: textured(0x2C | half, x, y, Page8 | page, 0x4080C0); break;
        // The lowest bit of 0x2D keeps the texture's own colours, so the tint has no effect here,
        // unlike in the column before.
        case 6: textured(0x2D | half, x, y, Page15 | page, 0x4080C0); break;
        case 7: list.add({code(0x34) | Red, Xy(x, y), Uv(0, 0, Palette), Green, Xy(r, y), Uv(32, 0, Page4 | page), Blue, Xy(x, b), Uv(0, 32)}); break;
        case 8:
            list.add({code(0x3C) | Red, Xy(x, y), Uv(0, 0, Palette), Green, Xy(r, y), Uv(32, 0, Page4 | page), Blue, Xy(x, b), Uv(0, 32), White, Xy(r, b),
                      Uv(32, 32)});
            break;
        case 9:
            list.add({code(0x40) | White, Xy(x, y), Xy(r, b)});
            list.add({code(0x50) | Red, Xy(x, b), Blue, Xy(r, y)});
            // Three connected segments that leave the left side open. The last word is the end
            // mark of the line, not a point.
            list.add({code(0x4C) | Green, Xy(x, y), Xy(r, y), Xy(r, b), Xy(x, b), 0x55555555});
            break;
        case 10:
            // Only 0x60 carries a size. The others have fixed ones: 16 x 16 for 0x78, 8 x 8 for
            // 0x70 and a single pixel for 0x68.
            list.add({code(0x60) | 0x4080C0, Xy(x, y), Xy(20, 12)});
            list.add({code(0x78) | Green, Xy(x + 16, y + 16)});
            list.add({code(0x70) | Red, Xy(x, y + 20)});
            list.add({code(0x68) | White, Xy(x + 12, y + 20)});
            break;
        case 11:
            list.add({code(0x64) | Grey, Xy(x, y), Uv(0, 0, Palette), Xy(32, 14)});
            list.add({code(0x7C) | Grey, Xy(x, y + 16), Uv(16, 16, Palette)});
            list.add({code(0x74) | Grey, Xy(x + 18, y + 16), Uv(8, 8, Palette)});
            break;
        }
    }

    void sheet() {
        list.clear();
        // Striped background, so that the blend modes have something to mix with: grey columns
        // alternate with columns whose red rises from 0 to 248.
        for (int x = 0; x < Width; x += 8) list.add({0x60000000 | (x & 8 ? 0x606060u : u32(x / 2) | 0x603000u), Xy(x, 0), Xy(8, 200)});
        // Row 0 is opaque; rows 1 to 4 are half transparent with blend modes 0 to 3.
        for (int row = 0; row < 5; ++row)
            for (int kind = 0; kind < KindCount; ++kind) primitive(kind, kind * CellWidth + 5, row * CellHeight + 4, row ? 2 : 0, u32(row ? row - 1 : 0));
        // The sheet's last row: two colour ramps, the second one dithered; a rectangle larger than the drawing area; a piece of texture that repeats itself.
        for (u32 dither : {0u, 0x200u}) {
            const int x = dither ? 180 : 4;
            list.add({0xE1000000 | dither});
            list.add({0x38000000, Xy(x, 202), 0x303030, Xy(x + 170, 202), 0, Xy(x, 214), 0x303030, Xy(x + 170, 214)});
        }
        // Both corners belong to the drawing area, so just 20 x 8 pixels of the next rectangle may
        // appear.
        list.add({0xE3000000 | 360 | 204 << 10, 0xE4000000 | 379 | 211 << 10});
        list.add({0x60FFFFFF, Xy(350, 200), Xy(100, 16)});
        // Opens the whole picture again and sets a texture window in units of 8 texels. The mask
        // of 30 keeps the low four bits of each coordinate and the offset adds 16 to u, so columns
        // 16 to 31 and rows 0 to 15 repeat.
        list.add({0xE3000000, 0xE4000000 | 511 | 215 << 10, 0xE1000400 | Page4, 0xE2000000 | 30 | 30 << 5 | 2 << 10});
        list.add({0x64808080, Xy(400, 201), Uv(0, 0, Palette), Xy(100, 14)});
        // Settings outlive the list, so the window must be off before the same list is drawn again
        // at another scale.
        list.add({0xE2000000});
    }

    // The texture page left by an earlier drawing is cleared, so that each scale starts alike. The
    // picture is read before `Fps_Tick` ends the frame.
    CapturedPicture drawn(int scale) {
        g_rendererOptions.renderScale = scale;
        g_gpuState.draw.texturePage = 0;
        DrawOTag(list.first());
        const CapturedPicture picture = Capture_ReadScene();
        Fps_Tick();
        return picture;
    }

    PacketList list;
};

// Averages each block of `scale` x `scale` pixels and leaves out alpha. At scale 2, pixel (5, 3)
// is added to (2, 1). The picture must be exactly `scale` times the normal size, or the index
// would leave `sums`.
std::vector<int> shrunk(const CapturedPicture& picture, int scale) {
    std::vector<int> sums(std::size_t(Width * Height * 3));
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x)
            for (int c = 0; c < 3; ++c)
                sums[std::size_t((y / scale * Width + x / scale) * 3 + c)] += picture.pixels[std::size_t((y * picture.width + x) * 4 + c)];
    for (int& sum : sums) sum /= scale * scale;
    return sums;
}
}  // namespace

TEST_F(PacketPictures, EveryPrimitiveInEveryBlendMode) {
    DevSwitches& dev = Dev_Switches();
    const DevSwitches before = dev;
    const ScratchFolder folder;
    const std::string path = folder.path().string();
    dev.shotDir = path.c_str();
    dev.shotFrom = dev.frameCounter;
    dev.shotEvery = 1;
    sheet();
    const CapturedPicture picture = drawn(1);
    char name[32];
    std::snprintf(name, sizeof name, "/f%06d.bmp", dev.shotFrom);
    std::ifstream bmp(path + name, std::ios::binary | std::ios::ate);
    // A BMP header has 54 bytes, and rows of 1536 bytes need no padding. If the file is missing,
    // `tellg` gives -1 and the check fails.
    EXPECT_EQ(bmp.tellg(), 54 + Width * Height * 3);
    // The switches are shared by the whole program, so they are put back before the next test.
    dev = before;
    expectPicture(picture, "packets", 4);
}

TEST_F(PacketPictures, LargerPicturesAreOnlySharper) {
    sheet();
    const std::vector<int> plain = shrunk(drawn(1), 1);
    for (int scale : {2, 4}) {
        const std::vector<int> large = shrunk(drawn(scale), scale);
        double sum = 0;
        int different = 0;
        for (std::size_t i = 0; i < plain.size(); ++i) {
            sum += std::abs(plain[i] - large[i]);
            different += std::abs(plain[i] - large[i]) > 32;
        }
        // Edges may change with the scale, but the colours as a whole may not: the mean difference
        // is limited, and so is the share of channels that differ by more than 32.
        EXPECT_LT(sum / double(plain.size()), 2.5) << scale;
        EXPECT_LT(different, int(plain.size()) / 30) << scale;
    }
}

// Draws a picture into video memory outside the screen, and uses that picture and the screen itself as textures.
TEST_F(PacketPictures, WhatIsDrawnCanBeATexture) {
    list.clear();
    // The area is 32 x 32 pixels at (768, 256), and the offset moves the origin there. In the
    // offset word y starts at bit 11, but in the area words at bit 10.
    list.add({0xE3000000 | 768 | 256 << 10, 0xE4000000 | 799 | 287 << 10, 0xE5000000 | 768 | (256 << 11), 0xE1000000});
    list.add({0x28000000 | Red, Xy(0, 0), Xy(32, 0), Xy(0, 32), Xy(32, 32)});
    list.add({0x28000000 | Blue, Xy(8, 8), Xy(24, 8), Xy(8, 24), Xy(24, 24)});
    list.add({0xE3000000, 0xE4000000 | 511 | 215 << 10, 0xE5000000, 0xE1000400});
    // 12 is x = 768 and 16 adds 256 to y, which is the square just drawn. Screen pixel (116, 116)
    // therefore shows its texel (16, 16), inside the blue part.
    textured(0x2D, 100, 100, 12 | 16 | 2 << 7);
    textured(0x2D, 200, 100, 0 | 2 << 7);  // the texture is the upper left corner of the screen itself
    const CapturedPicture picture = drawn(1);
    EXPECT_NEAR(pixelOf(picture, 102, 102).red, 255, 8);
    EXPECT_NEAR(pixelOf(picture, 116, 116).blue, 255, 8);
    // Blue here would mean that the second quad still used the first one's texture.
    EXPECT_EQ(pixelOf(picture, 216, 116).blue, 0);
}
