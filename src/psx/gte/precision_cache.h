// Keeps the fractions that the game's integer vertices and screen positions lack, by the address of the integers.
#pragma once
#include "core/types.h"

struct PreciseVertexEntry {
    u32 key;  // `console_ptr::key` of the vertex's address
    i16 x, y, z, pad;
    float fx, fy, fz;
    u32 stamp;
    u32 valid;
};
struct PreciseScreenEntry {
    float x, y, depth;  // `depth` 0: unknown
    u32 check;          // integer position to which the entry belongs, x and y in one word
    u32 stamp;          // frame of the entry; 0: cleared
};
struct PreciseScreen {  // a point that the geometry unit has projected, with its depth
    float x, y, depth;
    u32 key;  // the same point in integers, x and y in one word
    u32 valid;
};

extern u32 PrecisionCache_FrameStamp;   // marks the entries of the present frame; never 0
extern u32 PrecisionCache_MatrixStamp;  // marks the precise matrices of the present frame; never 0

void PrecisionCache_BeginFrame();  // forgets all precise vertices, screen positions and matrices of the last frame
// Sets where the memory for primitives is, and allocates an entry for each word of that memory. False if the allocation fails.
bool PrecisionCache_SetWindow(const void* start, u32 length);

void PrecisionCache_StoreXY(const void* address, float x, float y, float depth, u32 check);
void PrecisionCache_ClearXY(const void* address);
// `check`: the integer position at `address`. Null: no fractions are known for this position.
const PreciseScreenEntry* PrecisionCache_FindXY(const void* address, u32 check);
// call after copying the position `word`, to copy its fractions, too
void PrecisionCache_CopyXY(const void* target, const void* source, u32 word);

PreciseVertexEntry* PrecisionCache_Lookup(const void* address, bool create);
bool PrecisionCache_LookupVertex(const void* address, const i16 vertex[3], float out[3]);  // false: the vertex has no fractions, and `out` gets the integers
void PrecisionCache_StoreVertex(const void* address, const i16 vertex[3], const float precise[3]);
void PrecisionCache_InvalidateVertex(const void* address);
