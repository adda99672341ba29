/*
 * Formats and draws the counts of the race, battle and hub displays. The functions read the racer,
 * the game state or the facts of the seed on each call and keep nothing between frames. Where a
 * seed is loaded, relics and trophies come from its facts and not from the saved adventure. With
 * more than two players several counters switch to a smaller form, and some positions are scaled
 * about a neighbour so that the parts stay together on wide screens.
 */
#include "game/draw/hud/counters.h"

#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/kart.h"
#include "core/ids/text.h"
#include "game/asks/seed_display.h"
#include "game/draw/extra_pictures.h"
#include "game/draw/hud/hud_layout.h"
#include "game/engine/driver.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/text/game_text.h"
#include "psx/gpu/widescreen.h"

#include <algorithm>
#include <cstdio>

using namespace ids;

namespace {
constexpr i32 FullSize = 4096;

// Lets a formatted text be passed straight to a drawing call. The pointer is valid only while the
// object lives; for a temporary, that is until the end of the full expression, so it must not be
// stored.
struct Number {  // formatted text of at most 31 characters
    char text[32];
    template <class... Args> Number(const char* format, Args... args) { std::snprintf(text, sizeof text, format, args...); }
    operator const char*() const { return text; }
};

void drawTally(i32 x, i32 y, i32 count) {
    // The small "x" stands 4 lower than the big digits beside it.
    Hud_DrawLabel("x", x, y + 4, TextColour::Orange);
    Font_DrawString(Number("%d", count), x + 13, y, Font::Big, TextColour::Orange);
}

// Shows one less while the award's flag is set, so 5 becomes 4; a count of 0 stays 0.
i32 withoutAward(i32 count, u32 award) { return Game().gameMode2 & award ? std::max(count - 1, 0) : count; }

void drawDigit(i32 digit, i32 x, i32 y, u32 colour) {
    // The big font may have no glyph for the digit; the small font is used then. The digit has to
    // be from 0 to 9.
    const IconEntry* const icon = Font_Glyph(char('0' + digit), Font::Big);
    const char text[] = {char('0' + digit), 0};
    if (icon)
        Prim_AddIconGT4(icon, x, y, Game().drawBuffer->primitives, Game().textOtEntry, Font_Colours(colour), 0, FullSize);
    else
        Font_DrawString(text, x, y, Font::Small, colour);
}
}  // namespace

void Hud_DrawFruit(i32 x, i32 y, const Driver& racer, u32 colour) {
    constexpr i32 MostDigits = 99, DigitWidth = 12;
    const i32 count = racer.fruitCount;
    if (Game().playerCount > 2) {
        // Small views have two fixed digits: 7 is shown as "07", and 120 as "99".
        const i32 shown = count > MostDigits ? MostDigits : count;
        // The tens are scaled about the place of the ones, which keeps the two digits together on
        // wide screens.
        drawDigit(shown / 10, Widescreen_ScaleAbout(x, x + DigitWidth), y, colour);
        return drawDigit(shown % 10, x + DigitWidth, y, colour);
    }
    char text[12];
    std::snprintf(text, sizeof text, "%d", count);
    Font_DrawString("x", x, y + 4, Font::Small, colour);
    Font_DrawString(text, x + 13, y, Font::Big, colour);
}

void Hud_DrawTallyA(i32 x, i32 y) {
    constexpr i32 TierFrames = 60;
    const ApHudFacts& seed = ApHud_Facts();
    // Changes the tier after each frames(60) frames and starts again after the third. If that is
    // 60, frame 130 gives 130 / 60 = 2 and thus the last tier.
    const i32 tier = Game().frameCount / frames(TierFrames) % 3;
    // The award's flag lowers only the adventure's own count; the seed's number is shown as it is.
    drawTally(x, y, seed.seedLoaded ? seed.relics[tier] : withoutAward(Game().completion.relics, GameMode2::AwardRelic));
}
void Hud_DrawTallyB(i32 x, i32 y) { drawTally(x, y, withoutAward(Game().completion.keys, GameMode2::AwardKey)); }
void Hud_DrawTallyC(i32 x, i32 y) {
    const ApHudFacts& seed = ApHud_Facts();
    drawTally(x, y, seed.seedLoaded ? seed.trophies : withoutAward(Game().completion.trophies, GameMode2::AwardTrophy));
}

static void drawShare(i32 x, i32 y, i32 count, i32 all) {
    Hud_DrawLabel("x", x, y + 4, TextColour::Orange);
    // The precision of 2 adds the leading zero: 3 of 20 reads "03/20".
    Font_DrawString(Number("%2.02d/%d", count, all), x + 13, y, Font::Big, TextColour::Orange);
}
void Hud_DrawCrystalCount(i32 x, i32 y, const Driver& racer) { drawShare(x, y, racer.crystals, Game().race.crystalCount); }
void Hud_DrawCrateCount(i32 x, i32 y, const Driver& racer) { drawShare(x + 20, y - 14, racer.cratesBroken, Game().race.timeCrateCount); }

void Hud_DrawLap(i32 x, i32 y, const Driver& racer) {
    // lapIndex starts at 0. The limit keeps the display at "3/3" when a racer has finished the
    // third of three laps and the index is 3.
    const i32 laps = Game().lapCount, lap = std::min<i32>(racer.lapIndex + 1, laps);
    constexpr u32 Right = TextColour::AlignRight;
    const Number text("%d/%d", lap, laps);
    // In small views, this text has to stay above the clock, which is narrower on wide screens.
    if (Game().playerCount > 2) {
        constexpr i32 FromClock = 44;
        return Hud_DrawLabel(text, Widescreen_ScaleAbout(x, x - FromClock), y + 8, Right | TextColour::LightBlue);
    }
    Hud_DrawLabel(Text_LookupString(Text::Lap), x, y, Right | TextColour::White);
    Font_DrawString(text, x, y + 10, Font::Big, Right | TextColour::LightBlue);
}

