// Tables of best times, and ghosts.
#pragma once
#include "core/types.h"

struct GhostTape;
struct RecordTable;

namespace RecordResult {  // bits of `RunningRace::recordsResult`
inline constexpr u32 LadderDone = 4, Inserted = 0x10000, BestLap = 1u << 26, RaceTime = 1u << 27, Any = 1u << 31;
inline constexpr u32 Target = 1u << 15, FirstGhost = 1u << 28, SecondGhost = 1u << 23;  // the TrialStep that this race has reached
}  // namespace RecordResult
namespace TrialStep {  // bits of TrackRecords::flags: what the player has beaten on a track
inline constexpr u32 Target = 1, FirstGhost = 2, SecondGhost = 4;
}

// Answered in states/records.cpp
RecordTable* Records_SelectCurrentTable();  // null: this race has no best times
// For time trials and relic races: enters and saves new best times. May also store the ghost of a time trial.
void Records_OnRaceFinish();
bool Records_AllTracksHaveFlag(u32 flag);  // flag: TrialStep
bool Ghost_WaitsForPlace();                // true: the last race's ghost is not on the memory card, but the player can still store it there
bool Ghost_IsWhole(const GhostTape& tape);
void Ghost_OnStored();  // call when the memory card has the ghost

// Answered in states/ghost_recorder.cpp
// Records the first driver's run for a ghost.
void Ghost_AllocAndBegin();                                 // takes memory of the level
void Ghost_Tick(bool force);                                // call once a frame; force: records even in a pause or before the start
void Ghost_RecordEvent(i32 reserves, u32 kind, i32 power);  // reserves: ticks of the boost, kind: TurboFlag bits, power: fire level

// Answered in states/ghost_catalogue.cpp
void GhostCatalogue_Invalidate();  // call when the memory card has changed
