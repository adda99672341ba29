// The races that a seed has put behind the pads and garages of the hubs, and their prizes. Without a seed the game's own rules hold.
#pragma once
#include "game/world/hub/hub_races.h"

#include <string>

struct GameState;
struct ModelRecord;

struct SeedPad {
    HubNeed need{};                                   // the first thing that the player lacks
    HubChoices choices{};                             // what can be raced now
    std::array<HubRace, 3> races{};                   // all races behind the pad, also those that are still closed
    std::array<bool, HubRaceCount> isWon{}, gives{};  // isWon: the race's prizes are won; gives: the race still has something to win
    bool isDone = true;                               // the pad has nothing new to give
    bool isBeyondLogic = false;                       // the pad is open, but what is left there may still be too hard
    i32 titleLevel = -1;                              // level whose title the pad shows; -1: that of the pad's own level
    i32 cup = 0;                                      // gem cup behind the pad
    std::string name, wants;                          // name: where the pad leads; wants: what the player lacks, in words
};

// Answered in ap/runtime/seed_pads.cpp
const SeedPad* SeedPad_Find(i32 pad);  // null: the game's own rules hold
struct PrizeLook {
    ModelRecord* model = nullptr;  // null: the usual model
    i16 scale = 0;                 // scale of a prize that the player takes
    u32 colour = 0;                // 0: the model's own colour
};

// Answered in ap/runtime/reward_looks.cpp
PrizeLook SeedPad_Prize(i32 pad, HubRace race);  // what the seed gives for winning this race
PrizeLook SeedReward_Look(i32 code);             // what lies behind a reward; code: CheckCode

// Answered in ap/runtime/pad_hints.cpp
void SeedPad_OnApproach(i32 pad);  // called when the player comes near a pad

// Answered in ap/runtime/seed_pads.cpp
bool SeedPad_AsksAlways();                      // true: the player is asked for the kind of race, even if only one still gives something
void SeedPad_OnEntered(i32 pad, HubRace race);  // race: the one that begins; None: a menu asks the player which

// Returns the level to load; -1: the race is refused, and a message has said why. The caller sets the modes of the race.
i32 SeedPad_StartRace(i32 pad, HubRace race);
struct GarageRace {
    i32 level, character;
    bool isCup = false;  // a cup of four races
};
bool SeedGarage_StartRace(i32 boss, GarageRace& race);  // boss: BossId. Changes the game's choice. False: refused, and a message has said why

// Answered in ap/runtime/seed_garages.cpp
bool ApRace_IsFinalNext();  // true: Zyrox offers his Final Challenge instead of his first race

// Answered in ap/runtime/race_entry.cpp
i32 ApEntry_ReturnPad();  // pad of the race that the player has just left; -1 if that was no race of the seed

// Answered in ap/runtime/reward_checks.cpp
bool ApCup_IsRunning();         // a cup of the seed is being raced
i32 ApCup_PrepareLeg(i32 leg);  // leg: 1 for the second race. Returns the level of the next race, -1: the cup ends here

i32 ApEntry_RelicCode(i32 tier);           // CheckCode of a relic race on a track that the disc doesn't have; -1 elsewhere
i32 ApEntry_RewardCode();                  // prize of a seed's cup, or of a race for which the game has no reward: RewardBit or CheckCode; else -1
bool ApEntry_HasWonTrophy();               // true: the race is a VEK Challenge and the Trophy Race in one, and the player came first
void ApEntry_OnRaceLeft(GameState& game);  // called when the player presses CONTINUE
