// The races behind the pads of the hubs.
#pragma once
#include "core/types.h"

#include <array>

struct HubNeed {
    i32 model, count, held;  // count: how many rewards of this model the race asks for; held: how many the player has

    i32 missing() const { return held < count ? count - held : 0; }
};
HubNeed HubRace_Need(i32 destination);

enum class HubRace : u8 { None, Trophy, Token, Relic, Crystal, GemCup };
inline constexpr std::size_t HubRaceCount = 6;
struct HubChoices {
    std::array<HubRace, 3> races{};  // the races to choose from; the rest is None

    bool isChoice() const { return races[1] != HubRace::None; }
};
HubChoices HubRace_Choices(i32 destination);
bool HubRace_IsWon(i32 destination, HubRace race);  // without a seed: a relic race needs the platinum relic; a trophy or token race that doesn't exist is won
bool HubRace_IsAllWon(i32 destination);
i16 HubRace_Title(i32 destination);                 // id of the text with the track's name; below 0: none
void HubRace_BeginCup(i32 cup);                     // the caller loads the level
bool HubRace_Start(i32 destination, HubRace race);  // false: the race can't begin
