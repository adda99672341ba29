// Vertices of a level that change while it is driven: ripples on water, lights that pulse, colours that run through a cycle.
#pragma once
#include "game/engine/formats/level_format.h"

struct GameState;

void Level_AnimateVertices(const GameState& game, const LevelHeader& level);  // once a frame, before the level is drawn

// Selection: a bit for each record, the lowest of the first word first; null selects all.
void LevelAnim_UpdateAll(i32 phase, u32 count, const AnimatedVertex* records, const u32* selection);
i32 LevelAnim_UpdateVertex(i32 phase, const AnimatedVertex& record);  // the sine that moves it

inline constexpr int CycleSteps = 28;
struct VertexStreams {  // which records each view sees; a null one sees all
    const u32* const* stream;
    int count;
};
void CycledVertices_Update(u32 frame, u32 count, const CycledVertex* records, u16 base, const VertexStreams& visible);
