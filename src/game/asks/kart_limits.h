// How far the received items let a kart and its weapons go.
#pragma once
#include "core/types.h"

struct Driver;
struct KartStats;

i32 ApCap_ChainCeiling(i32 chain, i32 character);  // -1 when nothing limits it, as the next
i32 ApCap_MainChainCeiling(i32 character);
u32 ApCap_UnlockedChainMask(i32 character);
int ApCap_StepSelection(i32 chain, i32 character, i32 direction);  // 1 when the chosen rank changed
void ApCap_ApplyToKart(KartStats& stats);
int ApCap_ApplyBoost(Driver* driver, i32 reserve, i32 power, i32 kind);  // 1 when it has done all

// Weapons that have to be found in the multiworld before crates give them.
i32 ApItemsanity_Roulette(Driver* driver, i32 weapon, i32 roll);  // the weapon it gets instead; Weapon::None when none is open
