// Reads pictures from the game's texture files and its video memory as RGBA, for the models that the multiworld adds. All positions are checked against the
// buffer, so a damaged file gives no picture.
#pragma once
#include "game/draw/extra_pictures.h"
#include <span>

inline constexpr int TexturePageColumns = 1024, TexturePageRows = 512;
using VideoMemory = std::span<const u16, std::size_t(TexturePageColumns) * TexturePageRows>;

struct TextureRegion {  // place of a texture and of its palette
    u16 pageX, pageY;   // page's position in video memory
    u16 paletteX, paletteY;
    u8 u, v;
    u16 width, height;
    u8 mode;  // 0: 4 bits per texel, 1: 8 bits
};

// A texture of the crates that are put on custom tracks. All of them lie in one common picture: index i of the list is cell i, with four cells in a row.
struct CrateFace {
    u16 page, palette;  // as in TextureLayout
    u8 u, v;
    u8 kind;  // texture file that has the texture
};
inline constexpr int CrateCell = 64, CrateAtlasSize = 256;

// Colour at (u, v), counted from the texture's first corner; 0 for a transparent texel and outside of the video memory.
u32 Vram_SampleRgba(VideoMemory vram, const TextureLayout& face, int u, int v);
// `record` holds x, y, width and height, then the texels.
bool Vram_BlitRect(std::span<u16, VideoMemory::extent> vram, std::span<const u8> record);

// The texture (4 bits per texel) and its palette must each lie in a single picture of the file. `stride`: bytes in a row of the result.
bool Vrm_DecodeRegion(std::span<const u8> file, const TextureRegion& region, u8* rgba, std::size_t stride);
// Fills the cells of one kind. Returns false when a texel is missing.
bool Vrm_BuildAtlas(std::span<const u8> file, std::span<const CrateFace> faces, int kind, u32 (&rgba)[CrateAtlasSize * CrateAtlasSize]);
bool Model_PatchFaceUv(TextureLayout& layout, std::span<const CrateFace> faces, int row);  // false if the layout belongs to another texture
