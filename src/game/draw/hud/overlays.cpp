/*
 * Draws the texts and frames that lie over the views of a race, in screen coordinates: each
 * function adds its view's corner to places within the view. The final lap text and the rising
 * numbers keep their time in counters that the caller owns and that go down with each call, so
 * these functions must run once per frame. The start banner instead works out its letters' places
 * from the frame numbers it is given and keeps no state.
 */
#include "game/draw/hud/overlays.h"

#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/kart.h"
#include "core/ids/text.h"
#include "game/asks/menus.h"
#include "game/asks/recording.h"
#include "game/draw/hud/hud_layout.h"
#include "game/engine/driver.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/text/game_text.h"
#include "game/world/hazards/level_crates.h"
#include "game/world/weapons/hits.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>

using namespace ids;

void Hud_DrawFinalLap(const CameraView& view, i32& framesLeft) {
    constexpr i32 Shown = 90, Moving = 10, Outside = 100;
    const GameState& game = Game();
    if (framesLeft <= 0) return;
    // The counter goes down here, before the return for small views below, so that the time also
    // passes while nothing is drawn. It has to start at frames(Shown) for the entry to begin at
    // frame 0.
    const i32 frame = frames(Shown) - framesLeft--, moving = frames(Moving), centre = view.width / 2;
    // Comes in from beyond the right edge of the view, and in the last 10 steps of 1/30 s leaves
    // past the left edge.
    const i32 x = framesLeft < moving ? Hud_Slide(moving - framesLeft, moving, centre, -Outside) : Hud_Slide(frame, moving, view.width + Outside, centre);
    const char* const text = Text_LookupString(Text::FinalLap);
    const i32 half = Font_MeasureAll(text, Font::Big) / 2;
    // The text isn't clipped at the edge of its view, and would reach into the next view.
    if (game.playerCount > 2 && (x < half || x + half > view.width)) return;
    Font_DrawString(text, view.x + x, view.y + view.height / 4, Font::Big, TextColour::AlignCentre | (Hud_Blinks(2) ? TextColour::White : TextColour::Orange));
}

// Each letter flies in from the right on its own and stops at its place in the centred text.
// Letter 2 starts 8 frames after the first, so at frame 12 it has moved for 4 frames and is at 572
// - 4 * 60 = 332, or at its place if that is further right. Once the race runs, all letters move
// left together by 40 a frame, and each vanishes when it gets below 16.
void Hud_DrawStartBanner(i32 frame, i32 framesRaced) {
    constexpr i32 LetterDelay = 4, Step = 60, Entry = 572, Slide = 40, Exit = 16, Line = 108;
    const char* const text = Text_LookupString(Text::StartBanner);
    const i32 length = i32(std::strlen(text)), width = Font_MeasureAll(text, Font::Big);
    i32 place = 256 - width / 2;
    for (i32 i = 0; i < length; ++i) {
        const i32 own = frame - i * LetterDelay, x = std::max(Entry - own * Step, place) - framesRaced * Slide;
        if (own >= 0 && x >= Exit) Font_DrawString(text + i, 1, x, Line, Font::Big, TextColour::Orange);
        // Also needed for letters that aren't drawn, since the places of the following ones build
        // on it.
        place += Font_MeasureText(text + i, 1, Font::Big);
    }
}

void Hud_DrawWrongWay(const CameraView& view, const Driver& racer) {
    constexpr i32 OnFrames = 8;
    if (!(racer.kartFlags & KartFlag::WrongWay) || (racer.kartFlags & KartFlag::Finished) || !Hud_Blinks(OnFrames)) return;
    Font_DrawString("WRONG WAY", view.x + view.width / 2, view.y + view.height * 3 / 8, Font::Big, TextColour::AlignCentre | TextColour::Red);
}

// Draws a number that rises until `framesLeft` is 0. The number never leaves its view.
static void drawPopup(const CameraView& view, i32 shown, i16& framesLeft, i32 x, i32 y, const char* text, u32 colour) {
    constexpr i32 Rise = 4, Height = 20;
    if (framesLeft <= 0) return;
    // Rounds the remaining frames up to whole steps of 1/30 s, so that the number rises equally
    // fast at every frame rate. With two frames to a step, 6 and 5 frames left both count as 3
    // steps; if 20 are shown, the number is then (20 - 3) * 4 = 68 pixels up.
    const i32 half = Font_MeasureAll(text, Font::Big) / 2, up = (shown - (framesLeft + frames(1) - 1) / frames(1)) * Rise;
    const i32 left = view.x + half, right = view.x + view.width - half;
    // A text wider than its view would put the right limit before the left one, which std::clamp
    // doesn't allow, hence the max.
    Font_DrawString(text, std::clamp(x, left, std::max(left, right)), std::clamp<i32>(y - up, view.y, view.y + view.height - Height), Font::Big,
                    TextColour::AlignCentre | colour);
    --framesLeft;
}

