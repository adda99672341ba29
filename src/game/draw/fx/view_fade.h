// The brightness of each player's view. For example, an explosion makes the view white for a moment, and scenes fade in and out.
#pragma once

struct GameState;

void View_StepFades(GameState& game);  // moves CameraView::fade towards its target; does nothing in a pause
void View_DrawFades(GameState& game);  // lightens or darkens each view whose CameraView::fade isn't at its normal value
