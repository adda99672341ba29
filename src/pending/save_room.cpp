// No saved adventure plays a room.
#include "game/asks/save_rooms.h"

#include <cstdio>

// Keeps no records: reading one fails and leaves the output untouched, while binding or updating
// returns true and stores nothing.
bool SaveRoom_GetSlotRecord(u32, SaveRoomRecord*) { return false; }
bool SaveRoom_CanBindSlot(u32, const SaveRoomRecord&) { return true; }
bool SaveRoom_UpdateSlotRecord(u32, const SaveRoomRecord&) { return true; }
bool SaveRoom_BindSlotChecked(u32, const SaveRoomRecord&) { return true; }
int SaveRoom_CountSoloSlots(const char*) { return -1; }
// Sixteen digits with leading zeros and the terminator fill the 17 bytes exactly: a hash of 255
// ends in 00ff.
void SaveRoom_HashFingerprint(Bytes bytes, char (&out)[17]) { std::snprintf(out, sizeof out, "%016llx", static_cast<unsigned long long>(Fnv1a64(bytes))); }
