// Makes models for scenes: racers on foot, other people at the podium, and the podium.
#pragma once
#include "characters.h"
#include "mesh.h"

// Racers and hosts at the podium have two dances of FigureDance frames each: the winner's joy, and applause.
inline constexpr int FigureDance = 12;
std::vector<Mesh> Figure_Frames(ids::CharacterId character);
std::vector<Mesh> Host_Frames(int host);  // host: 0 to 3, the people at the podium who aren't racers

// In the scenes before and after the adventure the racers have four movements of CastMove frames each: joy, applause, listening and talking.
inline constexpr int CastMove = 24, CastMoves = 4;
std::vector<Mesh> Cast_Frames(ids::CharacterId character);

Mesh Podium_Mesh();  // heights: first place 128 units, second 86, third 43
