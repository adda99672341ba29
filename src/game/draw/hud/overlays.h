// Texts over a race, for example for the final lap or the wrong way, and the bars and borders between views.
#pragma once
#include "core/types.h"

struct CameraView;
struct Driver;
struct GameState;

void Hud_DrawFinalLap(const CameraView& view, i32& framesLeft);  // "FINAL LAP!" slides in, stays and slides out; each call counts framesLeft down, to 0
// The text comes in letter by letter, and leaves when the race begins. frame: since the countdown began; framesRaced: since the race began; both in 1/30 s.
void Hud_DrawStartBanner(i32 frame, i32 framesRaced);
void Hud_DrawWrongWay(const CameraView& view, const Driver& racer);
// numbers that rise after the racer has landed a hit or broken a time crate; call once a frame, since each call counts down how long they stay
void Hud_DrawHitPopups(const CameraView& view, Driver& racer);
void Hud_DrawTurboChain(const CameraView& view, const Driver& racer);  // "TURBO x3" for boosts in a row, while the cheat for this counter is on
void Hud_DrawDividers(GameState& game);                                // black bars between the views
// In battles of 3 and 4 players: borders in the teams' colours. With 3 players, in every mode: also fills the quarter of the screen that has no view.
void Hud_DrawViewportBorders(GameState& game);
void Hud_DrawViewerCaption();  // while a recorded race is shown: replay speed and buttons
