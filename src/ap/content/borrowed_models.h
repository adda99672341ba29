// Models that a level lacks, copied from other levels of the disc.
#pragma once
#include "core/types.h"
#include <span>

struct GameState;

// A file in the game's archive from which models or textures are read. The file is used only if its size and digest are as given here.
struct DiscFilePin {
    i32 entry;           // index in the game's archive
    u32 size;            // 0: any size
    const char* sha256;  // empty: any digest
};
extern std::span<const DiscFilePin> g_discFilePins;

// models: ids::Model. False: some of them could not be added. Call only while a level is starting.
bool BorrowedModels_Install(GameState& game, std::span<const i32> models);
void BorrowedModels_RestorePictures(GameState& game);  // call after a saved state was loaded: saved states don't contain these textures
