// Texts over a race, such as "WRONG WAY", and the borders between views.
#pragma once
#include "core/types.h"

struct CameraView;
struct Driver;
struct GameState;

void Hud_DrawFinalLap(const CameraView& view, i32& framesLeft);  // each call counts `framesLeft` down
// `frame`: since the countdown began; `framesRaced`: since the race began; both in 1/30 s
void Hud_DrawStartBanner(i32 frame, i32 framesRaced);
void Hud_DrawWrongWay(const CameraView& view, const Driver& racer);
// Numbers that rise after a hit or a broken time crate. Call once a frame: each call counts down how long they stay.
void Hud_DrawHitPopups(const CameraView& view, Driver& racer);
void Hud_DrawTurboChain(const CameraView& view, const Driver& racer);  // "TURBO x3" for boosts in a row, while the cheat for this counter is on
void Hud_DrawDividers(GameState& game);
// In battles of 3 and 4 players: borders in the teams' colours. With 3 players, in every mode: also fills the quarter of the screen that has no view.
void Hud_DrawViewportBorders(GameState& game);
void Hud_DrawViewerCaption();  // while a recorded race is shown: replay speed and buttons
