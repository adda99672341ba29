// Checks the pointers of levels and of files with models before the game follows them.
#pragma once
#include "game/engine/formats/level_data.h"

#include <string>

struct GateVerdict {
    const char* refusal = nullptr;          // a sentence for the player; null: the level can be played
    std::vector<std::string> leftOut = {};  // names of the damaged parts that were taken out
};
// isDriven: false for menus and scenes, which may have no ground
GateVerdict LevelGate_Pass(const LevelData& level, bool isDriven = true);

bool ModelGate_PassAlone(const LevelData& file);  // file: begins with a model; false: the model can't be shown
void ModelGate_PassPack(const LevelData& file);   // file: begins with pointers to icons and models
