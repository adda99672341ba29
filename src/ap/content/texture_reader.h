// Reads pictures from the game's texture files.
#pragma once
#include "game/draw/extra_pictures.h"
#include <span>

inline constexpr int TexturePageColumns = 1024, TexturePageRows = 512;
using VideoMemory = std::span<const u16, std::size_t(TexturePageColumns) * TexturePageRows>;

struct TextureRegion {
    u16 pageX, pageY;  // corner of the texture page in the video memory; u and v count from there
    u16 paletteX, paletteY;
    u8 u, v;
    u16 width, height;
    u8 mode;  // 0: 4 bits per texel; 1: 8 bits, which `Vrm_DecodeRegion` can't read
};

// A texture of a borrowed model, such as a crate. `Vrm_BuildAtlas` copies these textures into one picture, which has four cells in a row.
struct CrateFace {
    u16 page, palette;  // as in TextureLayout
    u8 u, v;
    u8 kind;  // the caller's number for the texture's file
};
inline constexpr int CrateCell = 64, CrateAtlasSize = 256;

// 0xAABBGGRR; 0: transparent or unreadable. u and v count from the texture's first corner.
u32 Vram_SampleRgba(VideoMemory vram, const TextureLayout& face, int u, int v);
// `record`: x, y, width, height and the texels, as 16-bit words.
bool Vram_BlitRect(std::span<u16, VideoMemory::extent> vram, std::span<const u8> record);

// stride: bytes in a row of `rgba`. False: the texture can't be read, for example because it hasn't 4 bits per texel.
bool Vrm_DecodeRegion(std::span<const u8> file, const TextureRegion& region, u8* rgba, std::size_t stride);
// Copies the textures whose kind is `kind` from the file: that of `faces[i]` into cell i. False: the file lacks a texture or a palette.
bool Vrm_BuildAtlas(std::span<const u8> file, std::span<const CrateFace> faces, int kind, u32 (&rgba)[CrateAtlasSize * CrateAtlasSize]);
// Points the layout to cell `row`. False: the layout has another page or palette than `faces[row]`.
bool Model_PatchFaceUv(TextureLayout& layout, std::span<const CrateFace> faces, int row);
