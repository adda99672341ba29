/*
 * Shows a racer's boost rank and three stats and lets the player change those that are unlocked.
 * KartSetup_Open opens a menu without rows whose callback, `frame`, steers and draws.
 * KartSetup_Steer returns the focused chain, which the caller must keep and pass in again next
 * frame; KartSetup_DrawStatRow takes the same number as its focused row, 0 for boost and 1 to 3
 * for the stats. The gauge lengths are also kept by the caller, as they grow from frame to frame.
 */
#include "menu/screens/kart_setup.h"

#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/runtime/characters.h"
#include "core/dev_race.h"
#include "core/ids/character.h"
#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "core/log.h"
#include "game/asks/kart_limits.h"
#include "game/draw/icon_pieces.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/picture/prims.h"
#include "game/engine/text/game_text.h"
#include "game/world/dev/dev_screen.h"
#include "game/world/kart/apply_stats.h"
#include "menu/game_menu.h"
#include "menu/menu_block.h"
#include "menu/menu_sound.h"
#include "menu/text/ui_text.h"
#include "psx/gpu/widescreen.h"

#include <algorithm>
#include <bit>
#include <cstdio>
#include <cstdlib>
#include <iterator>
#include <string>

using namespace ids;

namespace {
constexpr i32 BoostChain = i32(CapabilityChain::Boost), Middle = 256, FullGauge = 78, GrowthPerFrame = 3, Levels = 5;
// Multiples of the 13-unit segment in KartSetup_DrawGauge: 1, 2, 3, 4 and 6 segments, so the
// highest level fills the gauge.
constexpr i32 LevelLengths[Levels] = {13, 26, 39, 52, 78};
constexpr const char *LevelNames[Levels] = {"VERY LOW", "LOW", "MEDIUM", "HIGH", "VERY HIGH"}, *TurboKinds[] = {"NONE", "BOOST", "USF", "BLUE"};
// The borders of six segments, which is why there are seven: segment i blends from colour i to
// colour i + 1.
constexpr u32 GaugeColours[7] = {0xC80000, 0x0A8700, 0x00B428, 0x00B4B4, 0x0064DC, 0x0028DC, 0x0000EB};  // 0xBBGGRR

struct Row {
    const char* label;
    i32 stat, chain;  // stat: row of KartSetupTable; chain: CapabilityChain that changes the value
};
// The order must follow the chain numbers 1, 2, 3, because KartSetup_DrawStatRow takes row i as
// focused when the focused chain is i + 1.
constexpr Row Rows[] = {{"SPEED", 1, 1}, {"ACCEL", 0, 2}, {"TURN", 3, 3}};

template <std::size_t Count> const char* nameOf(const char* const (&names)[Count], i32 level) { return level >= 0 && level < i32(Count) ? names[level] : "?"; }

// A tie goes to the lower level, since min_element keeps the first minimum: between thresholds 10
// and 20, the value 15 gives the level of 10.
i32 nearestLevel(const i32 (&thresholds)[Levels], i32 value) {
    return i32(std::min_element(thresholds, thresholds + Levels, [value](i32 a, i32 b) { return std::abs(a - value) < std::abs(b - value); }) - thresholds);
}

// A stat with thresholds snaps to the length of its nearest level. Others are scaled within the
// range of the classes: from 100 to 200, the value 150 gives 50 * 78 / 100 = 39. The lower bound
// of 1 keeps a low value visible.
i32 lengthFor(i32 stat, i32 value) {
    i32 thresholds[Levels], lowest = 0, highest = 0;
    if (KartStat_Thresholds(stat, thresholds)) return LevelLengths[nearestLevel(thresholds, value)];
    KartStat_ClassRange(stat, lowest, highest);
    // An empty range would make the division below fail, so it gets the middle length.
    if (highest <= lowest) return LevelLengths[2];
    return std::clamp((value - lowest) * FullGauge / (highest - lowest), 1, FullGauge);
}

// No racer is locked in a seed without the option Character Unlocks.
bool isLocked(i32 character) { return (!ContentPlan_IsSeedLoaded() || ContentPlan_Get().racers.present) && !ApCharacter_IsAvailable(character); }

// With rank 1, ceiling 2 and no blue fire, an unlocked racer gets "BOOST 1/2 BOOST  MAX USF". A
// negative rank leaves the line empty, unless the racer is locked.
std::string boostLine(i32 character) {
    const i32 rank = ApCap_SelectedRank(BoostChain, character), ceiling = ApCap_ChainCeiling(BoostChain, character);
    const bool locked = isLocked(character);
    if (rank < 0) return locked ? "NOT UNLOCKED" : "";
    const std::string line = "BOOST " + std::to_string(rank) + '/' + (ContentPlan_Get().capability.boostBlueFire ? "3 " : "2 ") + nameOf(TurboKinds, rank);
    return line + (locked ? "  NOT UNLOCKED" : std::string("  MAX ") + nameOf(TurboKinds, ceiling));
}

void drawBoostLine(i32 character, i32 y, bool focused) {
    const std::string line = boostLine(character);
    const i32 half = Font_MeasureAll(line.c_str(), Font::Small) / 2;
    const u32 colour = focused ? TextColour::White : isLocked(character) ? TextColour::Red : TextColour::Orange;
    Font_DrawString(line.c_str(), Middle, y, Font::Small, colour | TextColour::AlignCentre);
    // The arrows keep 16 units from the text on both sides, whatever its width: a text 100 wide
    // puts them at 190 and 322.
    if (focused) Menu_DrawArrowPair(240 - half, 272 + half, y + 3);
}

void drawStat(const Row& row, i32 character, i32 y, bool focused, i32& length) {
    // The gauge grows by 3 a call but shrinks at once. From 0 to 39 takes 13 calls; if the target
    // then falls to 26, the next call shows 26.
    length = std::min(length + GrowthPerFrame, lengthFor(row.stat, ApCap_WantedStat(row.stat, character)));
    Font_DrawString(row.label, 188, y - 1, Font::Small, (focused ? TextColour::White : TextColour::Orange) | u32(TextColour::AlignRight));
    if (focused) Menu_DrawArrowPair(194, 316, y + 3);
    KartSetup_DrawGauge(216, y, length, GaugeColours, Game().textOtEntry, Game().drawBuffer->primitives);
    if (const i32 ceiling = ApCap_ChainCeiling(row.chain, character); ceiling >= 0)
        Font_DrawString((std::string("MAX ") + nameOf(LevelNames, ceiling)).c_str(), 328, y - 1, Font::Small, TextColour::Orange);
}

// Compares three times the distance with the range, so that no division rounds: from 100 to 200,
// 133 gives 99 and is LOW, 134 gives 102 and is MEDIUM, 167 gives 201 and is HIGH.
const char* rated(i32 stat, i32 value) {  // how high the value is in the range of the kart classes
    i32 lowest = 0, highest = 0;
    if (!KartStat_ClassRange(stat, lowest, highest)) return "?";
    if (value < lowest) return "VERY LOW";
    if (value > highest) return "VERY HIGH";
    if (lowest == highest) return "MEDIUM";
    const i32 thirds = 3 * (value - lowest);
    return thirds <= highest - lowest ? "LOW" : thirds <= 2 * (highest - lowest) ? "MEDIUM" : "HIGH";
}

void drawReadout(i32 character) {  // for developers, with VEK_DEV_STATS
    constexpr i32 Top = 168, Step = 12;
    // Read once, on the first call; a later change of the variable has no effect.
    static const bool isWanted = DevEnv_Number("VEK_DEV_STATS", 0);
    if (!isWanted) return;
    for (i32 i = 0; i < i32(std::size(Rows)); ++i) {
        const i32 stat = Rows[i].stat, wanted = ApCap_WantedStat(stat, character);
        char text[64];
        // Shows the wanted value beside the one in the first driver's kart, so a change that
        // hasn't reached the kart is visible.
        std::snprintf(text, sizeof text, "%-5s %6d %-9s live %6d", Rows[i].label, wanted, rated(stat, wanted), Kart_ReadPhysStat(Game().drivers[0], stat));
        Font_DrawString(text, Middle, Top + Step * i, Font::Small, TextColour::White | TextColour::AlignCentre);
    }
    Menu_DrawBox({8, Top - 4, 496, 3 * Step + 6}, BoxStyle::NoShadow | BoxStyle::Opaque, Game().textOtEntry);
}

void frame(GameMenu* menu) {
    // Copied first, because GameMenu_ClearInput comes before the taps are used.
    const u32 tapped = Globals().tapped;
    const i32 character = Globals().characterIds[0];
    KartSetupState& s = Menu_Block().screens.kartSetup;
    GameMenu_ClearInput();
    if (tapped & PadBit::MenuBack) {
        ApLog_WriteLine("[AP KARTSETUP] closed, back to the pause menu\n");
        Menu_Play(Sound::MenuBack);
        GameMenu_Close(menu);
        return Menu_Block().screens.whenLeft();
    }
    // -1 means that nothing is unlocked: no row is then focused, and the prompt leaves out the
    // change.
    s.chain = KartSetup_Steer(character, s.chain, tapped);
    const std::string prompt = UiText_MapPadGlyphs(s.chain >= 0 ? "LEFT/RIGHT: CHANGE   ^: BACK" : "^: BACK");
    Font_DrawString("KART SETUP", Middle, 28, Font::Big, TextColour::Orange | TextColour::AlignCentre);
    KartSetup_DrawStatRow(character, 46, s.chain, s.gauges);
    Font_DrawString(prompt.c_str(), Middle, 142, Font::Small, TextColour::White | TextColour::AlignCentre);
    Menu_DrawBox({8, 22, 496, 138}, BoxStyle::NoShadow | BoxStyle::Opaque, Game().textOtEntry);
    drawReadout(character);
}
}  // namespace

