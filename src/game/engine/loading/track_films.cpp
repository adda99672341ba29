#include "game/engine/loading/track_films.h"

#include "game/engine/game_globals.h"
#include "game/engine/loading/movie.h"

#include <bitset>

static constexpr i32 Tracks = 18;
static std::bitset<std::size_t(Tracks)> s_found;

static std::optional<ArchiveEntry> entryOf(i32 level) {
    const ArchiveDirectory* const archive = Globals().bigfile;
    const u32 number = u32(TrackFilm0 + level);
    if (level < 0 || level >= Tracks || !archive || number >= archive->entryCount) return {};
    return archive->entries()[number];
}

int TrackFilms_Find() {
    s_found.reset();
    for (i32 level = 0; level < Tracks; ++level)
        if (const auto entry = entryOf(level)) s_found[std::size_t(level)] = Movie_BeginsIn(*entry);
    return int(s_found.count());
}

std::optional<ArchiveEntry> TrackFilm_Of(i32 level) { return level >= 0 && level < Tracks && s_found[std::size_t(level)] ? entryOf(level) : std::nullopt; }
