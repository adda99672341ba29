// The movie that is shown: "TEST.STR", or one of the small ones in the game archive, which play again and again.
#pragma once
#include "game/engine/loading/load_queue.h"

bool Movie_OpenTestStr();                                                // true also when it is open
bool Movie_OpenBigfileEntry(const ArchiveEntry& entry, i32 frameLimit);  // limit 0: all pictures
bool Movie_BeginsIn(const ArchiveEntry& entry);                          // a whole picture is among its first sectors
void Movie_Close();
bool Movie_DecodeToTexture();
bool Movie_DecodeToVram(int x, int y);  // the next picture; false at the end
u32 Movie_FrameNumber();                // as the film counts
bool Movie_IsAhead();                   // of its sound: the same picture stays
void Movie_OnStateRestored();           // its stream of sound is gone: the next piece begins another
u32 Movie_TextureId();
int Movie_Width();
int Movie_Height();
