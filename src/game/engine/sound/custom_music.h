// Music of custom tracks: the track's own song, or the song of another level.
#pragma once
#include "core/types.h"

i32 CustomMusic_Begin(i32 level);  // call before a level's banks are loaded; returns the level whose sounds to load
bool CustomMusic_LoadSong();       // call after the banks are loaded; false: load the disc's song
// call after the attempt to start a level's song; false: the track's own song can't play
bool CustomMusic_NoteSongStart(bool started);
void CustomMusic_ForgetLog();
