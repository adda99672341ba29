// The race of a seed that the player has entered from a pad, or from the garage of a boss with a cup. The entry waits until its level is requested, stays
// current while the race is driven and repeated, and ends when another level is requested.
#pragma once
#include "core/types.h"

struct PlanCupLeg;
struct PlanEncounter;
struct PlanPad;

struct RaceEntryContext {
    i32 pad = -1;    // number of the pad; for the cup in a boss's garage: PadNumber::Garage0 + BossId
    i32 mode = 0;    // TrackMode; 0 for cups and arenas
    i32 level = -1;  // level that is loaded for the race; a custom track takes this level's place
    i32 laps = 0;
    i32 leg = -1;     // leg of a cup, from 0; -1: no cup
    u32 wonLegs = 0;  // a bit for each leg that the player has won; bit 0 is the first leg
    u64 room = 0;     // room in which the race was entered (ContentPlan_GetRoomIdentityHash); in any other room `RaceEntry_Pad` returns null
};

// Enters the pad's race in this TrackMode, and returns the level that the caller must load. -1: another race was entered and not left yet, or the track is not
// available.
i32 RaceEntry_Start(const PlanPad& pad, i32 mode);
bool RaceEntry_HasTracks(const PlanPad& pad);  // true: the pad's track can be loaded; for a cup, all four tracks
bool RaceEntry_HasTrack(const PlanEncounter& boss);
// Prepares the track of a single race against the boss and returns the level to load; -1: the track is not available.
i32 RaceEntry_LevelOfBoss(const PlanEncounter& boss);
i32 RaceEntry_StartNextLeg();  // enters the next leg of the current cup and returns the level to load; -1: there is no next leg, or its track is not available

bool RaceEntry_IsBusy();                      // true: a race or cup was entered and not left yet; a single race against a boss doesn't count
const RaceEntryContext* RaceEntry_Current();  // race that is being loaded or driven; null: none, or a single race against a boss
const PlanPad* RaceEntry_Pad();               // pad of the current race; null: none, or the room has changed since
bool RaceEntry_IsOfOtherSeed();               // true: another seed or another slot was joined during the present race, so the race earns no checks
const PlanCupLeg* RaceEntry_Leg();            // current leg; null: no cup, or the room has changed since
bool RaceEntry_CountWonLeg();                 // marks the current leg as won; true if all four are won now
