// Positions, movements and labels of the race display.
#pragma once
#include "game/engine/fixed_math.h"
#include "game/engine/view/camera_view.h"

struct HudSpot {
    i16 x, y;
};
struct HudLayout {
    HudSpot place, lap, clock, item, fruit, crates, score, meters, speed;
    HudSpot smallMap;  // upper left corner of the map in each view, with two or four players
};
const HudLayout& Hud_Layout(i32 players);

HudSpot Hud_PlaceEnding(i32 players);  // position of the ending ("ST") relative to the large digit
inline HudSpot Hud_Place(const CameraView& view, HudSpot spot) { return {i16(view.x + spot.x), i16(view.y + spot.y)}; }

bool Hud_Blinks(i32 frames = 1);                         // `frames`: time between two changes, in 1/30 s
i32 Hud_Slide(i32 frame, i32 frames, i32 from, i32 to);  // `frame` and `frames`: drawn frames, not 1/30 s

void Hud_DrawLabel(const char* text, i32 x, i32 y, u32 flags);  // in the small font, with a shadow, so that the text can be read over any scenery
