// Makes karts with their drivers, and driver packs: files with all karts and with the models of weapons and other objects.
#pragma once
#include "core/ids/character.h"
#include "mesh.h"

inline constexpr int SteeringFrames = 5;                    // frames in which the driver steers; few, since a driver pack contains all sixteen karts
std::vector<Mesh> Kart_Frames(ids::CharacterId character);  // in the first frame the driver steers left, in the last right

enum class PackFor { Races, Scenes };  // packs for scenes also contain the racers on foot
Blob Kart_Pack(PackFor use);           // icons, all karts, and a model for every other object of the game
Blob Kart_Single(ids::CharacterId character);
