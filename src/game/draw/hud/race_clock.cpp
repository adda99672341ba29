/*
 * Formats and draws the times of a race: the total, the laps, the relic target, the records and
 * the time left. All values are in ticks and become text just before they are drawn.
 * Hud_DrawRaceTime is the main entry: it either stacks label, total, target and laps downwards
 * from `y`, or hands over to a compact form that puts the laps above the total. Both forms take
 * the total from raceTicks and single laps from lapTime. Formatted text lives in buffers that
 * later calls may reuse, so a text must be drawn or copied before the next one is made.
 */
#include "game/draw/hud/race_clock.h"

#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/kart.h"
#include "core/ids/text.h"
#include "core/table.h"
#include "game/asks/checks.h"
#include "game/asks/custom_tracks.h"
#include "game/asks/seed_display.h"
#include "game/draw/hud/hud_layout.h"
#include "game/engine/cards/progress.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/lap_times.h"
#include "game/engine/picture/font.h"
#include "game/engine/race_time.h"
#include "game/engine/text/game_text.h"
#include "game/world/race/race_rewards.h"

#include <algorithm>
#include <cstdio>

using namespace ids;

namespace {
constexpr i32 LongRace = 7;  // from this number of laps on, minutes have two digits; with more laps, not all lap times are listed
constexpr i32 LineHeight = 8, LapTimeX = 30, BestTimeX = 76, BelowTime = 3 * LineHeight;

// A racer who has finished keeps a time of their own; the others share the running race clock.
i32 raceTicks(const Driver& racer) { return racer.kartFlags & KartFlag::Finished ? racer.raceTime : Game().raceClock; }

struct RelicTier {
    Text::Type text;
    u32 colour;
};
constexpr auto Tiers =
    Table_Of<RelicTier>({{Text::Sapphire, TextColour::Sapphire}, {Text::GoldRelic, TextColour::Gold}, {Text::PlatinumRelic, TextColour::Platinum}});

// The result indexes Tiers, so it has to stay within 0 to 2.
i32 nextTier() {
    if (ActiveTrack_ModeKind()) return 0;  // a custom track that isn't part of a seed saves no relics, so the lowest tier stays the target
    return RaceReward_NextRelic([](i32 tier) { return RaceReward_RelicCode(Game(), tier); });
}

void drawTarget(i32 x, i32 y) {
    const i32 tier = nextTier(), target = ApRelic_TargetTime(tier);
    if (target <= 0) return;
    Hud_DrawLabel(Text_LookupString(Tiers[tier].text), x, y, Tiers[tier].colour);
    Font_DrawString(Time_FormatRaceTime(target), x, y + LineHeight, Font::Big, Tiers[tier].colour);
}

constexpr i32 LongestRecord = 575039;  // a longer time means an empty row of the best times

// Without a usable record the lap stays orange. Otherwise a lap that equals or beats it is gold,
// one up to and including a second slower has the Selected colour, one less than two seconds
// slower is orange, and the rest are red.
u32 lapColour(i32 time, i32 best) {
    if (best <= 0 || best > LongestRecord) return TextColour::Orange;
    const i32 behind = time - best;
    if (behind <= 0) return TextColour::Gold;
    return behind <= TicksPerSecond ? u32(TextColour::Selected) : behind < 2 * TicksPerSecond ? u32(TextColour::Orange) : u32(TextColour::Red);
}

// A completed lap has a stored time. The lap being driven is the total less all earlier laps: a
// total of 5000 ticks after laps of 1500 and 1600 gives 1900. The result never drops below 0.
i32 lapTime(const Driver& racer, i32 lap) {
    if (lap < racer.lapIndex) return LapTimes_Get(lap, racer.driverId);
    i32 before = 0;
    for (i32 i = 0; i < lap; ++i) before += LapTimes_Get(i, racer.driverId);
    return std::max(raceTicks(racer) - before, 0);
}

void drawBest(const char* label, i32 time, i32 x, i32 y) {
    Hud_DrawLabel(label, x, y, TextColour::Red);
    Hud_DrawLabel(time > 0 && time <= LongestRecord ? Time_FormatRaceTime(time) : "--:--:--", x + BestTimeX, y, TextColour::LightBlue);
}

// Lists the laps up to the one being driven, at most seven, so that the single digit in `name`
// suffices. A time trial adds two rows with records.
void drawLaps(i32 x, i32 y, u32 flags, const Driver& racer) {
    const GameState& game = Game();
    const RecordTable* const records = Globals().currentRecords;
    const bool trial = game.gameMode & GameMode::TimeTrial;
    const i32 best = trial && records ? records->bestLap.time : 0;
    const i32 laps = std::min<i32>(game.lapCount, LongRace);
    for (i32 lap = 0; lap < laps && lap <= racer.lapIndex; ++lap) {
        const char name[] = {'l', char('1' + lap), 0};
        const i32 time = lapTime(racer, lap);
        // The shift binds before the `&`, so laps 0, 1 and 2 test the bits 8, 16 and 32. Later
        // laps have no flag, hence the limit.
        const bool blinks = lap < 3 && (flags & ClockFlag::BlinkLap1 << lap);
        const u32 colour = blinks ? u32(Hud_Blinks() ? TextColour::White : TextColour::Orange) : trial ? lapColour(time, best) : u32(TextColour::Orange);
        Hud_DrawLabel(name, x, y + lap * LineHeight, TextColour::Red);
        Hud_DrawLabel(Time_FormatRaceTime(time), x + LapTimeX, y + lap * LineHeight, colour);
    }
    if (!trial) return;
    // Counts the laps of the race, not the rows drawn so far, so the records keep their place
    // while rows appear. With three laps they stand at y + 28 and y + 36.
    const i32 below = y + laps * LineHeight + 4;
    const char wholeRace[] = {'P', 'B', ' ', char('0' + laps), 'L', 0};  // such as "PB 3L"
    drawBest(wholeRace, records ? records->time[0].time : 0, x, below);
    drawBest("PB L", best, x, below + LineHeight);
}

// Draws the lap times above the total time.
void drawLapsAbove(i32 x, i32 y, u32 flags, const Driver& racer) {
    // Rows are counted upwards from `y`, so the last lap ends right above the total. Up to seven
    // laps all get a row; beyond that only the last five do: a race of ten laps lists laps 6 to
    // 10. Three laps or fewer use the big font, with tops at y - 51, y - 34 and y - 17. Laps not
    // yet completed show dashes.
    constexpr i32 FewLaps = 3, BigRow = 17, MostRows = 5;
    const i32 laps = Game().lapCount, rows = laps > LongRace ? MostRows : laps, done = std::min<i32>(racer.lapIndex, laps);
    const bool big = laps <= FewLaps;
    const i32 font = big ? Font::Big : Font::Small, height = big ? BigRow : LineHeight;
    for (i32 row = 0; row < rows; ++row) {
        const i32 lap = laps - rows + row, top = y - (rows - row) * height;
        char name[32];
        std::snprintf(name, sizeof name, "%s %d", Text_LookupString(Text::Lap), lap + 1);
        const bool blinks = lap < FewLaps && (flags & ClockFlag::BlinkLap1 << lap) && Hud_Blinks();
        Font_DrawString(name, x, top, font, TextColour::AlignRight | TextColour::Orange);
        Font_DrawString(lap < done ? Time_FormatRaceTime(lapTime(racer, lap)) : "--:--:--", x + 17, top, font, blinks ? TextColour::White : TextColour::Orange);
    }
}
}  // namespace

