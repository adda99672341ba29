// Pictures out of the game's own texture files and video memory, as RGBA, for the models that the multiworld adds. Everything is checked
// against the buffer: a damaged file gives no picture.
#pragma once
#include "game/draw/extra_pictures.h"
#include <span>

inline constexpr int TexturePageColumns = 1024, TexturePageRows = 512;
using VideoMemory = std::span<const u16, std::size_t(TexturePageColumns) * TexturePageRows>;

struct TextureRegion {  // of a texture with a palette
    u16 pageX, pageY;   // in video memory
    u16 paletteX, paletteY;
    u8 u, v;
    u16 width, height;
    u8 mode;  // 0 4-bit, 1 8-bit
};

// A texture of the crates that are put on custom tracks, and its place in their common picture: cell i of the list, four in a row.
struct CrateFace {
    u16 page, palette;  // as in TextureLayout
    u8 u, v;
    u8 kind;  // which texture file has it
};
inline constexpr int CrateCell = 64, CrateAtlasSize = 256;

// At (u, v) from the texture's first corner; 0 for a transparent texel and outside.
u32 Vram_SampleRgba(VideoMemory vram, const TextureLayout& face, int u, int v);
// The record: x, y, width and height, then the texels.
bool Vram_BlitRect(std::span<u16, VideoMemory::extent> vram, std::span<const u8> record);

// 4-bit texture and palette must each lie in one picture of the file. Rows of stride bytes.
bool Vrm_DecodeRegion(std::span<const u8> file, const TextureRegion& region, u8* rgba, std::size_t stride);
// Fills the cells of one kind. False when a texel is missing.
bool Vrm_BuildAtlas(std::span<const u8> file, std::span<const CrateFace> faces, int kind, u32 (&rgba)[CrateAtlasSize * CrateAtlasSize]);
bool Model_PatchFaceUv(TextureLayout& layout, std::span<const CrateFace> faces, int row);  // false when it is another texture
