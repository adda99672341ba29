// What save states and recordings need from higher folders.
#pragma once
#include "core/types.h"

struct CustomTrackIdentity {  // the custom track of a saved state, stored in its region "CUST"
    char magic[4];            // "CSD2"
    u32 state;                // 0: no custom track; 1: the track below; 2: a track that can't be identified
    u32 modeKind;
    char uuid[40], levelDigest[68], vramDigest[68];
};
static_assert(sizeof(CustomTrackIdentity) == 188);

// Answered in tracks/runtime/track_identity.cpp
void ActiveTrack_WriteStateIdentity(CustomTrackIdentity& out);
// True for a race on a custom track, except in arcade mode and time trials. Its saved states can only be loaded until the program ends.
bool ActiveTrack_IsFillRace();

// Answered in ap/lanes/recorded_lanes.cpp
bool RecordedLanes_AreDriven();  // true: the race's computer karts drive on recorded lanes, which saved states don't contain

// Answered in tracks/runtime/track_identity.cpp
bool CustomLoad_IsMixed();  // a custom track is chosen, but another level is running

// tells races of a room or on a custom track apart, so that a quick state isn't loaded into another race
struct RaceEntryIdentity {
    u64 reference, location;
    u32 requestKind, isMultiworld, words[5];
    char key[65], track[4][65];
};

// Answered in ap/runtime/race_entry.cpp
void RaceEntry_WriteIdentity(RaceEntryIdentity& out);
u32 RaceEntry_ContentSlot();  // number of the boss in a boss race, from 1

// Answered in menu/pages/load_save.cpp
i32 Adventure_PlaceOfNew();  // slot of the new adventure that begins in the garage, from 0

struct GameState;

// Answered in menu/page.cpp
void Menus_LeavePages();  // closes the program's own menu pages, which saved states don't contain; call before a state is loaded or a recording of a run begins
void Menus_FollowState(GameState& game);  // shows the menu behind a page that was open in the saved state
