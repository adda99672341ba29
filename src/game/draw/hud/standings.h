// The order of the karts, during a race and at its end.
#pragma once

#include "core/types.h"

struct Driver;
struct GameState;

void Hud_DrawFace(const Driver& racer, i32 x, i32 y);

void Hud_DrawPositions(const GameState& game);
// `frame`: frame that the animation of the results or of a cup's table has reached
void Hud_DrawStandings(const GameState& game, i32 frame);
