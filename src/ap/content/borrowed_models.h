// Models that a level lacks, taken over from another level of the disc. They lie in the memory of the level, so that a saved game holds them, and go with it.
#pragma once
#include "core/types.h"
#include <span>

struct GameState;

// A file is taken only when it is the one that the program knows: by its size, and by its digest where that is known.
struct DiscFilePin {
    i32 entry;           // of the archive
    u32 size;            // 0 any
    const char* sha256;  // "" not known
};
extern std::span<const DiscFilePin> g_discFilePins;

// True when the level has all of these models now, by ids::Model. Only while a level begins.
bool BorrowedModels_Install(GameState& game, std::span<const i32> models);
void BorrowedModels_RestorePictures(GameState& game);  // after the game's memory became another one
