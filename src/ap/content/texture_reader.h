// Reads pictures from the game's texture files and its video memory as RGBA. Nothing outside of the given data is read, whatever a damaged file says.
#pragma once
#include "game/draw/extra_pictures.h"
#include <span>

inline constexpr int TexturePageColumns = 1024, TexturePageRows = 512;
using VideoMemory = std::span<const u16, std::size_t(TexturePageColumns) * TexturePageRows>;

struct TextureRegion {  // place of a texture and of its palette
    u16 pageX, pageY;   // position of the page in the video memory; u and v count from there
    u16 paletteX, paletteY;
    u8 u, v;
    u16 width, height;
    u8 mode;  // 0: 4 bits per texel; 1: 8 bits, which Vrm_DecodeRegion can't read
};

// Place of a borrowed model's texture in the texture file of its own level. `Vrm_BuildAtlas` copies a list of these textures into one picture, four in a row:
// `faces[i]` into cell i.
struct CrateFace {
    u16 page, palette;  // as in TextureLayout
    u8 u, v;
    u8 kind;  // the caller's number for the file that has the texture
};
inline constexpr int CrateCell = 64, CrateAtlasSize = 256;

// Colour at (u, v) as 0xAABBGGRR; u and v count from the texture's first corner. 0: transparent, or can't be read.
u32 Vram_SampleRgba(VideoMemory vram, const TextureLayout& face, int u, int v);
// Copies a picture into the video memory; false if the record is damaged. `record` holds x, y, width and height, then the texels, all as 16-bit words.
bool Vram_BlitRect(std::span<u16, VideoMemory::extent> vram, std::span<const u8> record);

// Writes the texture to `rgba`; `stride`: bytes in a row there. False if the texture can't be read, for example because it hasn't 4 bits per texel.
bool Vrm_DecodeRegion(std::span<const u8> file, const TextureRegion& region, u8* rgba, std::size_t stride);
// Copies the textures whose CrateFace::kind is `kind` from the file into their cells of the common picture. False if the file lacks a texture or a palette.
bool Vrm_BuildAtlas(std::span<const u8> file, std::span<const CrateFace> faces, int kind, u32 (&rgba)[CrateAtlasSize * CrateAtlasSize]);
// Makes the layout point to cell `row` of the common picture. False if the layout has another page or palette than `faces[row]`.
bool Model_PatchFaceUv(TextureLayout& layout, std::span<const CrateFace> faces, int row);
