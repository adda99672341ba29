// Short films of the tracks, which the menu's list of tracks shows. Some discs have other data at the films' place in the archive, so the program checks once,
// at its start.
#pragma once
#include "game/engine/loading/load_queue.h"

#include <optional>

// archive entry of the first track's film, behind which those of the other tracks follow; pictures in each film
inline constexpr i32 TrackFilm0 = 481, TrackFilmPictures = 90;

int TrackFilms_Find();  // looks for each track's film, and returns how many tracks have one
std::optional<ArchiveEntry> TrackFilm_Of(i32 level);
