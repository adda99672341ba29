// The two runs that a track brings along for its time trial. Their places are this program's own choice: the first spare words of the header.
#pragma once
#include "game/engine/formats/level_format.h"
#include "game/engine/ghost_tape.h"

struct LevelGhosts {
    ConsolePtr<GhostTape> tape[2];  // the second is faster
};
static_assert(sizeof(LevelGhosts) <= sizeof LevelHeader::spare360);

inline LevelGhosts& Level_Ghosts(LevelHeader& level) { return reinterpret_cast<LevelGhosts&>(level.spare360); }
// Null without a whole tape.
inline GhostTape* Level_GhostTape(LevelHeader& level, int number) {
    const u32 place = Level_Ghosts(level).tape[number].raw;
    auto* const tape = static_cast<GhostTape*>(Level_Pointer(&level, place, sizeof(GhostTape)));
    return tape && tape->length && Level_Pointer(&level, place, sizeof(GhostTape) + tape->length) ? tape : nullptr;
}
