// The light of each player's view: a blast makes it white, then it goes back to plain.
#pragma once

struct GameState;

void View_StepFades(GameState& game);  // CameraView::fade by its step towards its target; stands still in a pause
void View_DrawFades(GameState& game);  // a layer over each view that is not plain