void KartSetup_DrawStatRow(i32 character, i32 y, i32 focusedRow, GaugeState& gauges) {
    constexpr i32 FirstStat = 34, Step = 15;
    Font_DrawString(Character_DisplayName(character), Middle, y, Font::Big, TextColour::White | TextColour::AlignCentre);
    drawBoostLine(character, y + 20, focusedRow == 0);
    // Another racer's gauges start from 0 instead of from the lengths of the one before.
    if (gauges.character != character) gauges = {{}, character};
    for (i32 i = 0; i < i32(std::size(Rows)); ++i) drawStat(Rows[i], character, y + FirstStat + Step * i, focusedRow == i + 1, gauges.length[i]);
}

// Moves the focus between unlocked chains and steps the focused one. Returns -1 if none is
// unlocked.
i32 KartSetup_Steer(i32 character, i32 chain, u32 tapped) {
    constexpr i32 Chains = 4;
    const u32 unlocked = ApCap_UnlockedChainMask(character);
    if (!unlocked) return -1;
    const auto isOpen = [unlocked](i32 c) { return c >= 0 && (unlocked >> c & 1); };
    // The passed chain can be -1 or locked for this racer. The lowest unlocked one replaces it,
    // and this frame's taps are dropped: mask 0b1010 gives 1.
    if (!isOpen(chain)) return std::countr_zero(unlocked);
    // Up adds 3 instead of subtracting 1, so the remainder by 4 is never negative: from 0 it leads
    // to 3.
    const i32 move = tapped & PadBit::Up ? Chains - 1 : tapped & PadBit::Down ? 1 : 0, before = chain;
    // Skips locked chains and wraps: with mask 0b1001, Down from 0 passes 1 and 2 and stops at 3.
    // The loop ends because the starting chain is itself unlocked; if it is the only one, the
    // focus returns to it without a sound.
    if (move) do
            chain = (chain + move) % Chains;
        while (!isOpen(chain));
    if (chain != before) Menu_Play(Sound::MenuMove);
    // Comes after the move, so a tap of Down and Right together changes the newly focused chain.
    // Right wins over Left.
    if (tapped & (PadBit::Left | PadBit::Right)) EditableStats_Step(character, chain, tapped & PadBit::Right ? 1 : -1);
    return chain;
}

