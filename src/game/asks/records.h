// What the game asks of the tables of best times and of the ghosts.
#pragma once
#include "core/types.h"

struct GhostTape;
struct RecordTable;

namespace RecordResult {  // RunningRace::recordsResult, beside newTimePlace and newBestLap
inline constexpr u32 LadderDone = 4, Inserted = 0x10000, BestLap = 1u << 26, RaceTime = 1u << 27, Any = 1u << 31;
inline constexpr u32 Target = 1u << 15, FirstGhost = 1u << 28, SecondGhost = 1u << 23;  // the TrialStep that this race has reached
}  // namespace RecordResult
namespace TrialStep {  // TrackRecords::flags: what the player has beaten on a track, one after the other
inline constexpr u32 Target = 1, FirstGhost = 2, SecondGhost = 4;
}

// Answered in states/records.cpp
RecordTable* Records_SelectCurrentTable();  // at every start of a race; also GameGlobals::currentRecords
// The end of a time trial or relic race: its times are ranked and saved, and the ghost is kept when it beat the one that raced.
void Records_OnRaceFinish();
bool Records_AllTracksHaveFlag(u32 flag);  // TrialStep
bool Ghost_WaitsForPlace();                // of the last race: it did not beat its rival or could not be stored, so the player decides about it
bool Ghost_IsWhole(const GhostTape& tape);
void Ghost_OnStored();  // the card has it

// Answered in states/ghost_recorder.cpp
// The recorder of the first driver's run.
void Ghost_AllocAndBegin();                                 // takes the tape from the level memory first
void Ghost_Tick(bool force);                                // once a frame; force: also outside a race
void Ghost_RecordEvent(i32 reserves, u32 kind, i32 power);  // a turbo of the first driver

// Answered in states/ghost_catalogue.cpp
void GhostCatalogue_Invalidate();  // the card has changed
