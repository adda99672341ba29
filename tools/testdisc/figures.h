// Makes models for scenes: people on foot, and the podium.
#pragma once
#include "characters.h"
#include "mesh.h"

// frames of a dance; there are two dances, joy and applause
inline constexpr int FigureDance = 12;
std::vector<Mesh> Figure_Frames(ids::CharacterId character);
std::vector<Mesh> Host_Frames(int host);  // `host`: 0 to 3, the people at the podium who aren't racers

// frames of a movement, and number of movements: joy, applause, listening and talking
inline constexpr int CastMove = 24, CastMoves = 4;
std::vector<Mesh> Cast_Frames(ids::CharacterId character);

Mesh Podium_Mesh();  // heights: first place 128 units, second 86, third 43
