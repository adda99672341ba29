// Lines that name the items which the checks of a race have given.
#pragma once
#include "game/asks/checks.h"

namespace FoundCode {  // codes for FoundHere_Title, beside those of RewardBit and CheckCode
inline constexpr i32 CustomTrophy = 512, CustomToken = 514, TrophyWon = 544, RelicWon0 = 545;
}
// challengeTier: number of the podium check (0 to 4), -1 for other checks. "" for an unknown code
const char* FoundHere_Title(i32 code, i32 challengeTier = -1);

std::vector<FoundItem> FoundHere_OfRace(const GameState& game);  // items of the ended race's checks for rewards and places, whoever gets them
std::string FoundHere_Detail(const FoundItem& found);            // "KEY AWARDED" for the player's own item, "KEY FOR ANN" for another player's
// Index of the item to show, -1 without items. period 0: each is shown for 3 s in turn; otherwise all of them within `period` frames.
i32 FoundHere_Current(i32 count, i32 frame, i32 period);
void FoundHere_Draw(std::span<const FoundItem> found, i32 frame, i32 period, i32 x, i32 y);
