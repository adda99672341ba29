// Names the items behind the checks that were earned in a race.
#pragma once
#include "game/asks/checks.h"

namespace FoundCode {  // codes for `FoundHere_Title`, beside those of RewardBit and CheckCode
inline constexpr i32 CustomTrophy = 512, CustomToken = 514, TrophyWon = 544, RelicWon0 = 545;
}
// challengeTier: number of the podium check (0 to 4), -1 for other checks. "" for an unknown code
const char* FoundHere_Title(i32 code, i32 challengeTier = -1);

std::vector<FoundItem> FoundHere_OfRace(const GameState& game);  // items behind this race's checks for rewards and places, also items for other players
std::string FoundHere_Detail(const FoundItem& found);            // such as "KEY AWARDED" or "KEY FOR ANN"
// Index of the item to show; -1: no items. `period`: frames in which all items are shown; 0: 3 seconds for each item
i32 FoundHere_Current(i32 count, i32 frame, i32 period);
void FoundHere_Draw(std::span<const FoundItem> found, i32 frame, i32 period, i32 x, i32 y);
