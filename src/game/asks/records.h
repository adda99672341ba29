// What the game asks of the tables of best times and of the ghosts.
#pragma once
#include "core/types.h"

struct GhostTape;
struct RecordTable;

namespace RecordResult {  // GameState::recordsResult, beside newTimeRank, newBestLap and newBestLapIndex
inline constexpr u32 TargetLadder = 0x08008000, FirstGhostLadder = 0x18000000, SecondGhostLadder = 0x08800000;  // what a time trial was better than
inline constexpr u32 LadderDone = 4, Inserted = 0x10000, BestLap = 1u << 26, RaceTime = 1u << 27, Any = 1u << 31;
}  // namespace RecordResult

RecordTable* Records_SelectCurrentTable();  // at every start of a race; also GameGlobals::currentRecords
void Records_OnRaceFinish();
bool Records_AllTracksHaveFlag(u32 flag);  // of TrackRecords::flags
bool Ghost_WaitsForPlace();                // of the last race: it did not beat its rival or could not be stored, so the player decides about it
bool Ghost_IsWhole(const GhostTape& tape);
void Ghost_OnStored();  // the card has it

// The recorder of the first driver's run.
void Ghost_AllocAndBegin();                                 // takes the tape from the level memory first
void Ghost_Tick(bool force);                                // once a frame; force: also outside a race
void Ghost_RecordEvent(i32 reserves, u32 kind, i32 power);  // a turbo of the first driver

void GhostCatalogue_Invalidate();  // the card has changed
