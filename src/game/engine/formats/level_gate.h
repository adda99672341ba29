// Every level, from the disc or from a package, passes this gate before the game follows its pointers. Afterwards no pointer leads out of the level
// and no index out of its table, and the game never writes over data that was checked. So later code needs no checks of its own.
#pragma once
#include "game/engine/formats/level_data.h"

#include <string>

struct GateVerdict {
    const char* refusal = nullptr;          // sentence for the player; null: the level can be played
    std::vector<std::string> leftOut = {};  // damaged parts, which are missing in the race
};
GateVerdict LevelGate_Pass(const LevelData& level);

bool ModelGate_PassAlone(const LevelData& file);  // file: a racer, which begins with its model
void ModelGate_PassPack(const LevelData& file);   // file: icons, then models; damaged ones aren't shown
