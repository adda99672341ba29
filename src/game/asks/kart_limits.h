// How far the received items let a kart and its weapons go.
#pragma once
#include "core/types.h"

struct Driver;

// Answered in ap/runtime/capabilities.cpp
// Chains are those of CapabilityChain. -1 when nothing limits it.
i32 ApCap_ChainCeiling(i32 chain, i32 character);  // rank that the items give
i32 ApCap_SelectedRank(i32 chain, i32 character);  // the player may have chosen a lower one
u32 ApCap_UnlockedChainMask(i32 character);        // bit set of the chains that he can change
bool ApCap_StepSelection(i32 chain, i32 character, i32 direction);
i32 ApCap_WantedStat(i32 setupStat, i32 character);  // row of KartSetupTable

void ApCap_ApplyToKart(Driver& kart);  // of player one, when it has the constants of its class
// A boost that he is about to get. False: his kart gets none.
bool ApCap_ApplyBoost(const Driver& kart, i32& ticks, i32& fireLevel, u32 flags);
bool ApCap_HasBlueFireBoost(const Driver& kart);

struct SeedStats {
    i32 statsClass = -1;  // in place of the character's own; -1 none
    bool isBest = false;  // he has the highest value of all classes
};
SeedStats ApStats_OfSeed(i32 character);

// Kart constants that the player sets himself, where he may.
enum class StatEditing { Off, Common, PerCharacter };
StatEditing ApStats_EditMode();
bool ApStats_EditsApply();     // in this race
void ApStats_SendEditStats();  // they have changed

// Answered in ap/runtime/itemsanity.cpp
// Weapons that have to be found in the multiworld before crates give them.
i32 ApItemsanity_Roulette(Driver* driver, i32 weapon, i32 roll);  // the weapon it gets instead; Weapon::None when none is open
i32 ApItemsanity_BossCatchUp(Driver* driver, i32 weapon);         // the same for what brings a player back to a boss
