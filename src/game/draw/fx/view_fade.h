// The brightness of each player's view.
#pragma once

struct GameState;

void View_StepFades(GameState& game);  // moves CameraView::fade towards its target; does nothing in a pause
void View_DrawFades(GameState& game);
