// Music of custom tracks: the track's own song, or the song of another level.
#pragma once
#include "core/types.h"

i32 CustomMusic_Begin(i32 level);  // call before a level's banks are loaded; returns the level whose sounds and song to load
bool CustomMusic_LoadSong();       // call after the banks are loaded; false: the disc's song has to be loaded
// call after the attempt to start a level's song; logs the start on a custom track. False: the track's own song can't play
bool CustomMusic_NoteSongStart(bool started);
void CustomMusic_ForgetLog();
