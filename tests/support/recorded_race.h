// Adds ghosts and their recorded races to a play folder.
#pragma once
#include "core/types.h"
#include "tests/support/play_folder.h"

std::string RecordedRace_AddGhost(const PlayFolder& play, i32 track, i32 time);      // the ghost can be listed, but not raced; returns its name
void RecordedRace_Add(const PlayFolder& play, i32 track, const std::string& ghost);  // adds the ghost's recording: 20 seconds straight ahead
