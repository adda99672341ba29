// Opponents in the player's races, and how hard they drive.
#pragma once
#include "core/types.h"

struct Driver;

// Answered in ap/runtime/rivals.cpp
bool ApRace_IsRosterOverrideLive();  // true: in this race against the final boss, the player has five opponents instead of one
void ApRace_GetChaosField(i32 (&field)[5]);
// True if hits on characters are checks in this seed, or if a boss has another character than usual. `ApHit_DrawLevelRoster` and `ApHit_DrawEventRoster` then
// choose the opponents in trophy races and cups.
bool ApRace_GetForcedCharacter();
bool ApRace_IsFifthCupEntry();
i32 ApRace_DriverCountForLevel();  // karts in a cup race on a custom track; 0: the usual number
i32 ApRace_WantedDifficulty();     // difficulty that the player has chosen, such as 80 for easy; 0: the game's own
i32 ApRace_CurrentEntryEvent();    // level or cup (PadNumber) of the seed's race; -1: for example no such race, a boss, or a custom track outside of cups
// the hub boss's own character in a seed's boss race, else -1; replacement: character who races in the boss's place, or -1
i32 ApBoss_OpponentCharacter(i32 player, i32* replacement);
Driver* ApRace_BossTargetPlayer(const Driver* boss);  // player one's kart, if a boss of the seed can aim at that kart now; else null

// Answered in ap/contract/seed.cpp
i32 ContentPlan_GetFinalRacer();  // character whom the seed puts in Zyrox's place; -1: none

// Answered in ap/runtime/rivals.cpp
// In some seeds it is a check to hit a character. Characters who were not hit yet are drawn first as opponents. The draw functions return how many were drawn.
bool ApHit_IsOn();
i32 ApHit_DrawLevelRoster(i32 level, i32 player, i32 limit, i32* list, i32* fresh);
i32 ApHit_DrawEventRoster(i32 event, i32 leg, i32 player, i32 limit, i32* list);
void ApHit_LevelCursor(i32 key, i32* cursor, i32* draws);  // cursor: index in the order of racers where the next draw begins; draws: number of draws so far
u32 ApHit_EligibleCharacters();                            // a bit for each character that may be an opponent
u32 ApHit_UnhitCharacters();
i32 ApHit_CheckedLocations();

i32 ApCup_CurrentIndex();  // BossId in a seed's race against a single hub boss; else -1
