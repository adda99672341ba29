// The texture-page word of packets and of the drawing state.
#pragma once
#include "renderer/draw_split.h"

namespace TexPage {
inline constexpr u32 EnvironmentBits = 0x1FF;                // bits that the E1 command sets
enum Source : u32 { Vram, SourceB, SourceA, SourceD };       // bits 14-15; pages of SourceA and SourceD can lie in textures outside video memory
inline constexpr i16 number(u16 page) { return page & 31; }  // bits 0-3: x / 64; bit 4: y / 256
inline constexpr u32 blend(u16 page) { return page >> 5 & 3; }
inline constexpr bool direct(u16 page) { return page & 0x100; }  // 15-bit texels
inline constexpr bool dithers(u16 page) { return page & 0x200; }
inline constexpr u32 tag(u16 page) { return page >> 10 & 15; }
inline constexpr Source source(u16 page) { return Source(page >> 14); }
inline constexpr bool hasRecolour(u16 page) { return (page & 0x3000) && tag(page) >= 4 && tag(page) <= 12; }
inline constexpr TextureKind kind(u16 page) { return direct(page) ? TextureKind::Direct15 : TextureKind(page >> 7 & 1); }
}  // namespace TexPage
