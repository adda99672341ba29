// The racers on foot for the scenes, and the hosts of the scenes.
#pragma once
#include "characters.h"
#include "mesh.h"

// Two dances of FigureDance frames each: the winner's joy, and applause.
inline constexpr int FigureDance = 12;
std::vector<Mesh> Figure_Frames(ids::CharacterId character);
std::vector<Mesh> Host_Frames(int host);  // 0 to 3

// In the scenes before and after the adventure the racers have four movements of CastMove frames each: joy, applause, listening and talking.
inline constexpr int CastMove = 24, CastMoves = 4;
std::vector<Mesh> Cast_Frames(ids::CharacterId character);

Mesh Podium_Mesh();  // the winner stands 128 high, the others 42 and 85 lower
