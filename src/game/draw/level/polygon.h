// Writes the textured triangles and quads of the level: as packets into an ordering table, or, when they reach the near plane, as records for
// the pass that cuts them there.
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
    u32 word[2];  // the upper halves are used: palette, page
};
// Four corners in reading order. The packet's room was reserved before.
void Prim_EmitTexturedTriangle(PrimArena& arena, u32* entry, const TexturedCorner (&corner)[3], const PolygonTexture& texture, Blending blending);
void Prim_EmitTexturedQuad(PrimArena& arena, u32* entry, const TexturedCorner (&corner)[4], const PolygonTexture& texture, Blending blending);

struct NearRecord {  // without the fourth vertex for a triangle
    u32 flags;
    Ptr<u32> entry;
    u16 page, palette;
    PacketVertex vertex[4];
    static constexpr u32 Quad = 1, Flipped = 1u << 30, BothFaces = 1u << 31;
    static constexpr u32 size(u32 flags) { return flags & Quad ? 60 : 48; }
};
static_assert(sizeof(NearRecord) == NearRecord::size(NearRecord::Quad) && offsetof(NearRecord, vertex) == 12);

bool PrimBuffer_HasRoom(u32 bytes);  // for a record, in the list of the view that is being drawn
void NearRecord_Emit(u32* entry, const TexturedCorner* corner, int count, const PolygonTexture& texture, u32 flags);
