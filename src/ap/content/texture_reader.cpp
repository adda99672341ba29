/*
 * Decodes textures from two sources: video memory that is already filled, and a file holding a
 * list of images for it. For files, `pictureOf` finds the image that covers a wanted rectangle,
 * and the readers look up 4-bit indices there and colours in a 16-entry palette, which may lie in
 * another image. `Vrm_BuildAtlas` and `Model_PatchFaceUv` belong together: both derive a face's
 * cell from its index in the same list, so they must be given the same list and keep the same
 * formula.
 */
#include "ap/content/texture_reader.h"
#include "core/file_words.h"
#include <cstring>

namespace {

constexpr std::size_t LargestFile = 458808, ShortestFile = 28;
constexpr std::size_t Cells = 4;  // cells in a row of the picture that `Vrm_BuildAtlas` fills

struct Picture {  // x, y: place in the video memory; `texels` points into the file
    u16 x, y, width, height;
    const u8* texels;

    // Has to hold for a place before `texel` reads it, because `texel` checks nothing.
    bool covers(int atX, int atY, int w, int h) const { return atX >= x && atY >= y && atX + w <= x + width && atY + h <= y + height; }
    u16 texel(int atX, int atY) const {
        u16 value;
        // Copied bytewise, since the texels may lie at an odd address in the file.
        std::memcpy(&value, texels + 2 * (std::size_t(atY - y) * width + std::size_t(atX - x)), sizeof value);
        return value;
    }
};

// Width 0: no picture covers this whole part of the video memory.
Picture pictureOf(std::span<const u8> file, int x, int y, int width, int height) {
    if (file.size() > LargestFile) file = file.first(LargestFile);
    if (file.size() < ShortestFile || wordAt(file, 0) != VramImageList) return {};
    std::size_t at = 4;
    // Each record is a length word followed by that many bytes. A length too small for the image
    // header, such as 0, ends the walk.
    for (u32 length; (length = wordAt(file, at)) >= sizeof(VramImage) && length <= file.size() - at - 4; at += 4 + length) {
        VramImage image;
        std::memcpy(&image, file.data() + at + 4, sizeof image);
        const Picture picture{image.x, image.y, image.width, image.height, file.data() + at + 4 + sizeof image};
        const std::size_t bytes = std::size_t(2) * image.width * image.height;
        // An image whose texels don't fit in its record is passed over: 64 x 32 needs 4096 bytes
        // after the header. The result points into `file`, so it lives no longer than that.
        if (bytes <= length - sizeof image && picture.covers(x, y, width, height)) return picture;
    }
    return {};
}

// Stretches 5 bits to 8: 31 becomes 255, and 16 becomes 131.
u8 fullRange(u16 texel, int shift) { return u8((texel >> shift & 31) * 255 / 31); }
u32 toRgba(u16 texel) {  // black is transparent, whatever the texel's top bit says
    if (!(texel & 0x7FFF)) return 0;
    return fullRange(texel, 0) | u32(fullRange(texel, 5)) << 8 | u32(fullRange(texel, 10)) << 16 | 0xFF000000u;
}

int pageX(u16 page) { return (page & 15) * 64; }
int pageY(u16 page) { return (page >> 4 & 1) * 256; }
int paletteX(u16 palette) { return (palette & 63) * 16; }
int paletteY(u16 palette) { return palette >> 6 & 511; }

}  // namespace

u32 Vram_SampleRgba(VideoMemory vram, const TextureLayout& face, int u, int v) {
    const int mode = face.page >> 7 & 3, perTexel = 2 - mode;  // a word of video memory holds 1 << `perTexel` texels: 4, 2 or 1
    if (mode > 2) return 0;
    // `u` and `v` count from the face's first corner.
    u += face.u0;
    const int x = pageX(face.page) + (u >> perTexel), y = pageY(face.page) + face.v0 + v;
    auto texelAt = [&vram](int column, int row) -> u16 {
        const bool inside = column >= 0 && column < TexturePageColumns && row >= 0 && row < TexturePageRows;
        // Outside the video memory the texel reads as 0, which ends up transparent.
        return inside ? vram[std::size_t(row) * TexturePageColumns + std::size_t(column)] : 0;
    };
    u16 texel = texelAt(x, y);
    if (mode < 2) {
        const int bits = 4 << mode;
        // Picks the texel's bits out of its word. In mode 0, u = 6 lies in word 1 at place 2, so
        // the word is shifted by 8 and masked with 15. Mode 2 skips this, as the word is the
        // colour itself.
        const int index = texel >> (u & ((1 << perTexel) - 1)) * bits & ((1 << bits) - 1);
        texel = texelAt(paletteX(face.palette) + index, paletteY(face.palette));
    }
    return toRgba(texel);
}

