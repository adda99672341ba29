// Models that a level lacks, copied from other levels of the disc. Saved states contain these models, but not their textures.
#pragma once
#include "core/types.h"
#include <span>

struct GameState;

// A file of the disc that models or their textures are read from. The file is used only if its size and digest are those given here.
struct DiscFilePin {
    i32 entry;           // index in the game's archive
    u32 size;            // 0: any size
    const char* sha256;  // empty: any digest
};
extern std::span<const DiscFilePin> g_discFilePins;

// Adds those of these models (ids::Model) that the level lacks. False: not all could be added. Call only while a level is starting.
bool BorrowedModels_Install(GameState& game, std::span<const i32> models);
void BorrowedModels_RestorePictures(GameState& game);  // reloads the textures; call after a saved state has replaced the game's memory
