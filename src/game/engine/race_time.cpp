/*
 * Converts ticks into clock parts and text, and works out a driver's counted time.
 */
#include "game/engine/race_time.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"

#include <algorithm>
#include <cstdio>

TimeParts Time_Split(i32 ticks) {
    const i32 seconds = ticks / TicksPerSecond;
    // Hundredths are cut, not rounded: 959 ticks give 99.
    return {u16(seconds / 60), u8(seconds % 60), u8(ticks % TicksPerSecond * 100 / TicksPerSecond)};
}

const char* Time_FormatRaceTime(i32 ticks) {
    // Negative times are shown as 0:00:00.
    const TimeParts t = Time_Split(std::max(ticks, 0));
    auto& text = Globals().timeText;
    std::snprintf(text, sizeof text, "%u:%02u:%02u", t.minutes, t.seconds, t.hundredths);
    return text;
}

i32 Time_Counted(const Driver& driver) {
    constexpr i32 Bonus = 10 * TicksPerSecond;
    const i32 crates = Game().race.timeCrateCount;
    // Without time crates there is no bonus, although 0 broken equals 0 present.
    return driver.raceTime - (crates && driver.cratesBroken == crates ? Bonus : 0);
}
