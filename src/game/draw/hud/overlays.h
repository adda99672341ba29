// What appears over a view for a moment: the final lap, a hit, the wrong way; and what stands between the views.
#pragma once
#include "core/types.h"

struct CameraView;
struct Driver;
struct GameState;

void Hud_DrawFinalLap(const CameraView& view, i32& framesLeft);  // slides in, rests and slides out
// Letter by letter, until the race begins. Frames of a 30th of a second since the lights came on, and since the race runs.
void Hud_DrawStartBanner(i32 frame, i32 framesRaced);
void Hud_DrawWrongWay(const CameraView& view, const Driver& racer);
void Hud_DrawHitPopups(const CameraView& view, Driver& racer);         // numbers that fly up after a hit and a time crate
void Hud_DrawTurboChain(const CameraView& view, const Driver& racer);  // boosts in a row, a cheat
void Hud_DrawDividers(GameState& game);                                // black bars between the views
void Hud_DrawViewportBorders(GameState& game);                         // of three and four players, in their colours
void Hud_DrawViewerCaption();                                          // over a recorded race: its speed, and the buttons
