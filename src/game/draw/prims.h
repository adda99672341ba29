// Writers of plain drawing packets. Each puts its packet at the arena's cursor and at the head of an ordering-table entry's list, and returns the
// packet's token. Nobody looks at the end of the arena here: the callers reserve room first. Colours are RGB, positions x low and y high.
#pragma once
#include "game/draw/display_buffer.h"

namespace PolyCode {  // top byte of a packet's first colour word
inline constexpr u32 F3 = 0x20, F4 = 0x28, FT4 = 0x2C, G3 = 0x30, G4 = 0x38;
}

u32 Prim_AddPolyF4(PrimArena& arena, u32* entry, u32 rgb, u32 xy0, u32 xy1, u32 xy2, u32 xy3);
u32 Prim_AddPolyG4(PrimArena& arena, u32* entry, u32 rgb0, u32 xy0, u32 rgb1, u32 xy1, u32 rgb2, u32 xy2, u32 rgb3, u32 xy3);
u32 Prim_AddPolyG3(PrimArena& arena, u32* entry, u32 rgb0, u32 xy0, u32 rgb1, u32 xy1, u32 rgb2, u32 xy2);
u32 Prim_AddPolyF3TopRow(PrimArena& arena, u32* entry, u32 rgb, i32 x0, i32 x1, u32 xy2);  // hangs from the top row of the screen

// What the drawer of level blocks prepares for the textured quads of a 3 x 3 grid.
struct GridQuadScratch {
    u32 colour;
    u16 uOrigin, vOrigin, uLimit, vLimit, uBias;
    u32 uv[4];       // upper halves from the caller: the palette in 0, the texture page in 1
    u32 cell[3][9];  // x or u low, y or v high
};
struct GridCorner {
    u32 xy, uv;  // cells
};
// These write at a place of the caller's and return the one behind the packet.
u32* Prim_AddGridQuadFT4(GridQuadScratch& scratch, u32* at, u32* entry, const GridCorner (&corner)[4]);
u32* Prim_AddGridQuadFT4RowsA(GridQuadScratch& scratch, u32* at, u32* entry, u32 a, u32 b);  // a, b: byte offsets in the rows
u32* Prim_AddGridQuadFT4RowsB(GridQuadScratch& scratch, u32* at, u32* entry, u32 a, u32 b);
u32* Prim_AddGridQuadFT4RowsC(GridQuadScratch& scratch, u32* at, u32* entry, u32 a, u32 b);
