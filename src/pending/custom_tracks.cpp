// No custom track is ever active.
#include "game/asks/custom_tracks.h"
#include "game/asks/level_entry.h"

bool ActiveTrack_IsActiveFor(i32, i32) { return false; }
bool CustomTrack_AppliesToLevel(i32, bool, i32) { return false; }
bool CustomTrack_IsVortexVenue(i32, i32, bool) { return false; }
i32 CustomTrack_CupSlotForLevel(i32, i32, bool) { return -1; }
bool CustomTrack_IsVortexServed() { return false; }
bool CustomTrack_IsHubLevel(i32) { return false; }
i32 ActiveTrack_ModeKind() { return 0; }
void ActiveTrack_ResetClockForLoad(i32) {}
void ActiveTrack_UpdateRaceClock(i32, i32) {}
bool CustomLoad_CheckStart(i32) { return false; }
void CustomLoad_OnLevelLoaded(i32) {}
void CustomLoad_Finish() {}
bool CustomTrack_InitRecordIdentity(RecordKey&) { return false; }
