// What a seed changes about the player's kart and weapons.
#pragma once
#include "core/types.h"

struct Driver;

// Answered in ap/runtime/capabilities.cpp
// `chain`: CapabilityChain (speed, acceleration, turning or boosts). A rank of -1: the kart is as in the game itself.
i32 ApCap_ChainCeiling(i32 chain, i32 character);  // highest rank that the received items allow
i32 ApCap_SelectedRank(i32 chain, i32 character);  // result of `ApCap_ChainCeiling`, or the lower rank that the player has chosen
u32 ApCap_UnlockedChainMask(i32 character);        // a bit for each chain that the player can change
bool ApCap_StepSelection(i32 chain, i32 character, i32 direction);
i32 ApCap_WantedStat(i32 setupStat, i32 character);  // value of a kart constant after received items and the player's changes; setupStat: row of KartSetupTable

void ApCap_ApplyToKart(Driver& kart);  // call after the constants of the kart's class are set
// may change `ticks` and `fireLevel`; false: the kart gets no boost
bool ApCap_ApplyBoost(const Driver& kart, i32& ticks, i32& fireLevel, u32 flags);
bool ApCap_HasBlueFireBoost(const Driver& kart);

struct SeedStats {
    i32 statsClass = -1;  // kart class that replaces the character's own; -1: none
    bool isBest = false;  // true: the character has the best acceleration, top speed and turning of all classes
};
SeedStats ApStats_OfSeed(i32 character);

// Common: the player edits the kart constants of all characters together.
enum class StatEditing { Off, Common, PerCharacter };
StatEditing ApStats_EditMode();
bool ApStats_EditsApply();
void ApStats_SendEditStats();  // stores the player's changes to the constants in the room; call after each change

// Answered in ap/runtime/itemsanity.cpp
// If weapons are items of the seed, crates give the player only those that were received.
// Returns `weapon` if the player may use it, else a received weapon. Weapon::None: no received weapon fits, but the kart may get a fruit.
i32 ApItemsanity_Roulette(Driver* driver, i32 weapon, i32 roll);
i32 ApItemsanity_BossCatchUp(Driver* driver, i32 weapon);  // like `ApItemsanity_Roulette`, for a player who has fallen behind a boss
