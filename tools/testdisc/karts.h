// Makes karts with their drivers, and files with all karts and other models.
#pragma once
#include "core/ids/character.h"
#include "mesh.h"

inline constexpr int SteeringFrames = 5;                    // few, since a driver pack contains all karts
std::vector<Mesh> Kart_Frames(ids::CharacterId character);  // in the first frame the driver steers left, in the last right

// Packs hold icons and a model for every other object of the game besides the karts.
Blob Kart_RacePack();                             // with all karts
Blob Kart_DuelPack();                             // without the karts of the ghosts that come with the game
Blob Kart_ScenePack(ids::CharacterId character);  // for hubs and scenes, with one kart and the racers on foot
Blob Kart_Single(ids::CharacterId character);
