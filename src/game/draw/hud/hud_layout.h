// Where the pieces of the race display stand in a view, by the number of players, and the clock of its movements.
#pragma once
#include "game/engine/fixed_math.h"
#include "game/engine/view/camera_view.h"

struct HudSpot {
    i16 x, y;
};
struct HudLayout {
    HudSpot place, lap, clock, item, fruit, crates, score, meters, speed;
    HudSpot smallMap;  // of the views that have a map of their own
};
const HudLayout& Hud_Layout(i32 players);

HudSpot Hud_PlaceEnding(i32 players);  // "ST" from the corner of the big digit
inline HudSpot Hud_Place(const CameraView& view, HudSpot spot) { return {i16(view.x + spot.x), i16(view.y + spot.y)}; }

// Movements are told in frames of a 30th of a second.
bool Hud_Blinks(i32 frames = 1);                         // on and off, each for so many frames
i32 Hud_Slide(i32 frame, i32 frames, i32 from, i32 to);  // from before its start, to once it is done

void Hud_DrawLabel(const char* text, i32 x, i32 y, u32 flags);  // in the small font, with a shadow: it stands over any scenery
