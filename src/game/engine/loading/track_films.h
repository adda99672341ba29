// Short films of the tracks, for the menu's list of tracks. Some discs don't have these films.
#pragma once
#include "game/engine/loading/load_queue.h"

#include <optional>

// TrackFilm0: archive entry of the first track's film; the films of the other tracks follow
inline constexpr i32 TrackFilm0 = 481, TrackFilmPictures = 90;

int TrackFilms_Find();  // returns how many tracks have a film on this disc
std::optional<ArchiveEntry> TrackFilm_Of(i32 level);
