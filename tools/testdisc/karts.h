// Makes karts with their drivers, and files with all karts and other models.
#pragma once
#include "core/ids/character.h"
#include "mesh.h"

inline constexpr int SteeringFrames = 5;                    // few, since a driver pack contains all karts
std::vector<Mesh> Kart_Frames(ids::CharacterId character);  // in the first frame the driver steers left, in the last right

enum class PackFor { Races, Duels, Scenes };  // Duels: without the racers of the ghosts that come with the game
Blob Kart_Pack(PackFor use);                  // icons, all karts, and a model for every other object of the game
Blob Kart_Single(ids::CharacterId character);
