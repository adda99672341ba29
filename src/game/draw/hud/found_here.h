// The lines that tell what a multiworld location held.
#pragma once
#include "game/asks/checks.h"

namespace FoundCode {  // beside RewardBit
inline constexpr i32 CustomTrophy = 512, CustomToken = 514, TrophyWon = 544, RelicWon0 = 545;
}
const char* FoundHere_Title(i32 code, i32 challengeTier = -1);  // "" without one

std::vector<FoundItem> FoundHere_OfRace(const GameState& game);  // that has just been won
std::string FoundHere_Detail(const FoundItem& found);            // in the letters of the game's fonts
// Which of several rewards is shown: each 3 s in turn, or all of them within a period of frames.
i32 FoundHere_Current(i32 count, i32 frame, i32 period);
void FoundHere_Draw(std::span<const FoundItem> found, i32 frame, i32 period, i32 x, i32 y);
