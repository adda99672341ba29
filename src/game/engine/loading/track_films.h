// Short films of the tracks, which the menu's list of tracks shows. Some discs have other data at the films' place in the archive, so the program checks once,
// at its start.
#pragma once
#include "game/engine/loading/load_queue.h"

#include <optional>

inline constexpr i32 TrackFilm0 = 481, TrackFilmPictures = 90;  // archive entry of the first film, one for each track; pictures of a film

int TrackFilms_Find();  // returns the number of tracks with a film
std::optional<ArchiveEntry> TrackFilm_Of(i32 level);