// Short races cap the time at LongestShownTime. Long ones cap it one tick below 100 minutes and
// put a "0" before times up to LongestShownTime, so that the width stays the same when the minutes
// reach 10.
const char* Hud_FormatTime(i32 ticks, i32 laps) {
    if (laps < LongRace) return Time_FormatRaceTime(std::min(ticks, LongestShownTime));
    constexpr i32 Longest = 100 * 60 * TicksPerSecond - 1;
    static char text[32];
    std::snprintf(text, sizeof text, "%s%s", ticks <= LongestShownTime ? "0" : "", Time_FormatRaceTime(std::min(ticks, Longest)));
    return text;
}

i32 Hud_TimeLabelWidth() { return Font_MeasureAll("9:59:99", Font::Big); }

// The label ends at `x` and the time begins at x + 17, the same columns that drawLapsAbove uses.
static void drawCompact(i32 x, i32 y, u32 flags, const Driver& racer, const char* time, u32 colour) {
    const bool relic = Game().gameMode & GameMode::Relic;
    const u32 label = flags & ClockFlag::Blink && Hud_Blinks() ? TextColour::White : TextColour::Orange;
    Font_DrawString(Text_LookupString(relic ? Text::YourTime : Text::Total), x, y, Font::Big, TextColour::AlignRight | label);
    Font_DrawString(time, x + 17, y, Font::Big, colour);
    drawLapsAbove(x, y, flags, racer);
}

