// No custom track is ever active.
#include "tracks/runtime/active_track.h"

bool ActiveTrack_IsActiveFor(i32, i32) { return false; }
i32 GameMode_ClassifyCurrent() { return 0; }
bool CustomTrack_AppliesToLevel(i32, bool, i32) { return false; }
bool CustomTrack_IsVortexVenue(i32, i32, bool) { return false; }
i32 CustomTrack_CupSlotForLevel(i32, i32, bool) { return -1; }
bool CustomTrack_IsVortexServed() { return false; }
bool CustomTrack_IsHubLevel(i32) { return false; }