bool Vram_BlitRect(std::span<u16, VideoMemory::extent> vram, std::span<const u8> record) {
    u16 rect[4];
    if (record.size() < sizeof rect) return false;
    std::memcpy(rect, record.data(), sizeof rect);
    const auto [x, y, width, height] = rect;
    const std::size_t row = std::size_t(2) * width;
    // All tests come before the first write, so a refused record leaves the video memory
    // unchanged. Data beyond the rectangle is ignored.
    if (!width || !height || x + width > TexturePageColumns || y + height > TexturePageRows || row * height > record.size() - sizeof rect) return false;
    for (std::size_t i = 0; i < height; i++) std::memcpy(&vram[(y + i) * TexturePageColumns + x], record.data() + sizeof rect + i * row, row);
    return true;
}

bool Vrm_DecodeRegion(std::span<const u8> file, const TextureRegion& region, u8* rgba, std::size_t stride) {
    if (region.mode != 0 || !region.width || !region.height) return false;
    const int left = region.pageX + region.u / 4, top = region.pageY + region.v;
    // Counts the words that the texels touch, including partly used ones. For u = 6 and width 16
    // the region starts at place 2 of its first word, and (2 + 16 + 3) / 4 gives 5 words.
    const int columns = (region.u % 4 + region.width + 3) / 4;
    const Picture picture = pictureOf(file, left, top, columns, region.height), palette = pictureOf(file, region.paletteX, region.paletteY, 16, 1);
    if (!picture.width || !palette.width) return false;
    for (int y = 0; y < region.height; y++)
        for (int x = 0; x < region.width; x++) {
            const int u = region.u % 4 + x;
            const int index = picture.texel(left + u / 4, top + y) >> u % 4 * 4 & 15;
            const u16 texel = palette.texel(region.paletteX + index, region.paletteY);
            // Multiplies by 8, so the brightest value is 248 here, not 255 as in `toRgba`.
            const u8 colour[4] = {u8((texel & 31) * 8), u8((texel >> 5 & 31) * 8), u8((texel >> 10 & 31) * 8), u8(texel & 0x7FFF ? 255 : 0)};
            std::memcpy(rgba + std::size_t(y) * stride + std::size_t(x) * 4, colour, sizeof colour);
        }
    return true;
}

static bool readCell(std::span<const u8> file, const CrateFace& face, u32* cell) {
    const Picture palette = pictureOf(file, paletteX(face.palette), paletteY(face.palette), 16, 1);
    // The cell is read from the start of a word, so `face.u` must be a multiple of 4.
    const int left = pageX(face.page) + face.u / 4, top = pageY(face.page) + face.v;
    const Picture picture = pictureOf(file, left, top, CrateCell / 4, CrateCell);
    if (!palette.width || !picture.width) return false;
    for (int y = 0; y < CrateCell; y++)
        for (int x = 0; x < CrateCell; x++) {
            const int index = picture.texel(left + x / 4, top + y) >> x % 4 * 4 & 15;
            cell[y * CrateAtlasSize + x] = toRgba(palette.texel(paletteX(face.palette) + index, paletteY(face.palette)));
        }
    return true;
}

bool Vrm_BuildAtlas(std::span<const u8> file, std::span<const CrateFace> faces, int kind, u32 (&rgba)[CrateAtlasSize * CrateAtlasSize]) {
    // Four cells make a row: face 5 lands one cell right and one cell down. Faces of another kind
    // leave their cells untouched, and a failure leaves the cells already written.
    for (std::size_t row = 0; row < faces.size(); row++)
        if (faces[row].kind == kind && !readCell(file, faces[row], rgba + (row / Cells * CrateAtlasSize + row % Cells) * CrateCell)) return false;
    return true;
}

bool Model_PatchFaceUv(TextureLayout& layout, std::span<const CrateFace> faces, int row) {
    const CrateFace& face = faces[std::size_t(row)];
    // A layout that doesn't use this face's page and palette is left unchanged.
    if (layout.page != face.page || layout.palette != face.palette) return false;
    // The distance from the face's old corner to its cell. It may be negative; the cast to u8
    // wraps the sum back into range.
    const int right = row % int(Cells) * CrateCell - face.u, down = row / int(Cells) * CrateCell - face.v;
    for (u8* u : {&layout.u0, &layout.u1, &layout.u2, &layout.u3}) *u = u8(*u + right);
    for (u8* v : {&layout.v0, &layout.v1, &layout.v2, &layout.v3}) *v = u8(*v + down);
    // Keeps the layout's own opaque bits and takes the rest from the atlas page.
    layout.page = u16(CratePage | (layout.page & TexturePageOpaque));
    return true;
}
