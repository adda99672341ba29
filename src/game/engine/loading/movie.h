// The movie on the screen: the scrapbook's film, or a small film from the game archive.
#pragma once
#include "game/engine/loading/load_queue.h"

#include <vector>

bool Movie_OpenTestStr();  // opens the film "TEST.STR" unless it is open already; false: the film can't be opened
// frameLimit: the film begins anew after at most this many pictures; 0: after its last picture
bool Movie_OpenBigfileEntry(const ArchiveEntry& entry, i32 frameLimit);
bool Movie_BeginsIn(const ArchiveEntry& entry);           // true: the first sectors of the entry hold a whole picture
std::vector<u16> Movie_TopOf(const ArchiveEntry& entry);  // the upper quarter of the first picture, with five bits a colour; empty: no film begins there
void Movie_Close();
bool Movie_DecodeToTexture();
bool Movie_DecodeToVram(int x, int y);  // unused at present
u32 Movie_FrameNumber();                // unused at present
// True: the picture is ahead of the sound, so show the last picture once more. Without sound, the film keeps the pace of the console's drive.
// passed: time since the film's begin, in ticks.
bool Movie_IsAhead(i32 passed);
void Movie_OnStateRestored();  // call after a save state was loaded
u32 Movie_TextureId();
int Movie_Width();
int Movie_Height();
