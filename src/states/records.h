// Best times: finds the table for a race, ranks a finished race in it, and handles the ghost of a time trial.
#pragma once
#include "game/asks/records.h"
#include "game/engine/ghost_tape.h"
#include "states/record_files.h"

struct GameState;

// Time trials of the fast class and of custom tracks have record files. Returns the folder for the current race and fills `key`; empty: the race has no files.
std::optional<std::string> Records_SelectStore(RecordKey& key);

const RecordTable& Records_RetailTableForTrack(i32 track);  // best times of one of the game's own tracks, in the fast class and with three laps
void Records_InitDefaultTable(RecordTable& table);          // fills the table with the game's first six racers, each with 9:59:00
// Notes the finished race's place among the best times, without changing them. bonus: time crates shorten the race's time.
void Records_PlaceNewTime(bool bonus);
void Records_InsertBestTime();  // puts the times that Records_PlaceNewTime has ranked into the table; does nothing if called again for the same race
void Records_FollowState(GameState& game);  // call after a state was loaded: reads the best times from their files again
void Records_Finish();                      // waits until best times, ghosts and recordings of races are on the disk
bool BestTimes_SaveCurrent();               // saves the best times of the current race: to the record file or, if the race has none, to the memory card

bool Records_WaitForName();                     // true if a race outside the adventure has a new record that still needs a name
void Records_NameNewEntries(const char* name);  // call when the name entry has ended; null: cancelled, so the entries keep their names

// call before a time trial is loaded: allocates memory for the player's saved ghost and loads it, if there is one; the track's own ghost comes with the level
void Ghost_PrepareBuffer();
bool Ghost_StoreInPlaceOf(i32 row);  // stores the last race's ghost on the memory card, in place of this row of the track's ghosts; -1: as an additional one
bool Ghost_LoadSaved(GhostTape& buffer);  // reads the ghost file of the current race; false: no valid file
bool Ghost_SaveCurrent(const GhostTape& tape);
