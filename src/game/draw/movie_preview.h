// The panel of a menu that shows a small movie of the chosen row.
#pragma once
#include "game/engine/picture/prims.h"

struct MovieRow {
    i32 startSector;  // in the game archive; below 0 no movie
    i32 frameLimit;
    const IconEntry* still;  // until the movie has begun
};

void Movie_AddPicture(const ScreenRect& rect, u32* entry);                                       // of whatever movie plays, all of it
void MoviePreview_Draw(const ScreenRect& panel, const MovieRow& row, u32* entry, u16 boxFlags);  // each frame
void MoviePreview_Leave();
