// Races and prizes behind the pads and garages of a seed.
#pragma once
#include "game/world/hub/hub_races.h"

#include <string>

struct GameState;
struct ModelRecord;

struct SeedPad {
    HubNeed need{};                                   // the first thing that the player lacks; empty while a race is open
    HubChoices choices{};                             // the races that are open now
    std::array<HubRace, 3> races{};                   // also races that are still closed
    std::array<bool, HubRaceCount> isWon{}, gives{};  // isWon: usually also true for a race that the pad doesn't have; gives: something is left to win
    bool isDone = true;                               // the pad has nothing new to give
    bool isBeyondLogic = false;                       // the pad is open, but what is left to win may still be too hard
    i32 titleLevel = -1;                              // level whose title the pad's menu shows; -1: the menu shows `name`
    i32 cup = 0;                                      // index of the Gem Cup; 0 also if the pad leads to none
    std::string name, wants;                          // name: where the pad leads; wants: what the player lacks, in words
};

// Answered in ap/runtime/seed_pads.cpp
const SeedPad* SeedPad_Find(i32 pad);  // null: no seed is played, or the seed says nothing about this pad
struct PrizeLook {
    ModelRecord* model = nullptr;  // null: pads show the usual model, the results none
    i16 scale = 0;                 // the prize's size in the results, 4096 for the model's own size; on a pad the prize is twice as large
    u32 colour = 0;                // 0: the model's own colour
};

// Answered in ap/runtime/reward_looks.cpp
PrizeLook SeedPad_Prize(i32 pad, HubRace race);  // look of the item that the race gives; default values if that item is hidden or unknown
PrizeLook SeedReward_Look(i32 code);             // code: RewardBit or CheckCode

// Answered in ap/runtime/pad_hints.cpp
void SeedPad_OnApproach(i32 pad);  // called every frame near the pad; may ask the room for hints about the pad's checks

// Answered in ap/runtime/seed_pads.cpp
bool SeedPad_AsksAlways();                      // true: a pad with several open races shows a menu, even if only one of these races still gives something
void SeedPad_OnEntered(i32 pad, HubRace race);  // logs the pad's races and the chosen one, if there are several; race: None if a menu asks the player

// returns the level to load; -1: refused with a message
i32 SeedPad_StartRace(i32 pad, HubRace race);
struct GarageRace {
    i32 level, character;
    bool isCup = false;
};
bool SeedGarage_StartRace(i32 boss, GarageRace& race);  // boss: BossId; race: the game's own choice, which the seed may change. False: refused with a message

// Answered in ap/runtime/seed_garages.cpp
bool ApRace_IsFinalNext();  // true: Zyrox offers his Final Challenge instead of his first race

// Answered in ap/runtime/race_entry.cpp
i32 ApEntry_ReturnPad();  // pad whose race the player has just left; -1: none

// Answered in ap/runtime/reward_checks.cpp
bool ApCup_IsRunning();      // a cup of the seed is being raced
i32 ApCup_PrepareNextLeg();  // level to load for the cup's next race; -1: the cup can't go on

i32 ApEntry_RelicCode(i32 tier);  // CheckCode of a relic race on a track that the disc doesn't have; else -1
i32 ApEntry_RewardCode();         // RewardBit or CheckCode for a seed's cup, or for a race that only seeds have; -1: any other race, and all relic races
bool ApEntry_HasWonTrophy();      // true: the race is a VEK Challenge and the Trophy Race in one, and the player came first
void ApEntry_OnRaceLeft(GameState& game);  // call when the results of a race close
