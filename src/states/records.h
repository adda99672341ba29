// Best times: which table a race belongs to, what a finished race is worth in it, and the ghost of a time trial.
#pragma once
#include "game/asks/records.h"
#include "game/engine/ghost_tape.h"
#include "states/record_files.h"

struct GameState;

// Time trials of the fast class and of custom tracks keep their records in files of their own: folder and key of the current race, or none.
std::optional<std::string> Records_SelectStore(RecordKey& key);

const RecordTable& Records_RetailTableForTrack(i32 track);  // of the fast class, three laps
void Records_InitDefaultTable(RecordTable& table);          // 9:59:00 everywhere
void Records_PlaceNewTime(bool bonus);                      // ranks the finished race; bonus: time crates count
void Records_InsertBestTime();                              // what was ranked, once a race
void Records_FollowState(GameState& game);                  // what is kept of files is read anew
void Records_Finish();                                      // waits until what is being written is on the disk
bool BestTimes_SaveCurrent();                               // the table of the current race, where it belongs

bool Records_WaitForName();                     // a new record of a race outside the adventure
void Records_NameNewEntries(const char* name);  // when the player has typed his name; null: he keeps that of his racer

void Ghost_PrepareBuffer();               // before a time trial is loaded: room for the ghost to race against, and the saved one in it
bool Ghost_StoreInPlaceOf(i32 row);       // of the listed ghosts; -1 as a new one
bool Ghost_LoadSaved(GhostTape& buffer);  // of the current race
bool Ghost_SaveCurrent(const GhostTape& tape);
