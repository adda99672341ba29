// Levels and files with models, from the disc or from packages, pass this gate before the game follows their pointers. Later code needn't check again what the
// gate has checked. Textures of the ground and the lists of visible blocks are checked where they are used.
#pragma once
#include "game/engine/formats/level_data.h"

#include <string>

struct GateVerdict {
    const char* refusal = nullptr;          // why the level can't be played, as a sentence for the player; null: the level can be played
    std::vector<std::string> leftOut = {};  // names of the damaged parts that were taken out
};
GateVerdict LevelGate_Pass(const LevelData& level);

bool ModelGate_PassAlone(const LevelData& file);  // file: begins with a model; false: the model can't be shown
void ModelGate_PassPack(const LevelData& file);   // file: begins with pointers to icons and models; damaged ones aren't shown
