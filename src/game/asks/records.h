// Functions for the tables of best times and for ghosts, which the game calls.
#pragma once
#include "core/types.h"

struct GhostTape;
struct RecordTable;

namespace RecordResult {  // bits of RunningRace::recordsResult
inline constexpr u32 LadderDone = 4, Inserted = 0x10000, BestLap = 1u << 26, RaceTime = 1u << 27, Any = 1u << 31;
inline constexpr u32 Target = 1u << 15, FirstGhost = 1u << 28, SecondGhost = 1u << 23;  // the TrialStep that this race has reached
}  // namespace RecordResult
namespace TrialStep {  // TrackRecords::flags: what the player has beaten on a track, in this order
inline constexpr u32 Target = 1, FirstGhost = 2, SecondGhost = 4;
}

// Answered in states/records.cpp
RecordTable* Records_SelectCurrentTable();  // also sets GameGlobals::currentRecords; null: this race has no best times
// For time trials and relic races: ranks and saves the times. Also stores the ghost of a time trial, unless the loaded ghost was at least as fast or there is
// no space.
void Records_OnRaceFinish();
bool Records_AllTracksHaveFlag(u32 flag);  // true: the player has reached this TrialStep on all tracks
bool Ghost_WaitsForPlace();                // true: the last race's ghost is not on the memory card, but the player can still store it there
bool Ghost_IsWhole(const GhostTape& tape);
void Ghost_OnStored();  // afterwards `Ghost_WaitsForPlace` returns false; call when the memory card has the ghost

// Answered in states/ghost_recorder.cpp
// Records the first driver's run for a ghost.
void Ghost_AllocAndBegin();                                 // takes the level's memory for the recording, so call before the race uses that memory up
void Ghost_Tick(bool force);                                // call once a frame; force: records the kart's place now, even in a pause or before the start
void Ghost_RecordEvent(i32 reserves, u32 kind, i32 power);  // notes a boost of the first driver; reserves: its ticks, kind: TurboFlag bits, power: fire level

// Answered in states/ghost_catalogue.cpp
void GhostCatalogue_Invalidate();  // the memory card has changed, so its ghosts are listed anew when they are next needed
