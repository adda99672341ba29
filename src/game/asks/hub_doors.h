// Doors and pads of the hubs as the multiworld knows them.
#pragma once
#include "core/types.h"

bool ApDoor_IsOpen(i32 level, i32 door);
void ApDoor_ReportOpened(i32 level, i32 door);
void ApDoor_MirrorProgressBits(i32 level, i32 door);  // its state becomes the game's own

struct ApHubAccess {
    bool seedLoaded = false, trackerEnabled = false, pickerOpen = false;  // picker: of the characters
    i32 keys = 0;                                                         // received
};
ApHubAccess ApHub_Access();

struct ApEntryPlace {  // a pad of a hub, and what the seed has put behind it
    i32 hub, pad, dest;
};
bool ApTracker_FillEntryLocations(const ApEntryPlace& place);  // true: the entry is there and open
