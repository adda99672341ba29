// Writes the textured triangles and quads of the level: as packets into an ordering table, or as records for the pass at the near plane, which
// cuts them.
#pragma once
#include "game/draw/precise_vertex.h"
#include "game/engine/view/camera_view.h"
#include "game/engine/view/display_buffer.h"

enum class Blending { ByTexture, Always };

struct TexturedCorner {
    const ProjVertex* vertex;
    u16 uv;
};
struct PolygonTexture {
    u32 word[2];  // only the upper halves are used: palette and page
};
// Call `LevelPass_HasSpace` first. The corners of a quad are in reading order.
void Prim_EmitTexturedTriangle(PrimArena& arena, u32* entry, const TexturedCorner (&corner)[3], const PolygonTexture& texture, Blending blending);
void Prim_EmitTexturedQuad(PrimArena& arena, u32* entry, const TexturedCorner (&corner)[4], const PolygonTexture& texture, Blending blending);

struct NearRecord {  // polygon for the pass at the near plane; a triangle has no fourth vertex
    u32 flags;
    Ptr<u32> entry;
    u16 page, palette;
    PacketVertex vertex[4];
    static constexpr u32 Quad = 1, Flipped = 1u << 30, BothFaces = 1u << 31;
    static constexpr u32 size(u32 flags) { return flags & Quad ? 60 : 48; }
};
static_assert(sizeof(NearRecord) == NearRecord::size(NearRecord::Quad) && offsetof(NearRecord, vertex) == 12);

bool PrimBuffer_HasRoom(u32 bytes);  // true: the present view has space for another NearRecord of this size
void NearRecord_Emit(u32* entry, const TexturedCorner* corner, int count, const PolygonTexture& texture, u32 flags);