// One player only, since the page works on the racer in characterIds[0]. Without a seed, stat
// editing must be switched on.
bool KartSetup_IsAvailable() { return Game().playerCount == 1 && (ContentPlan_IsSeedLoaded() || ApStats_EditMode() != StatEditing::Off); }

void KartSetup_Open(ScreenLeft whenLeft) {
    Menu_Block().screens.kartSetup.gauges = {};  // the gauges grow from 0 again; `chain` keeps its value
    Menu_Block().screens.whenLeft = whenLeft;
    ApLog_WriteLine("[AP KARTSETUP] opened from the race pause menu\n");
    DevScreen_NamePage("setup");
    GameMenu_Open(GameMenu_Build(MenuDepth::Top, {.flags = MenuFlag::CallbackOnly | MenuFlag::OverScene, .onEvent = callback<frame>}, {}));
}

void KartSetup_DrawGauge(i32 x, i32 y, i32 length, const u32 (&borders)[7], u32* entry, PrimArena& arena) {
    constexpr i32 Height = 7, Segment = 13;
    constexpr u32 White = 0xFFFFFF, Black = 0;
    if (!entry || length <= 0) return;
    // Only widths are scaled for widescreen, not the left edge: a factor of 1536 turns 78 into 58,
    // and 2048 changes nothing.
    const auto scaled = [](i32 value) { return value * Widescreen_Factor2048() / 2048; };
    const i16 left = i16(x), width = i16(scaled(length));
    // Added first, so that the outlines lie over the colours.
    Prim_AddRectOutline({left, i16(y), width, Height}, White, entry, arena);
    // At a width of 2 or less, nothing would be left inside for the second outline.
    if (width > 2) Prim_AddRectOutline({i16(left + 1), i16(y + 1), i16(width - 2), Height - 2}, Black, entry, arena);
    // A length of 30 gives segments 0 to 13, 13 to 26 and 26 to 30. The limit of 6 keeps borders[i
    // + 1] inside the table.
    for (i32 from = 0, i = 0; from < length && i < 6; from += Segment, ++i) {
        const i32 to = std::min(from + Segment, length);
        // The width is the difference of two scaled edges, so neighbouring segments meet without a
        // gap despite rounding.
        Prim_AddGouraudRect({i16(x + scaled(from)), i16(y), i16(scaled(to) - scaled(from)), Height}, {borders[i], borders[i + 1], borders[i], borders[i + 1]},
                            entry, arena);
    }
}
