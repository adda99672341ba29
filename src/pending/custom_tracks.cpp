// No seed puts tracks of its own into hubs and behind garages.
#include "game/asks/custom_tracks.h"

bool CustomTrack_IsVortexVenue(i32, i32, bool) { return false; }
i32 CustomTrack_CupSlotForLevel(i32, i32, bool) { return -1; }
bool CustomTrack_IsVortexServed() { return false; }
bool CustomTrack_IsHubLevel(i32) { return false; }
