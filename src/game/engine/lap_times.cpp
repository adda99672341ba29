/*
 * Keeps each lap time twice: as ticks for calculations, and as five decimal digits for display if
 * the digit table has a cell for it.
 */
#include "game/engine/lap_times.h"
#include "game/engine/game_globals.h"
#include "game/engine/race_time.h"

#include <algorithm>
#include <iterator>

// A negative number becomes a huge unsigned one and so fails the same test.
static bool isInTable(i32 lap, i32 driver) { return u32(driver) < std::size(Game().race.timeTable) && u32(lap) < std::size(Game().race.timeTable[0]); }

void LapTimes_Set(i32 lap, i32 ticks, i32 driver) {
    if (!isInTable(lap, driver)) return;
    Game().race.timeTable[driver][lap] = ticks;

    auto& digits = Game().race.timeDigits;
    if (driver >= i32(std::size(digits)) || lap >= i32(std::size(digits[0]))) return;
    // Only the digits are limited to the longest time that can be shown; the ticks above are
    // stored as given. 1:23.45 becomes 1, 2, 3, 4, 5.
    const TimeParts t = Time_Split(std::clamp(ticks, 0, LongestShownTime));
    const u8 cells[] = {u8(t.minutes), u8(t.seconds / 10), u8(t.seconds % 10), u8(t.hundredths / 10), u8(t.hundredths % 10)};
    std::copy(std::begin(cells), std::end(cells), digits[driver][lap]);
}

i32 LapTimes_Get(i32 lap, i32 driver) { return isInTable(lap, driver) ? Game().race.timeTable[driver][lap] : 0; }
