// Who races, and in which cup, when the seed has a say in it.
#pragma once
#include "core/types.h"

struct Driver;

// Answered in ap/runtime/rivals.cpp
bool ApRace_IsRosterOverrideLive();  // the final boss comes with the seed's four rivals
void ApRace_GetChaosField(i32 (&field)[5]);
bool ApRace_GetForcedCharacter();  // the seed chooses the opponents
bool ApRace_IsFifthCupEntry();
i32 ApRace_DriverCountForLevel();                            // in a cup's race on a custom track; 0 as many as usual
i32 ApRace_WantedDifficulty();                               // of an adventure's computer karts, as the options have it; 0: the game's own
i32 ApRace_CurrentEntryEvent();                              // -1 none
i32 ApBoss_OpponentCharacter(i32 player, i32* replacement);  // whose pack a boss race loads, -1 as usual; replacement: -1 none
Driver* ApRace_BossTargetPlayer(const Driver* boss);         // player one, when the seed lets missiles of bosses aim at him; else null

// Answered in ap/contract/seed.cpp
i32 ContentPlan_GetFinalRacer();  // in place of the final boss, -1 none

// Answered in ap/runtime/rivals.cpp
// Opponents whose hits are still open come first. They answer how many they drew.
bool ApHit_IsOn();
i32 ApHit_DrawLevelRoster(i32 level, i32 player, i32 limit, i32* list, i32* fresh);
i32 ApHit_DrawEventRoster(i32 event, i32 leg, i32 player, i32 limit, i32* list);
void ApHit_LevelCursor(i32 key, i32* cursor, i32* draws);  // where the next draw for this level or cup begins, and how many there were
u32 ApHit_EligibleCharacters();                            // bit sets
u32 ApHit_UnhitCharacters();
i32 ApHit_CheckedLocations();

i32 ApCup_CurrentIndex();  // the boss whose race of the seed is being driven, 0 to 3; -1 none, as in every cup
