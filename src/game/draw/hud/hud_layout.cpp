/*
 * Holds the places of the race display for each number of views, and the small helpers that its
 * parts share for blinking, sliding and labels. Nothing is stored here; blinking follows the
 * game's frame counter, so all parts with the same interval change together.
 */
#include "game/draw/hud/hud_layout.h"

#include "core/ids/icon.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "psx/gpu/widescreen.h"

// The rows are for one player, for two, and for three or four.
static constexpr HudLayout Layouts[] = {
    //  place      lap        clock     item       fruit      crates      score      meters      speed       map
    {{20, 176}, {494, 8}, {20, 8}, {224, 10}, {330, 17}, {196, 30}, {20, 40}, {372, 206}, {348, 187}, {0, 0}},
    {{14, 72}, {492, 34}, {14, 6}, {224, 6}, {444, 10}, {196, 30}, {14, 34}, {422, 100}, {398, 82}, {444, 68}},
    {{8, 78}, {52, 0}, {8, 18}, {106, 4}, {190, 8}, {100, 30}, {8, 30}, {243, 100}, {172, 84}, {194, 54}},
};

const HudLayout& Hud_Layout(i32 players) { return Layouts[players < 2 ? 0 : players == 2 ? 1 : 2]; }

HudSpot Hud_PlaceEnding(i32 players) {
    const i32 middle = players > 1 ? 26 : 30, behind = players > 1 ? 46 : 54;  // from the large digit's left edge to its middle, and to the ending ("ST")
    // Scales about the digit's middle, so that the gap follows the width of the picture while the
    // middle stays put.
    return {i16(Widescreen_ScaleAbout(behind, middle)), -8};
}

bool Hud_Blinks(i32 each) { return Game().frameCount / frames(each) & 1; }

// The end is tested first, so 0 frames give `to` without a division. From 10 to 50, frame 2 of 8
// gives 20.
i32 Hud_Slide(i32 frame, i32 frames, i32 from, i32 to) { return frame >= frames ? to : frame <= 0 ? from : from + (to - from) * frame / frames; }

void Hud_DrawLabel(const char* text, i32 x, i32 y, u32 flags) {
    constexpr u32 ColourBits = 0xFFF;
    Font_DrawString(text, x, y, ids::Font::Small, flags);
    // Only the colour bits are replaced; the other flags must match the text above, or the shadow
    // would not line up.
    Font_DrawString(text, x + 1, y + 1, ids::Font::Small, (flags & ~ColourBits) | ids::TextColour::Black);
}
