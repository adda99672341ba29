/*
 * Decides whether the archive has a film for each of the 18 tracks, and hands out their entries.
 * TrackFilms_Find first checks that each entry begins with a picture, then compares the colours at
 * the top of the films with the sky colours of the levels. The result is kept in s_found as all or
 * nothing, and TrackFilm_Of gives no film until that check has succeeded.
 */
#include "game/engine/loading/track_films.h"

#include "core/ids/archive.h"
#include "game/engine/formats/level_gate.h"
#include "game/engine/formats/level_places.h"
#include "game/engine/formats/sky_form.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/bigfile.h"
#include "game/engine/loading/movie.h"

#include <array>
#include <bitset>
#include <cmath>

namespace {
constexpr std::size_t Tracks = 18;
std::bitset<Tracks> s_found;

std::optional<ArchiveEntry> entryOf(i32 level) {
    const ArchiveDirectory* const archive = Globals().bigfile;
    const u32 number = u32(TrackFilm0 + level);
    if (level < 0 || level >= i32(Tracks) || !archive || number >= archive->entryCount) return {};
    return archive->entries()[number];
}

using Colour = std::array<double, 3>;  // red, green, blue
using Colours = std::array<Colour, Tracks>;

template <class Words, class Part> Colour meanOf(const Words& words, Part&& part) {
    Colour mean{};
    // With no words the loop doesn't run, so nothing is divided by zero and the mean stays black.
    // Films and skies that can't be read end up like this.
    for (const auto word : words)
        for (int i = 0; i < 3; ++i) mean[std::size_t(i)] += part(word, i) / double(words.size());
    return mean;
}

Colour topOfFilm(const ArchiveEntry& film) {
    // Each colour has five bits, red lowest: 0x7C00 gives 0, 0 and 1.
    return meanOf(Movie_TopOf(film), [](u16 pixel, int i) { return (pixel >> 5 * i & 31) / 31.; });
}

Colour skyOf(i32 level) {
    const auto file = Bigfile_ReadEntryAlloc(ids::Archive::level(level) + 1);
    auto copy = file ? LevelCopy_Make(*file) : std::nullopt;
    if (!copy) return {};
    const LevelData data = copy->data();
    Level_ArrangeHeader(data, g_levelPlaces);
    // The sky's offset is taken from the header only after Level_ArrangeHeader has worked on it,
    // so this order matters.
    const u32 at = u32(data.offsetOf(data.header()->sky.raw));
    const auto form = SkyForm_Find(data, at);
    if (!form) return {};
    const Skybox sky = SkyForm_Read(data.at<u32>(at), *form);
    const SkyVertex* const vertices = data.find(sky.vertices, sky.vertexCount);
    return meanOf(std::span(vertices, vertices ? sky.vertexCount : 0), [](const SkyVertex& vertex, int i) { return (vertex.colour >> 8 * i & 255) / 255.; });
}

// How well the films' colours follow those of the tracks, if the film of track n is that of track n + shift: 1 at best
double likeness(const Colours& films, const Colours& skies, std::size_t shift) {
    const auto all = [](const Colours& colours) { return meanOf(colours, [](const Colour& colour, int i) { return colour[std::size_t(i)]; }); };
    const Colour film = all(films), sky = all(skies);
    double both = 0, ofFilms = 0, ofSkies = 0;
    for (std::size_t track = 0; track < Tracks; ++track)
        for (std::size_t i = 0; i < 3; ++i) {
            // The shift wraps around: with shift 1, the last track is compared with film 0.
            const double a = films[(track + shift) % Tracks][i] - film[i], b = skies[track][i] - sky[i];
            both += a * b, ofFilms += a * a, ofSkies += b * b;
        }
    // The lower bound avoids a division by zero if all films or all skies have the same colour;
    // the result is then 0.
    return both / std::sqrt(std::max(ofFilms * ofSkies, 1e-9));
}

// True: each film begins with its own track's sky. Nobody knows whether all discs have their films in the order of the tracks.
bool areInOrder() {
    constexpr double Alike = 0.5;
    Colours films{}, skies{};
    // Reading entryOf without a check requires that all entries exist, which TrackFilms_Find makes
    // sure of before it calls this.
    for (std::size_t track = 0; track < Tracks; ++track) films[track] = topOfFilm(*entryOf(i32(track))), skies[track] = skyOf(i32(track));
    const double own = likeness(films, skies, 0);
    // The films' own order must do at least as well as each of the 17 shifted ones, and also reach
    // Alike by itself.
    for (std::size_t shift = 1; shift < Tracks; ++shift)
        if (likeness(films, skies, shift) > own) return false;
    return own >= Alike;
}
}  // namespace

int TrackFilms_Find() {
    s_found.reset();
    for (std::size_t level = 0; level < Tracks; ++level)
        if (const auto entry = entryOf(i32(level))) s_found[level] = Movie_BeginsIn(*entry);
    // The colours are compared only if all films were found. The function therefore returns either
    // 18 or 0.
    if (!s_found.all() || !areInOrder()) s_found.reset();
    return int(s_found.count());
}

std::optional<ArchiveEntry> TrackFilm_Of(i32 level) { return level >= 0 && level < i32(Tracks) && s_found[std::size_t(level)] ? entryOf(level) : std::nullopt; }
