// The films of the tracks in the game archive. Whether a disc has them is found out once, when the game starts: something else may lie there.
#pragma once
#include "game/engine/loading/load_queue.h"

#include <optional>

inline constexpr i32 TrackFilm0 = 481, TrackFilmPictures = 90;  // an entry for each level that is a track

int TrackFilms_Find();  // how many tracks have one
std::optional<ArchiveEntry> TrackFilm_Of(i32 level);
