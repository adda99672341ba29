// No custom track and no entry of a room is ever raced, so there is nothing to tell about one.
#include "states/asks.h"

void ActiveTrack_WriteStateIdentity(CustomTrackIdentity& out) { out = {{'C', 'S', 'D', '2'}, 0, 0, {}, {}, {}}; }
bool ActiveTrack_IsFillRace() { return false; }
bool CustomLoad_IsMixed() { return false; }
void RaceEntry_WriteIdentity(RaceEntryIdentity& out) { out = {}; }
u32 RaceEntry_ContentSlot() { return 0; }
