// Short films of the tracks, for the menu's list of tracks. Some discs do not have these films, or have them in an unknown order.
#pragma once
#include "game/engine/loading/load_queue.h"

#include <optional>

// TrackFilm0: archive entry of the first track's film; the films of the other tracks follow
inline constexpr i32 TrackFilm0 = 481, TrackFilmPictures = 90;

int TrackFilms_Find();  // returns how many tracks have a film on this disc; call after `g_levelPlaces` was set
std::optional<ArchiveEntry> TrackFilm_Of(i32 level);