// Ranks from the fourth on share one ending. The four texts must have consecutive ids from Place1.
static const char* placeText(const Driver& racer) { return Text_LookupString(Text::Place1 + std::clamp<i32>(racer.rank, 0, 3)); }

// Has three forms: only the ending beside the 3D digit, an enlarged glyph with its ending, or
// plain text if the font lacks the glyph.
void Hud_DrawPlace(i32 x, i32 y, const Driver& racer) {
    const bool small = Game().playerCount > 2;
    // The limit to 1 to 8 keeps the place a single digit, as the sum with '0' below requires.
    const i32 scale = small ? FullSize * 3 / 2 : 2 * FullSize, place = std::clamp<i32>(racer.rank + 1, 1, 8);
    const u32 colour = place == 1 ? TextColour::Gold : TextColour::White;
    const IconEntry* const digit = Font_Glyph(char('0' + place), Font::Big);
    if (racer.sizeIcon) {
        const HudSpot ending = Hud_PlaceEnding(Game().playerCount);
        racer.sizeIcon->animFrame = racer.rank;  // chooses the large digit, which is drawn later in this frame
        return Font_DrawString(placeText(racer), x + ending.x, y + ending.y, Font::Big, colour);
    }
    if (!digit) return Hud_DrawPlaceText(x + 20, y, racer);
    Prim_AddIconGT4(digit, x, y, Game().drawBuffer->primitives, Game().textOtEntry, Font_Colours(colour), 0, scale);
    // Width of the digit as drawn: a glyph 12 wide in the texture takes 12 * 8192 / 4096 = 24 at
    // double size, and the ending begins 2 after it.
    const i32 width = (digit->layout.u1 - digit->layout.u0) * scale / FullSize;
    Font_DrawString(placeText(racer), Widescreen_ScaleAbout(x + width + 2, x + width / 2), y, Font::Big, colour);
}

void Hud_DrawPlaceText(i32 x, i32 y, const Driver& racer) {
    // The ending beside the 3D digit begins at x, so it must not be centred like the full text.
    const u32 colour = (racer.sizeIcon ? 0 : TextColour::AlignCentre) | (racer.rank ? TextColour::White : TextColour::Gold);
    const char* const ending = placeText(racer);  // such as "ND"
    Font_DrawString(racer.sizeIcon ? Number("%s", ending) : Number("%d%s", racer.rank + 1, ending), x, y, Font::Big, colour);
}

void Hud_DrawBattleScore(i32 x, i32 y, const Driver& racer) {
    const GameState& game = Game();
    // The masks keep the indices within eight seats and four teams.
    const i32 seat = racer.driverId & 7, team = game.battle.teams[seat] & 3;
    const bool lives = game.gameMode & GameMode::BattleLives;
    // Outside these two kinds of battle, nothing is drawn. If both flags are set, lives take
    // precedence.
    if (!lives && !(game.gameMode & GameMode::BattlePoints)) return;
    const IconEntry* const icon = lives ? Portrait_OfDriver(seat) : game.iconTable[itemIcon(Weapon::Bomb, false)].get();
    constexpr IconColours Plain = {{0x808080, 0x808080, 0x808080, 0x808080}};
    Prim_AddIconGT4(icon, x, y, game.drawBuffer->primitives, game.textOtEntry, Plain, 0, FullSize * (lives ? 5 : 6) / 8);
    const u32 align = game.playerCount == 1 ? 0 : TextColour::AlignCentre;
    // Lives are counted by seat but points by team, so members of one team see the same number.
    Hud_DrawLabel(Number("%d", lives ? game.battle.lives[seat] : game.battle.scores[team]), x + 37, y + 4, align | TextColour::LightBlue);
}

void Hud_DrawQuennaBank(i32 x, i32 y, const Driver& racer) {
    const ApHudFacts& seed = ApHud_Facts();
    if (!seed.bankInForce || Game().playerCount != 1 || racer.driverId) return;
    const i64 amount = seed.spendable;
    // Both limits are seven characters long, the sign included.
    const bool whole = amount >= -999999 && amount <= 9999999;
    // Larger amounts become short powers of ten: 12345678 reads "1.2e+07". Negative ones get one
    // digit less to make up for the sign, so -1234567 reads "-1e+06".
    const Number text = !seed.bankKnown ? Number("...")
                        : whole         ? Number("%lld", static_cast<long long>(amount))
                                        : Number(amount < 0 ? "%.1g" : "%.2g", double(amount));
    Hud_DrawLabel(text, x, y + 18, TextColour::Orange);
}

void Hud_DrawQuennaTotals() {
    constexpr int Longest = 40;
    const ApHudFacts& seed = ApHud_Facts();
    char text[96];
    // snprintf returns the full length even if it had to cut the text. The words and spaces take
    // 19 characters, so the amounts may have 20 together; with 21 the length is 40 and the short
    // form overwrites the text.
    if (std::snprintf(text, sizeof text, "QUENNA %lld  COLLECTED %lld", static_cast<long long>(seed.spendable), static_cast<long long>(seed.banked)) >= Longest)
        std::snprintf(text, sizeof text, "QUENNA %.4g COLLECTED %.4g", double(seed.spendable), double(seed.banked));
    Hud_DrawLabel(text, 256, 36, TextColour::AlignCentre);
}
