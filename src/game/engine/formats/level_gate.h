// The gate through which every level comes, from the disc and from packages, before the game follows its pointers: none leads out of the
// level, no index out of its table, and what the game writes lies apart from what was checked. After it nobody needs to ask again.
#pragma once
#include "game/engine/formats/level_data.h"

#include <string>

struct GateVerdict {
    const char* refusal = nullptr;          // a sentence for the player; null: the level can be played
    std::vector<std::string> leftOut = {};  // parts that were damaged: a race does without them
};
GateVerdict LevelGate_Pass(const LevelData& level);

bool ModelGate_PassAlone(const LevelData& file);  // a racer: the file begins with its model
void ModelGate_PassPack(const LevelData& file);   // icons, then models; damaged ones show nothing
