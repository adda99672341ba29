// Best times of races, and the ghosts of time trials.
#pragma once
#include "game/asks/records.h"
#include "game/engine/ghost_tape.h"
#include "states/record_files.h"

struct GameState;

// Returns the folder of the current race's record files and fills `key`; empty: the times are not kept in files.
std::optional<std::string> Records_SelectStore(RecordKey& key);

const RecordTable& Records_RetailTableForTrack(i32 track);  // best times of one of the game's own tracks, in the fast class and with three laps
void Records_InitDefaultTable(RecordTable& table);
// Notes the race's place among the best times, without changing them. bonus: time crates shorten the race's time.
void Records_PlaceNewTime(bool bonus);
void Records_InsertBestTime();              // call after `Records_PlaceNewTime`
void Records_FollowState(GameState& game);  // call after a state was loaded: reads the best times from their files again
void Records_Finish();                      // waits until record files and recordings of races are written; doesn't wait for the memory card
bool BestTimes_SaveCurrent();               // saves to the record file or, if the race has none, to the memory card

bool Records_WaitForName();                     // true if a race outside the adventure has a new record that still needs a name
void Records_NameNewEntries(const char* name);  // null: cancelled, so the entries keep their names

// call before a time trial is loaded; may load a ghost that the player has saved
void Ghost_PrepareBuffer();
bool Ghost_StoreInPlaceOf(i32 row);             // row: the stored ghost to replace; -1: none, the new ghost is an additional one
bool Ghost_LoadSaved(GhostTape& buffer);        // reads the ghost file of the current race; false: no valid file
bool Ghost_SaveCurrent(const GhostTape& tape);  // replaces only a slower ghost
