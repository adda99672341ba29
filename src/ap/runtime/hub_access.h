// What a seed lets the player do from a hub.
#pragma once
#include "core/types.h"

struct ApHubAccess {
    bool seedLoaded = false, trackerEnabled = false, pickerOpen = false;  // picker: of the characters
    i32 keys = 0;                                                         // received
};
ApHubAccess ApHub_Access();

struct ApEntryPlace {  // a pad of a hub, and what the seed has put behind it
    i32 hub, pad, dest;
};
bool ApTracker_FillEntryLocations(const ApEntryPlace& place);  // true: the entry is there and open
