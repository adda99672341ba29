// Music of custom tracks in place of the disc's: their own, or that of another level.
#pragma once
#include "core/types.h"

i32 CustomMusic_Begin(i32 level);              // before the banks of a level are loaded: the level whose sounds and song it has
bool CustomMusic_LoadSong();                   // after them: false when the disc's song is to be loaded
bool CustomMusic_NoteSongStart(bool started);  // tells of the first start; false when the track's own song cannot play
void CustomMusic_ForgetLog();
