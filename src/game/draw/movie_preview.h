// Movies in menus, for example a small one that belongs to the selected row.
#pragma once
#include "game/engine/loading/load_queue.h"
#include "game/engine/picture/prims.h"

struct MovieRow {
    ArchiveEntry film;  // sector below 0: no movie
    i32 frameLimit;
    const IconEntry* still;  // shown while no movie plays; null: none
};

void Movie_AddPicture(const ScreenRect& rect, u32* entry);  // draws the present picture of the playing movie, stretched to `rect`
// Call in each frame. False: nothing was drawn.
bool MoviePreview_Draw(const ScreenRect& panel, const MovieRow& row, u32* entry, u16 boxFlags);
void MoviePreview_Leave();
