// The race of a seed that the player has entered from a pad, or from the garage of a boss with a cup. The entry waits until its level is requested, stays
// current while the race is driven and repeated, and ends when another level is requested.
#pragma once
#include "core/types.h"

struct PlanCupLeg;
struct PlanEncounter;
struct PlanPad;

struct RaceEntryContext {
    i32 pad = -1;    // pad number; for a boss's cup PadNumber::Garage0 + BossId
    i32 mode = 0;    // TrackMode; 0 for cups and arenas
    i32 level = -1;  // level that is loaded for the race; a custom track takes this level's place
    i32 laps = 0;
    i32 leg = -1;     // leg of a cup, from 0; -1: no cup
    u32 wonLegs = 0;  // a bit for each leg that the player has won; bit 0 is the first leg
    u64 room = 0;     // `ContentPlan_GetRoomIdentityHash` when the race was entered
};

// `mode`: TrackMode. Returns the level that the caller must load; -1: the track is not available, or another race was not left yet.
i32 RaceEntry_Start(const PlanPad& pad, i32 mode);
bool RaceEntry_HasTracks(const PlanPad& pad);  // true: the pad's track can be loaded; for a cup, all four tracks
bool RaceEntry_HasTrack(const PlanEncounter& boss);
// Prepares the track of a single race against the boss and returns the level to load; -1: the track is not available.
i32 RaceEntry_LevelOfBoss(const PlanEncounter& boss);
i32 RaceEntry_StartNextLeg();  // returns the level to load; -1: no further leg can be loaded

bool RaceEntry_IsBusy();                      // true: a race or cup was entered with `RaceEntry_Start` and not left yet
const RaceEntryContext* RaceEntry_Current();  // race that is being loaded or driven; null: the level was not entered with `RaceEntry_Start`
const PlanPad* RaceEntry_Pad();               // null: `RaceEntry_Current` is null, or the room has changed since the race was entered
bool RaceEntry_IsOfOtherSeed();               // true: the race began in another seed or slot, so its checks don't count
const PlanCupLeg* RaceEntry_Leg();            // null: `RaceEntry_Pad` is null or leads to no cup
bool RaceEntry_CountWonLeg();                 // true: all legs are won now
