// The display of a crystal challenge: collect all crystals of an arena in time.
#pragma once

struct GameState;

void CrystalChallenge_DrawHud(GameState& game);
void CrystalChallenge_DrawResults(GameState& game);