void Hud_DrawRaceTime(i32 x, i32 y, u32 flags, const Driver& racer) {
    const GameState& game = Game();
    const bool relic = game.gameMode & GameMode::Relic, trial = game.gameMode & GameMode::TimeTrial;
    // A copy of its own, because the target and lap rows format further times.
    char time[32];
    std::snprintf(time, sizeof time, "%s", Hud_FormatTime(raceTicks(racer), game.lapCount));
    const u32 blinking = Hud_Blinks() ? TextColour::Orange : TextColour::White,
              still = game.gameMode & GameMode::RaceOver ? TextColour::LightBlue : TextColour::Orange;
    const u32 colour = flags & ClockFlag::Blink ? blinking : still;
    if (flags & ClockFlag::Compact) return drawCompact(x, y, flags, racer, time, colour);

    Hud_DrawLabel(Text_LookupString(trial ? Text::MainTimeTrial : Text::Time), x, y, TextColour::White);
    Font_DrawString(time, x, y + LineHeight, Font::Big, colour);
    // Three lines of 8: one for the label, two for the big digits.
    i32 below = y + BelowTime;
    if (relic && !(flags & ClockFlag::NoTarget)) {
        drawTarget(x, below);
        // These four lines are taken even when drawTarget finds no target and draws nothing.
        below += 4 * LineHeight;
    }
    if (trial || relic || (game.gameMode & GameMode::Adventure)) drawLaps(x, below, flags, racer);
}

// Has to match the rows of drawLaps: three laps end at y + 48. It uses the full number of laps, so
// whatever is placed below doesn't move during the race.
i32 Hud_LapRowsEnd(const GameState& game, i32 y) {
    return game.gameMode & GameMode::Adventure ? y + BelowTime + std::min<i32>(game.lapCount, LongRace) * LineHeight : y;
}

void Hud_DrawSmallTime(i32 x, i32 y, const Driver& racer) { Hud_DrawLabel(Hud_FormatTime(raceTicks(racer), Game().lapCount), x, y, TextColour::Orange); }

void Hud_DrawTimeLeft(i32 x, i32 y, i32 font) {
    constexpr i32 LastSeconds = 15 * TicksPerSecond;
    const GameState& game = Game();
    if (game.timeLimit <= 0) return;
    // Stops at 0 when the clock runs past the limit. In the last 15 seconds the text alternates
    // between red and orange.
    const i32 left = std::max(game.timeLimit - game.raceClock, 0);
    Font_DrawString(Time_FormatRaceTime(left), x, y, font, left < LastSeconds && Hud_Blinks() ? TextColour::Red : TextColour::Orange);
}
