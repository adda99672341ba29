// The panel of a menu that shows a small movie of the chosen row.
#pragma once
#include "game/engine/picture/prims.h"

struct MovieRow {
    i32 startSector;  // in the game archive; below 0 no movie
    i32 frameLimit;
    const IconEntry* still;  // until the movie has begun
};

// Where a disc has the films of the tracks: an entry of the archive for each, by the number of the level. Without them the track list does without.
inline constexpr i32 TrackFilm0 = 481, TrackFilmPictures = 90;

void Movie_AddPicture(const ScreenRect& rect, u32* entry);                                       // of whatever movie plays, all of it
bool MoviePreview_Draw(const ScreenRect& panel, const MovieRow& row, u32* entry, u16 boxFlags);  // each frame; false: there is nothing to show
void MoviePreview_Leave();
