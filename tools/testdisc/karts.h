// The karts with their drivers, and the objects that a driver pack brings along.
#pragma once
#include "core/ids/character.h"
#include "mesh.h"

inline constexpr int SteeringFrames = 5;                    // all sixteen karts share one pack, and the game keeps 308 KB for it
std::vector<Mesh> Kart_Frames(ids::CharacterId character);  // the driver steers from one side to the other

enum class PackFor { Races, Scenes };  // packs for scenes have space for the racers on foot
Blob Kart_Pack(PackFor use);           // icons, all karts, and a model for every id
Blob Kart_Single(ids::CharacterId character);