void Hud_DrawHitPopups(const CameraView& view, Driver& racer) {
    const i32 hits = racer.hitPopupValue;
    char text[32];
    // The sign is written on its own, so the number goes in without one.
    std::snprintf(text, sizeof text, "%c%d", hits > 0 ? '+' : '-', std::abs(hits));
    drawPopup(view, HitPopupFrames, racer.hitPopupFrames, racer.hitPopupX, racer.hitPopupY, text, hits > 0 ? TextColour::Selected : TextColour::Red);
    std::snprintf(text, sizeof text, "-%d", Game().race.lastCrateValue);
    drawPopup(view, CratePopupFrames, racer.cratePopup, racer.cratePopupX, racer.cratePopupY, text, TextColour::Sapphire);
}

void Hud_DrawViewerCaption() {
    constexpr i32 Middle = 288, Top = 6, Margin = 12, Row = 12;  // the caption is between the clock and the laps
    const ViewerCaption viewer = Viewer_Caption();
    // Without a speed there is no replay to describe.
    if (!viewer.speed) return;
    const std::string hints[] = {UiText_MapPadGlyphs("* PLAY/PAUSE   [ STEP"), "L - SPEED + R"};
    char caption[40];
    std::snprintf(caption, sizeof caption, viewer.paused ? "REPLAY PAUSED %s" : "REPLAY %s", viewer.speed);
    Font_DrawString(caption, Middle, Top, Font::Small, TextColour::AlignCentre | TextColour::White);
    i32 width = 0;
    for (i32 i = 0; i < 2; ++i) {
        Font_DrawString(hints[i].c_str(), Middle, Top + Row * (i + 1) + 2, Font::Small, TextColour::AlignCentre | TextColour::Orange);
        width = std::max<i32>(width, Font_MeasureAll(hints[i].c_str(), Font::Small));
    }
    // The box covers only the two rows of hints, and takes its width from the wider one. The
    // caption stays above it.
    Menu_DrawBox({i16(Middle - (width + Margin) / 2), Top + Row - 2, i16(width + Margin), 2 * Row + 4}, BoxStyle::NoShadow, Game().drawBuffer->menuOtEntry);
}

void Hud_DrawTurboChain(const CameraView& view, const Driver& racer) {
    // A single boost isn't a chain yet, so counting shows from 2 on.
    if (racer.turboChain < 2 || !(Game().gameMode2 & GameMode2::CheatTurboCounter)) return;
    char text[16];
    std::snprintf(text, sizeof text, "TURBO x%d", racer.turboChain);
    Font_DrawString(text, view.x + view.width / 2, view.y + view.height - 20, Font::Small, TextColour::AlignCentre | TextColour::White);
}

void Hud_DrawDividers(GameState& game) {
    // The bars lie centred on the borders between views: 106 + 4 / 2 = 108 and 253 + 6 / 2 = 256.
    // Two players have views one above the other and need only the first bar.
    constexpr ScreenRect Across = {0, 106, 512, 4}, Down = {253, 0, 6, 216};
    if (game.playerCount < 2) return;
    Prim_AddRectF4(Across, 0, game.textOtEntry, game.drawBuffer->primitives);
    if (game.playerCount > 2) Prim_AddRectF4(Down, 0, game.textOtEntry, game.drawBuffer->primitives);
}

void Hud_DrawViewportBorders(GameState& game) {
    constexpr i32 EntriesPast = 3, FewestViews = 3;
    constexpr ScreenRect FreeQuarter = {258, 108, 254, 108};
    // The higher ordering-table entry puts the area behind texts. It comes before the test for
    // battles, because the free quarter exists in every mode.
    if (game.playerCount == 3) Prim_AddRectF4(FreeQuarter, BoxColour::rgb(16, 24, 40), game.textOtEntry + EntriesPast, game.drawBuffer->primitives);
    if (!(game.gameMode & GameMode::Battle) || game.playerCount < FewestViews) return;
    for (i32 i = 0; i < game.playerCount; ++i) {
        const Driver* const driver = game.drivers[i];
        const CameraView& view = game.viewRecords[i];
        if (!driver) continue;
        // Taken from the driver's colour number and not from the index of the view, so that
        // drivers with the same number get the same border.
        const u32 rgb = Font_Colours(u32(TextColour::Player0 + driver->colourNumber)).corner[0];
        Menu_DrawBoxBorder({view.x, view.y, view.width, view.height}, 4, 2, rgb, 0, game.textOtEntry + EntriesPast);
    }
}
