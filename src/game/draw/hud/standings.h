// The order of the karts: the faces during a race, and the table at the end.
#pragma once

#include "core/types.h"

struct Driver;
struct GameState;

void Hud_DrawFace(const Driver& racer, i32 x, i32 y);  // the racer's portrait at full size, brighter for a player than for a computer racer

void Hud_DrawPositions(const GameState& game);
// frame: frames since the results, or a cup's table, opened; the standings slide in after almost a second
void Hud_DrawStandings(const GameState& game, i32 frame);
