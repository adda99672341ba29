// The panel of a menu that shows a small movie of the chosen row.
#pragma once
#include "game/engine/loading/load_queue.h"
#include "game/engine/picture/prims.h"

struct MovieRow {
    ArchiveEntry film;  // of the game archive; sector below 0: none
    i32 frameLimit;
    const IconEntry* still;  // until the movie has begun
};

void Movie_AddPicture(const ScreenRect& rect, u32* entry);                                       // of whatever movie plays, all of it
bool MoviePreview_Draw(const ScreenRect& panel, const MovieRow& row, u32* entry, u16 boxFlags);  // each frame; false: there is nothing to show
void MoviePreview_Leave();
