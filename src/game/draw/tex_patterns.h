// Textures of a level that change in fixed sequences.
#pragma once
#include "game/engine/formats/level_format.h"

struct TexPatternRect {
    i16 x, y, width, height;
};
struct TexPattern {  // followed by the sources, and by the sequence of source numbers
    TexPatternRect to[2];
    i16 sequenceLength, frameShift, sourceCount, currentSource;
};
static_assert(sizeof(TexPattern) == 24);

void TexPatterns_Step(const LevelHeader* level, i32 frame);  // call in each frame; `frame`: GameState::frameCount
