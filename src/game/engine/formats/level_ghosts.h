// The two ghosts that a track may bring for its time trial.
#pragma once
#include "game/engine/formats/level_format.h"
#include "game/engine/ghost_tape.h"

struct LevelGhosts {
    ConsolePtr<GhostTape> tape[2];  // the second ghost races once the player has beaten the first
};
static_assert(sizeof(LevelGhosts) <= sizeof LevelHeader::spare360);

inline LevelGhosts& Level_Ghosts(LevelHeader& level) { return reinterpret_cast<LevelGhosts&>(level.spare360); }
// Null: the level has no such ghost. The tape may still be damaged. number: 0 or 1.
inline GhostTape* Level_GhostTape(LevelHeader& level, int number) {
    const u32 place = Level_Ghosts(level).tape[number].raw;
    auto* const tape = static_cast<GhostTape*>(Level_Pointer(&level, place, sizeof(GhostTape)));
    return tape && tape->length && Level_Pointer(&level, place, sizeof(GhostTape) + tape->length) ? tape : nullptr;
}
