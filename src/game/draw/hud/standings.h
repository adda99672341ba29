// Who is where: the column of faces of a running race, and the table at its end.
#pragma once

#include "core/types.h"

struct Driver;
struct GameState;

void Hud_DrawFace(const Driver& racer, i32 x, i32 y);  // his portrait, as the panels have it

void Hud_DrawPositions(const GameState& game);
void Hud_DrawStandings(const GameState& game, i32 frame);  // frames since the race ended
