// Whether a custom track plays in place of a level of the game, and its load.
#pragma once
#include "core/types.h"

struct RecordKey;

bool ActiveTrack_IsActiveFor(i32 level, i32 modeKind);                    // ModeKind
bool CustomTrack_AppliesToLevel(i32 level, bool isCup, i32 cupId);        // the configured track
bool CustomTrack_IsVortexVenue(i32 level, i32 bossId, bool isBossRace);   // the extra venue is loaded for the level
i32 CustomTrack_CupSlotForLevel(i32 level, i32 bossId, bool isBossRace);  // cup slot whose track replaces the level, -1 none
bool CustomTrack_IsVortexServed();                                        // the extra venue stands ready on its host level
bool CustomTrack_IsHubLevel(i32 level);                                   // the active custom hub

i32 ActiveTrack_ModeKind();  // 0 without a custom track
void ActiveTrack_ResetClockForLoad(i32 level);
void ActiveTrack_UpdateRaceClock(i32 level, i32 modeKind);  // at every start of a race
bool CustomTrack_InitRecordIdentity(RecordKey& key);        // package and digests of the active track; false: it has none

bool CustomLoad_CheckStart(i32 level);  // true: refused
void CustomLoad_OnLevelLoaded(i32 level);
void CustomLoad_Finish();
