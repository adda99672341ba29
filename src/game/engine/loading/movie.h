// The movie on the screen: the scrapbook's film "TEST.STR", or a small film from the game archive, which starts again at its end.
#pragma once
#include "game/engine/loading/load_queue.h"

bool Movie_OpenTestStr();                                                // opens the film "TEST.STR" unless it is open already; false: the film can't be opened
bool Movie_OpenBigfileEntry(const ArchiveEntry& entry, i32 frameLimit);  // frameLimit: number of pictures until the movie begins anew; 0: all
bool Movie_BeginsIn(const ArchiveEntry& entry);                          // true: the entry is a movie, since its first sectors hold a whole picture
void Movie_Close();
bool Movie_DecodeToTexture();
bool Movie_DecodeToVram(int x, int y);  // decodes the next picture into video memory, for films that are part of the game's own picture; unused at present
u32 Movie_FrameNumber();                // number of the frame in the film's own count; unused at present
bool Movie_IsAhead();                   // true: the picture is ahead of the sound, so the caller should show the last picture once more
void Movie_OnStateRestored();           // call after a save state was loaded: the movie's next piece of sound begins a new stream
u32 Movie_TextureId();
int Movie_Width();
int Movie_Height();
