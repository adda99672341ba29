/*
 * Shows who is ahead, in two ways. During a race Hud_DrawPositions draws a column of faces by rank
 * for one player, or faces on a line along the lap for several; both ease towards their target and
 * keep that state in Hud_Block().faces, so they expect one call a frame. Hud_DrawStandings builds
 * its table afresh in each call: it collects the racers, sorts them by the rule of the mode and
 * draws the rows, while `frame` decides how far the table has slid in.
 */
#include "game/draw/hud/standings.h"

#include "core/few.h"
#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/kart.h"
#include "core/ids/text.h"
#include "game/draw/extra_pictures.h"
#include "game/draw/hud/hud_block.h"
#include "game/draw/hud/hud_layout.h"
#include "game/draw/hud/race_clock.h"
#include "game/engine/driver.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/picture/portrait.h"
#include "game/engine/text/game_text.h"
#include "game/world/race/checkpoints.h"
#include "game/world/race/race_kind.h"
#include "game/world/race/race_laps.h"
#include "game/world/race/race_result.h"

#include <algorithm>
#include <cstdio>

using namespace ids;

namespace {
constexpr i32 FullSize = 4096;
// 0x80 leaves a texture's brightness as it is, so Lit brightens the upper half of a face. It marks
// the players' karts.
constexpr IconColours Plain = {{0x808080, 0x808080, 0x808080, 0x808080}}, Lit = {{0xC0C0C0, 0xC0C0C0, 0x808080, 0x808080}};

void drawPortrait(const IconEntry* portrait, i32 x, i32 y, i32 scale, const IconColours& colours) {
    Prim_AddIconGT4(portrait, x, y, Game().drawBuffer->primitives, Game().textOtEntry, colours, 0, scale);
}
void drawFace(const Driver& racer, i32 x, i32 y, i32 scale, const IconColours& colours) {
    drawPortrait(Portrait_OfDriver(racer.driverId), x, y, scale, colours);
}

constexpr i32 ColumnX = 20, NumberX = 58, MostRows = 4;

struct Column {  // space for the faces, between the times and the player's place
    i32 top, rowHeight;
};
// The column starts below the lap times and ends above the player's place. The rows shrink if that
// leaves less than 27 pixels for each: with top 56 and the place at y 158, (158 - 10 - 56) / 4 =
// 23.
Column columnOf(const GameState& game) {
    constexpr i32 Highest = 56, UsualRow = 27, AbovePlace = 10;
    const HudLayout& layout = Hud_Layout(game.playerCount);
    const i32 top = std::max(Highest, Hud_LapRowsEnd(game, layout.clock.y));
    return {top, std::min(UsualRow, (layout.place.y - AbovePlace - top) / MostRows)};
}

i32 rowsShown(const GameState& game) {
    return std::min<i32>(MostRows, i32(std::count_if(std::begin(game.drivers), std::end(game.drivers), [](const Ptr<Driver>& d) { return bool(d); })));
}

// Moves the racer's face by one frame, and returns its y.
i32 faceRow(const Driver& racer, const Column& column) {
    PositionFace& face = Hud_Block().faces[racer.driverId & 7];
    const i32 moving = frames(5);
    // `shown` holds rank + 1, so 0 means that the face has no row yet; it then starts in its own
    // row without a slide.
    if (face.shown != racer.rank + 1) {
        face.from = face.shown ? face.shown : i16(racer.rank + 1);
        face.shown = i16(racer.rank + 1);
        face.framesLeft = i16(moving);
    }
    if (face.framesLeft > 0) --face.framesLeft;
    return column.top + Hud_Slide(moving - face.framesLeft, moving, (face.from - 1) * column.rowHeight, (face.shown - 1) * column.rowHeight);
}

void drawColumn(const GameState& game) {
    constexpr i32 FaceHeight = 36;  // height of a row in which a face has its full size
    const Column column = columnOf(game);
    const i32 rows = rowsShown(game), end = column.top + rows * column.rowHeight, scale = FullSize * column.rowHeight / FaceHeight;
    for (const Ptr<Driver> racer : game.driversByRank) {
        if (!racer) continue;
        // Called for faces outside the column too, so that their slides go on. With four rows of
        // 27, a fifth face rests at `end` and appears once it is more than 13 pixels above it.
        const i32 y = faceRow(*racer, column);
        if (y < end - column.rowHeight / 2) drawFace(*racer, ColumnX, y, scale, racer->driverId < game.playerCount ? Lit : Plain);
    }
    for (i32 row = 0; row < rows; ++row) {
        const char number[] = {char('1' + row), 0};
        Hud_DrawLabel(number, NumberX, column.top + row * column.rowHeight + 8, TextColour::White);
    }
}

constexpr i32 LineLeft = 40, LineRight = 450, LineY = 100, FarJump = 400;

void drawAlongTrack(const GameState& game) {
    const i32 lapLength = Track_LapLength(game.level);
    if (!lapLength) return;
    for (i32 seat = 0; seat < game.playerCount; ++seat) {
        const Driver* const racer = game.drivers[seat];
        if (!racer) continue;
        const bool hasFinished = racer->kartFlags & KartFlag::Finished;  // a finished kart drives on, so its distance doesn't count
        // A kart that has yet to cross the line has the whole lap ahead, which puts its face at
        // the left end; a finished one stays at the right end.
        const i32 left = hasFinished ? 0 : racer->kartFlags & KartFlag::BehindLine ? lapLength : racer->distanceToFinish;
        // With a lap of 8000 and 2000 left: 40 + 410 * 6000 / 8000 = 347. The product is taken in
        // 64 bits so that a long lap can't overflow it.
        const i32 wanted = LineLeft + i32(i64(LineRight - LineLeft) * std::clamp(lapLength - left, 0, lapLength) / lapLength);
        i32& x = Hud_Block().faces[seat].x;
        const i32 gap = wanted - x;
        // A face without a place yet, or one that starts a new lap and so has to go back 410
        // pixels, is set directly. Otherwise it moves a seventh of the gap plus one pixel, so that
        // small gaps close too: 14 gives 3, and 1 gives 1.
        x = !x || std::abs(gap) > FarJump ? wanted : x + gap / 7 + (gap > 0) - (gap < 0);
        drawFace(*racer, x, LineY, FullSize / 2, Plain);
    }
}
}  // namespace

