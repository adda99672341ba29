// No seed is played: everybody races as in the game itself.
#include "game/asks/race_field.h"

// The answers are fixed: false, 0, -1 or a null pointer, whatever is passed in. Arrays and
// pointers meant for results are not written, so a caller that reads them after the call finds the
// values it put there itself.
bool ApRace_IsRosterOverrideLive() { return false; }
void ApRace_GetChaosField(i32 (&)[5]) {}
bool ApRace_GetForcedCharacter() { return false; }
bool ApRace_IsFifthCupEntry() { return false; }
i32 ApRace_DriverCountForLevel(i32, bool, i32) { return 0; }
i32 ApRace_CurrentEntryEvent() { return -1; }
i32 ApRace_CurrentGuest() { return -1; }
i32 ApBoss_OpponentCharacter(i32, i32*) { return -1; }
bool ApHit_IsOn() { return false; }
i32 ApHit_DrawLevelRoster(i32, i32, i32, i32*, i32*) { return 0; }
i32 ApHit_DrawEventRoster(i32, i32, i32, i32, i32, i32*) { return 0; }
void ApHit_LevelCursor(i32, i32 (&)[3], i32*) {}
u32 ApHit_EligibleCharacters() { return 0; }
u32 ApHit_UnhitCharacters() { return 0; }
i32 ApHit_CheckedLocations() { return 0; }
Driver* ApRace_BossTargetPlayer(const Driver*) { return nullptr; }
