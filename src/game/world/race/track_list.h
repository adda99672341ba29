// The tracks, arenas and cups in the order of the menus.
#pragma once
#include "core/types.h"

struct TrackRow {
    i16 level;
    i16 condition;  // UnlockBit, -1: always open
};
inline constexpr i32 RaceTracks = 18, BattleArenas = 7, ArcadeCups = 4, GemCups = 5, RacesOfCup = 4;
const TrackRow& TrackList_Row(i32 row);
const TrackRow& TrackList_Arena(i32 row);
i32 TrackList_CupLevel(i32 cup, i32 race);  // level of a race of an arcade cup; `cup` and `race` count from 0
i32 TrackList_GemCupLevel(i32 cup, i32 race);
