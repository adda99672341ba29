// Movies in menus: the panel with a small movie about the selected row, and the picture of whichever movie plays.
#pragma once
#include "game/engine/loading/load_queue.h"
#include "game/engine/picture/prims.h"

struct MovieRow {
    ArchiveEntry film;  // entry of the game archive; sector below 0: no movie
    i32 frameLimit;
    const IconEntry* still;  // picture that is shown while no movie plays; null: none
};

void Movie_AddPicture(const ScreenRect& rect, u32* entry);  // draws the present picture of the playing movie, stretched to `rect`
// call in each frame: shows the row's movie, or the still picture while no movie plays; false: nothing was drawn, for example since the movie has no picture
// yet
bool MoviePreview_Draw(const ScreenRect& panel, const MovieRow& row, u32* entry, u16 boxFlags);
void MoviePreview_Leave();
