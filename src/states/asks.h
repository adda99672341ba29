// What save states ask of those above: which race is running beside what the game itself knows of it, and what the menus keep outside of its memory.
#pragma once
#include "core/types.h"

struct CustomTrackIdentity {  // region "CUST" of a save state
    char magic[4];            // "CSD2"
    u32 state;                // 0 no custom track, 1 this one, 2 one that can't be told from others
    u32 modeKind;
    char uuid[40], levelDigest[68], vramDigest[68];
};
static_assert(sizeof(CustomTrackIdentity) == 188);

// Answered in tracks/runtime/track_identity.cpp
void ActiveTrack_WriteStateIdentity(CustomTrackIdentity& out);
bool ActiveTrack_IsFillRace();  // on a custom track, with crates or rules that came from a room or for a relic race: they live as long as the program

// Answered in ap/lanes/recorded_lanes.cpp
bool RecordedLanes_AreDriven();  // computer karts follow ways that lie outside of a saved game

// Answered in tracks/runtime/track_identity.cpp
bool CustomLoad_IsMixed();  // a custom track was chosen, and the level that runs is still another

struct RaceEntryIdentity {  // of the race that a room or a custom track lets the player enter; all 0 in every other race
    u64 reference, location;
    u32 requestKind, isMultiworld, words[5];
    char key[65], track[4][65];
};

// Answered in ap/runtime/race_entry.cpp
void RaceEntry_WriteIdentity(RaceEntryIdentity& out);
u32 RaceEntry_ContentSlot();  // of a boss race, 0 none

// Answered in menu/pages/load_save.cpp
i32 Adventure_PlaceOfNew();  // of the four saved ones, for the adventure that begins in the garage

struct GameState;

// Answered in menu/page.cpp
void Menus_LeavePages();                  // before another game takes the place of the running one, or a recording begins: pages are in no saved game
void Menus_FollowState(GameState& game);  // one that was open in the saved game gives way to the menu behind it
