// The texture-page word: where a texture lies, its format, and how it blends.
#pragma once
#include "renderer/draw_split.h"

namespace TexPage {
inline constexpr u32 EnvironmentBits = 0x1FF;                // bits that command E1 can set; the command clears the rest
enum Source : u32 { Vram, SourceB, SourceA, SourceD };       // pages of `SourceA` and `SourceD` can lie in textures outside video memory
inline constexpr i16 number(u16 page) { return page & 31; }  // place in video memory: bits 0-3 are x / 64, bit 4 is y / 256
inline constexpr u32 blend(u16 page) { return page >> 5 & 3; }
inline constexpr bool direct(u16 page) { return page & 0x100; }  // true: the texels are 15-bit colours, not indices into a palette
inline constexpr bool dithers(u16 page) { return page & 0x200; }
inline constexpr u32 tag(u16 page) { return page >> 10 & 15; }
inline constexpr Source source(u16 page) { return Source(page >> 14); }
inline constexpr bool hasRecolour(u16 page) { return (page & 0x3000) && tag(page) >= 4 && tag(page) <= 12; }
inline constexpr TextureKind kind(u16 page) { return direct(page) ? TextureKind::Direct15 : TextureKind(page >> 7 & 1); }
}  // namespace TexPage
