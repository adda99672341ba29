// What lies behind the pads of the hubs: what each race asks for, what is left to win there, and its start.
#pragma once
#include "core/types.h"

#include <array>

struct HubNeed {
    i32 model, count, held;  // model: of what is counted

    i32 missing() const { return held < count ? count - held : 0; }
};
HubNeed HubRace_Need(i32 destination);

enum class HubRace : u8 { None, Trophy, Token, Relic, Crystal, GemCup };
inline constexpr std::size_t HubRaceCount = 6;
struct HubChoices {
    std::array<HubRace, 3> races{};  // None: there are no more

    bool isChoice() const { return races[1] != HubRace::None; }
};
HubChoices HubRace_Choices(i32 destination);        // the trophy comes first, then the player chooses
bool HubRace_IsWon(i32 destination, HubRace race);  // of relics: the best of the three
bool HubRace_IsAllWon(i32 destination);             // nothing new is left
i16 HubRace_Title(i32 destination);                 // Text; -1 none
void HubRace_BeginCup(i32 cup);                     // without points, at its first race
bool HubRace_Start(i32 destination, HubRace race);  // requests the level. False: a seed doesn't let the player in
