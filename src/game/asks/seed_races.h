// The races that a seed has put behind the pads and garages of the hubs, and what they are good for. Without a seed the game's own rules hold.
#pragma once
#include "game/world/hub/hub_races.h"

#include <string>

struct GameState;
struct ModelRecord;

struct SeedPad {
    HubNeed need{};                                   // the first thing that is missing
    HubChoices choices{};                             // what can be raced now
    std::array<HubRace, 3> races{};                   // all that it has, the closed ones too
    std::array<bool, HubRaceCount> isWon{}, gives{};  // its prizes are won; there is still something to be had in it
    bool isDone = true;                               // nothing new is left
    bool isBeyondLogic = false;                       // it can be entered, but what is left there may be too hard yet
    i32 titleLevel = -1;                              // level whose name it has; -1: its own one
    i32 cup = 0;                                      // the Gem Cup that is raced there
    std::string name, wants;                          // where it leads; what is missing, in words
};

// Answered in ap/runtime/seed_pads.cpp
const SeedPad* SeedPad_Find(i32 pad);  // null: the game's own rules hold
struct PrizeLook {
    ModelRecord* model = nullptr;  // null: as always
    i16 scale = 0;                 // of a reward that is taken
    u32 colour = 0;                // 0: that of the model
};

// Answered in ap/runtime/reward_looks.cpp
PrizeLook SeedPad_Prize(i32 pad, HubRace race);  // what the seed gives for winning there
PrizeLook SeedReward_Look(i32 code);             // what lies behind a reward; CheckCode

// Answered in ap/runtime/pad_hints.cpp
void SeedPad_OnApproach(i32 pad);  // the player is near it

// Answered in ap/runtime/seed_pads.cpp
bool SeedPad_AsksAlways();                      // for the kind of race, also when only one still gives something
void SeedPad_OnEntered(i32 pad, HubRace race);  // that begins; None: he is asked

// The level to load; -1 when the race is refused, and the player was told why. The modes of the race are the caller's.
i32 SeedPad_StartRace(i32 pad, HubRace race);
struct GarageRace {
    i32 level, character;
    bool isCup = false;  // of four legs
};
bool SeedGarage_StartRace(i32 boss, GarageRace& race);  // BossId; changes what the game would race. False: refused, and told

// Answered in ap/runtime/seed_garages.cpp
bool ApRace_IsFinalNext();  // Zyrox offers his Final Challenge, not his first race

// Answered in ap/runtime/race_entry.cpp
i32 ApEntry_ReturnPad();  // by which the player went into the race that he comes from, -1 none of a seed

// Answered in ap/runtime/reward_checks.cpp
bool ApCup_IsRunning();         // a cup of the seed is raced
i32 ApCup_PrepareLeg(i32 leg);  // from 1: the level of the next race, -1: the cup ends here

i32 ApEntry_RelicCode(i32 tier);           // of a relic race on a track that is none of the game's; -1 elsewhere
i32 ApEntry_RewardCode();                  // CheckCode of what this race gives, where the game has no reward for it; else -1
bool ApEntry_HasWonTrophy();               // by the place alone, in a VEK Challenge that is the Trophy Race, too
void ApEntry_OnRaceLeft(GameState& game);  // CONTINUE was pressed
