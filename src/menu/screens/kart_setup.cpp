#include "menu/screens/kart_setup.h"

#include "core/ids/icon.h"
#include "game/asks/kart_limits.h"
#include "game/draw/icon_pieces.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/prims.h"
#include "game/engine/text/game_text.h"
#include "game/world/kart/kart_stats.h"
#include "psx/gpu/widescreen.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <string>

using namespace ids;

namespace {
constexpr i32 Middle = 256, FullGauge = 78, GrowthPerFrame = 3, Levels = 5;
constexpr i32 LevelLengths[Levels] = {13, 26, 39, 52, 78};
constexpr const char *LevelNames[Levels] = {"VERY LOW", "LOW", "MEDIUM", "HIGH", "VERY HIGH"}, *TurboKinds[] = {"NONE", "BOOST", "USF", "BLUE"};
constexpr u32 GaugeColours[7] = {0xC80000, 0x0A8700, 0x00B428, 0x00B4B4, 0x0064DC, 0x0028DC, 0x0000EB};  // blue, green, yellow, red

struct Row {
    const char* label;
    i32 stat, chain;  // of KartSetupTable; of the items
};
constexpr Row Rows[] = {{"SPEED", 1, 1}, {"ACCEL", 0, 2}, {"TURN", 3, 3}};

template <std::size_t Count> const char* nameOf(const char* const (&names)[Count], i32 level) { return level >= 0 && level < i32(Count) ? names[level] : "?"; }

i32 nearestLevel(const i32 (&thresholds)[Levels], i32 value) {
    return i32(std::min_element(thresholds, thresholds + Levels, [value](i32 a, i32 b) { return std::abs(a - value) < std::abs(b - value); }) - thresholds);
}

i32 lengthFor(i32 stat, i32 value) {
    i32 thresholds[Levels], lowest = 0, highest = 0;
    if (KartStat_Thresholds(stat, thresholds)) return LevelLengths[nearestLevel(thresholds, value)];
    KartStat_ClassRange(stat, lowest, highest);
    if (highest <= lowest) return LevelLengths[2];
    return std::clamp((value - lowest) * FullGauge / (highest - lowest), 1, FullGauge);
}

void drawBoostLine(i32 character, i32 y, bool focused) {
    const i32 ceiling = ApCap_MainChainCeiling(character);
    if (ceiling < 0) return;  // nothing limits it: nothing to tell
    const std::string line = std::string("BOOST MAX ") + nameOf(TurboKinds, ceiling);
    const i32 half = Font_MeasureAll(line.c_str(), Font::Small) / 2;
    Font_DrawString(line.c_str(), Middle, y, Font::Small, (focused ? TextColour::White : TextColour::Orange) | u32(TextColour::AlignCentre));
    if (focused) Menu_DrawArrowPair(240 - half, 272 + half, y + 3);
}

void drawStat(const Row& row, i32 character, i32 y, bool focused, i32& length) {
    length = std::min(length + GrowthPerFrame, lengthFor(row.stat, Kart_PhysStatForClass(row.stat, character)));
    Font_DrawString(row.label, 210, y - 1, Font::Small, (focused ? TextColour::White : TextColour::Orange) | u32(TextColour::AlignRight));
    if (focused) Menu_DrawArrowPair(194, 316, y + 3);
    Hud_DrawGradientGauge(216, y, length, GaugeColours, Game().textOtEntry, Game().drawBuffer->primitives);
    if (const i32 ceiling = ApCap_ChainCeiling(row.chain, character); ceiling >= 0)
        Font_DrawString((std::string("MAX ") + nameOf(LevelNames, ceiling)).c_str(), 334, y - 1, Font::Small, TextColour::Orange);
}
}  // namespace

void KartSetup_DrawStatRow(i32 character, i32 y, i32 focusedRow, GaugeState& gauges) {
    constexpr i32 FirstStat = 34, Step = 15;
    Font_DrawString(Character_DisplayName(character), Middle, y, Font::Big, TextColour::White | TextColour::AlignCentre);
    drawBoostLine(character, y + 20, focusedRow == 0);
    if (gauges.character != character) gauges = {{}, character};
    for (i32 i = 0; i < i32(std::size(Rows)); ++i) drawStat(Rows[i], character, y + FirstStat + Step * i, focusedRow == i + 1, gauges.length[i]);
}

void Hud_DrawGradientGauge(i32 x, i32 y, i32 length, const u32 (&borders)[7], u32* entry, PrimArena& arena) {
    constexpr i32 Height = 7, Segment = 13;
    constexpr u32 White = 0xFFFFFF, Black = 0;
    if (!entry || length <= 0) return;
    const auto scaled = [](i32 value) { return value * Widescreen_Factor2048() / 2048; };
    const i16 left = i16(x), width = i16(scaled(length));
    // The outlines come first: they lie over the colours.
    Prim_AddRectOutline({left, i16(y), width, Height}, White, entry, arena);
    if (width > 2) Prim_AddRectOutline({i16(left + 1), i16(y + 1), i16(width - 2), Height - 2}, Black, entry, arena);
    for (i32 from = 0, i = 0; from < length && i < 6; from += Segment, ++i) {
        const i32 to = std::min(from + Segment, length);
        Prim_AddGouraudRect({i16(x + scaled(from)), i16(y), i16(scaled(to) - scaled(from)), Height}, {borders[i], borders[i + 1], borders[i], borders[i + 1]},
                            entry, arena);
    }
}
