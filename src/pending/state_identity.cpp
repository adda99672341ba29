// No entry of a room is ever raced on a track of its own, so there is nothing to tell about one.
#include "states/asks.h"

bool ActiveTrack_IsFillRace() { return false; }
bool CustomLoad_IsMixed() { return false; }
void RaceEntry_WriteIdentity(RaceEntryIdentity& out) { out = {}; }
u32 RaceEntry_ContentSlot() { return 0; }
