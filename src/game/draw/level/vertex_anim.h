// Changes vertices of a level in every frame: ripples on water, pulsing lights, and cycles of brightness and texture coordinates.
#pragma once
#include "game/engine/formats/level_format.h"

struct GameState;

void Level_AnimateVertices(const GameState& game, const LevelHeader& level);  // call once a frame, before the level is drawn

// `selection`: a bit for each record, lowest bit first; null: all records
void LevelAnim_UpdateAll(i32 phase, u32 count, const AnimatedVertex* records, const u32* selection);
i32 LevelAnim_UpdateVertex(i32 phase, const AnimatedVertex& record);  // returns the sine of the vertex's phase, 4096 = 1.0

inline constexpr int CycleSteps = 28;
struct VertexStreams {  // a bit for each record: a record changes if one of the streams selects it; a null stream selects all
    const u32* const* stream;
    int count;
};
void CycledVertices_Update(u32 frame, u32 count, const CycledVertex* records, u16 base, const VertexStreams& visible);
