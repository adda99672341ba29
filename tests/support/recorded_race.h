// A ghost on the memory card of a play folder, and the recorded race that is watched from the menu with it.
#pragma once
#include "core/types.h"
#include "tests/support/play_folder.h"

std::string RecordedRace_AddGhost(const PlayFolder& play, i32 track, i32 time);      // its name
void RecordedRace_Add(const PlayFolder& play, i32 track, const std::string& ghost);  // twenty seconds, full speed ahead