void Hud_DrawFace(const Driver& racer, i32 x, i32 y) { drawFace(racer, x, y, FullSize, racer.driverId < Game().playerCount ? Lit : Plain); }

void Hud_DrawPositions(const GameState& game) {
    if (game.gameMode & (GameMode::Battle | GameMode::Crystal | GameMode::TimeTrial | GameMode::Relic)) return;
    if (game.playerCount == 1)
        drawColumn(game);
    else
        drawAlongTrack(game);
}

namespace {
constexpr i32 OutsideX = 662, TableRow = 22, Frame = 8, NarrowTable = 102, WideTable = 154;

// The table is at the top right for one or two players, in the free quarter of the screen for three, in the middle for four.
ScreenPoint tablePlace(i32 players, i32 width) {
    if (players < 3) return {360, 30};
    // The box begins Frame pixels to the left of this x, so adding Frame centres the box itself on
    // 384 or 256.
    return players == 3 ? ScreenPoint{i16(384 - width / 2 + Frame), 118} : ScreenPoint{i16(256 - width / 2 + Frame), 66};
}

// Marks a mode without points. Points can be below 0, for which drawRow has a format, so -1
// wouldn't do.
constexpr i32 NoPoints = -100;

i32 pointsOf(const GameState& game, const Driver& racer) {
    const i32 seat = racer.driverId & 7;
    // Asked before Battle, because a battle for lives has that flag as well.
    if (game.gameMode & GameMode::BattleLives) return game.battle.lives[seat];
    if (game.gameMode & GameMode::Battle) return game.battle.scores[game.battle.teams[seat] & 3];
    return Race_IsCup(game) ? game.cupPoints[seat] : NoPoints;
}

void drawRow(const GameState& game, const Driver& racer, i32 place, i32 x, i32 y) {
    const i32 points = pointsOf(game, racer);
    const bool own = racer.driverId < game.playerCount;
    const char* const suffix = Text_LookupString(Text::Place1 + std::min(place, 3));
    char text[48];
    // Points below 0 follow a space, since a dash would look like a second minus. Others get at
    // least two digits: 7 is written as 07.
    if (points == NoPoints)
        std::snprintf(text, sizeof text, "%d%s", place + 1, suffix);
    else
        std::snprintf(text, sizeof text, points < 0 ? "%d%s %d" : "%d%s-%2.02d", place + 1, suffix, points);
    const u32 colour = own && Hud_Blinks(2) ? u32(TextColour::White) : own ? u32(TextColour::Player0 + racer.colourNumber) : u32(TextColour::Orange);
    drawFace(racer, x, y, FullSize * 5 / 8, own ? Lit : Plain);
    Font_DrawString(text, x + 32, y + 2, Font::Big, colour);
}

struct Standings {
    const Driver* racer[8];
    i32 place[8], count;  // place: from 0; in a battle, equal results share a place
};

// In a battle for lives, `rank` holds the team's place.
Standings battleStandings(const GameState& game) {
    const bool forLives = game.gameMode & GameMode::BattleLives;
    const auto behind = [&](const Driver* racer) { return forLives ? racer->rank : -pointsOf(game, *racer); };
    Standings out{};
    for (i32 seat = 0; seat < std::min<i32>(game.playerCount, std::size(out.racer)); ++seat)
        if (game.drivers[seat]) out.racer[out.count++] = game.drivers[seat];
    // Equal results are ordered by team, which keeps team mates in neighbouring rows.
    Few_Sort(out.racer, out.racer + out.count, [&](const Driver* a, const Driver* b) {
        return behind(a) != behind(b) ? behind(a) < behind(b) : game.battle.teams[a->driverId & 7] < game.battle.teams[b->driverId & 7];
    });
    // Scores of 5, 5 and 3 give the places 0, 0 and 2. Only neighbours are compared, so the sort
    // has to come first.
    for (i32 i = 1; i < out.count; ++i) out.place[i] = behind(out.racer[i]) == behind(out.racer[i - 1]) ? out.place[i - 1] : i;
    return out;
}

Standings raceStandings(const GameState& game) {
    Standings out{};
    for (const Ptr<Driver> racer : game.driversByRank) {
        if (!racer) continue;
        // Places belong to the rows: the sort below moves `racer` alone, so they still count up
        // afterwards.
        out.place[out.count] = out.count;
        out.racer[out.count++] = racer;
    }
    if (out.count && pointsOf(game, *out.racer[0]) != NoPoints)  // true in a cup; the table then has the order of the cup
        Few_Sort(out.racer, out.racer + out.count,
                 [&](const Driver* a, const Driver* b) { return Race_CupPlace(game, a->driverId & 7) < Race_CupPlace(game, b->driverId & 7); });
    return out;
}
}  // namespace

void Hud_DrawStandings(const GameState& game, i32 frame) {
    constexpr i32 Begin = 25, Moving = 5;
    const Standings standings = game.gameMode & GameMode::Battle ? battleStandings(game) : raceStandings(game);
    const i32 width = standings.count && pointsOf(game, *standings.racer[0]) != NoPoints ? WideTable : NarrowTable;
    const ScreenPoint place = tablePlace(game.playerCount, width);
    const i32 x = Hud_Slide(frame - frames(Begin), frames(Moving), OutsideX, place.x);
    for (i32 row = 0; row < standings.count; ++row) drawRow(game, *standings.racer[row], standings.place[row], x, place.y + row * TableRow);
    Menu_DrawBox({i16(x - Frame), i16(place.y - 6), i16(width), i16(standings.count * TableRow + Frame)}, BoxStyle::NoShadow, game.drawBuffer->menuOtEntry);
}
