#include "game/engine/race_time.h"
#include "core/few.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <iterator>

namespace {
struct TimeParts {
    u16 minutes;
    u8 seconds, hundredths;
};

TimeParts split(i32 ticks) {
    const i32 seconds = ticks / TicksPerSecond;
    return {u16(seconds / 60), u8(seconds % 60), u8(ticks % TicksPerSecond * 100 / TicksPerSecond)};
}

TimeParts splitShown(i32 ticks) { return split(std::clamp(ticks, 0, LongestShownTime)); }

bool isInTable(i32 index, i32 driver) { return u32(driver) < std::size(Game().race.timeTable) && u32(index) < std::size(Game().race.timeTable[0]); }
}  // namespace

const char* Time_FormatRaceTime(i32 ticks) {
    const TimeParts t = split(std::max(ticks, 0));
    auto& text = Globals().timeText;
    std::snprintf(text, sizeof text, "%u:%02u:%02u", t.minutes, t.seconds, t.hundredths);
    return text;
}

i32 Race_CountedTime(const Driver& driver) {
    constexpr i32 Bonus = 10 * TicksPerSecond;
    const i32 crates = Game().race.timeCrateCount;
    return driver.raceTime - (crates && driver.cratesBroken == crates ? Bonus : 0);
}

void Hud_SetTimeDigits(i32 index, i32 ticks, i32 driver) {
    if (!isInTable(index, driver)) return;
    Game().race.timeTable[driver][index] = ticks;

    auto& digits = Game().race.timeDigits;
    if (driver >= i32(std::size(digits)) || index >= i32(std::size(digits[0]))) return;
    const TimeParts t = splitShown(ticks);
    const u8 cells[] = {u8(t.minutes), u8(t.seconds / 10), u8(t.seconds % 10), u8(t.hundredths / 10), u8(t.hundredths % 10)};
    std::copy(std::begin(cells), std::end(cells), digits[driver][index]);
}

i32 Hud_GetTime(i32 index, i32 driver) { return isInTable(index, driver) ? Game().race.timeTable[driver][index] : 0; }
