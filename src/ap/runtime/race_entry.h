// The race of a seed that the player has entered, from a pad or a garage. It waits until its level is asked for, stays in force while the race is
// driven and repeated, and is over with any other level.
#pragma once
#include "core/types.h"

struct PlanCupLeg;
struct PlanEncounter;
struct PlanPad;

struct RaceEntryContext {
    i32 pad = -1;    // as ContentPlan_GetTrackRecord takes it
    i32 mode = 0;    // TrackMode; cups and arenas have none
    i32 level = -1;  // that is loaded for it
    i32 laps = 0;
    i32 leg = -1;     // of a cup, from 0
    u32 wonLegs = 0;  // bit set: those before this one that the player has won
    u64 room = 0;     // ContentPlan_GetRoomIdentityHash
};

// The level to load, -1 when it can't be raced: another race is under way, or the track is not there.
i32 RaceEntry_Start(const PlanPad& pad, i32 mode);
bool RaceEntry_HasTracks(const PlanPad& pad);  // all that it leads to
bool RaceEntry_HasTrack(const PlanEncounter& boss);
i32 RaceEntry_LevelOfBoss(const PlanEncounter& boss);  // to be loaded next for a race against him alone, -1 when its track is not there
i32 RaceEntry_StartNextLeg();                          // of the cup that is driven

bool RaceEntry_IsBusy();                      // a race is entered or driven
const RaceEntryContext* RaceEntry_Current();  // null outside of such a race
const PlanPad* RaceEntry_Pad();               // of the current race; null when the room has changed since
bool RaceEntry_IsOfOtherSeed();               // any race: the line was lost and came back with another seed
const PlanCupLeg* RaceEntry_Leg();            // null outside of cups
bool RaceEntry_CountWonLeg();                 // true when it was the last of four won ones
