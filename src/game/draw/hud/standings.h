// Who is where: the column of faces of a running race, and the table at its end.
#pragma once

struct Driver;
struct GameState;

void Hud_DrawFace(const Driver& racer, int x, int y);  // his portrait, as the panels have it

void Hud_DrawPositions(const GameState& game);
void Hud_DrawStandings(const GameState& game, int frame);  // frames since the race ended
