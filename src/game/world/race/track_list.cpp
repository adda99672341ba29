/*
 * Turns rows of the menus and races of the cups into level ids, with the unlock condition of each
 * row. The tables are constant, so the lookups share no changing state and need no order of calls.
 * Arguments out of range are clamped, so a returned row is always a valid one.
 */
#include "game/world/race/track_list.h"

#include "core/ids/level.h"
#include "core/ids/progress.h"

#include <algorithm>
#include <array>

using namespace ids;

namespace {
constexpr i16 Always = -1;
constexpr i16 unlock(i32 number) { return i16(UnlockBit::Tracks0 + number); }

constexpr std::array<TrackRow, RaceTracks> Tracks = [] {
    std::array<TrackRow, RaceTracks> rows{};
    for (std::size_t i = 0; i < rows.size(); ++i) rows[i] = {i16(LevelOfApTrack[i]), Always};
    rows.back().condition = unlock(0);
    return rows;
}();
// The unlock condition goes to the last row by position, so this catches a reordered
// LevelOfApTrack.
static_assert(Tracks.back().level == Level::AfterburnOval);

constexpr TrackRow Arenas[BattleArenas] = {{Level::BlastYard, Always},     {Level::HavocRubble, Always},   {Level::BoneCrag, Always},
                                           {Level::PebbleLane, Always},    {Level::GarageDeck, unlock(1)}, {Level::TheFrostBasin, unlock(2)},
                                           {Level::CellarWorks, unlock(3)}};
}  // namespace

const TrackRow& TrackList_Row(i32 row) { return Tracks[std::size_t(std::clamp(row, 0, RaceTracks - 1))]; }
const TrackRow& TrackList_Arena(i32 row) { return Arenas[std::clamp(row, 0, BattleArenas - 1)]; }
// Cup 1, race 2 gives index 1 * 4 + 2 = 6.
i32 TrackList_CupLevel(i32 cup, i32 race) {
    return LevelOfApTrack[std::size_t(std::clamp(cup, 0, ArcadeCups - 1) * RacesOfCup + std::clamp(race, 0, RacesOfCup - 1))];
}

// A gem cup has one track of each of the hubs 1 to 4; the last cup has the four tracks of hub 4.
i32 TrackList_GemCupLevel(i32 cup, i32 race) {
    cup = std::clamp(cup, 0, GemCups - 1);
    race = std::clamp(race, 0, RacesOfCup - 1);
    // Cup 1, race 2 gives 2 * 4 + 1 = 9; the last cup, 4, with race 2 gives 3 * 4 + 2 = 14.
    return LevelOfApTrack[std::size_t(cup < GemCups - 1 ? race * RacesOfCup + cup : (GemCups - 2) * RacesOfCup + race)];
}
