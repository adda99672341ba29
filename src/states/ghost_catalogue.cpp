/*
 * Keeps a table with up to seven of the fastest ghosts for each track, and notes which of them
 * have a readable recording of their race. The first query after `GhostCatalogue_Invalidate`
 * builds the table again, which opens a file for each ghost that gets a row.
 * `GhostCatalogue_SelectTrack` copies a track's rows into `CardState`, and `GhostSelection_Test`
 * looks only at that copy.
 */
#include "states/ghost_catalogue.h"

#include "game/asks/records.h"
#include "game/engine/cards/card_driver.h"
#include "game/engine/game_globals.h"
#include "states/race_recording.h"

#include <algorithm>

namespace {
constexpr i32 Tracks = 32, MostGhosts = 7;

struct TrackGhosts {
    i32 count;
    GhostEntry entry[MostGhosts];
    u8 recorded[MostGhosts];
};
TrackGhosts s_tracks[Tracks];
bool s_valid;

const TrackGhosts* ghostsOf(i32 track) {
    if (track < 0 || track >= Tracks) return nullptr;
    if (!s_valid) GhostCatalogue_Build();
    return &s_tracks[track];
}

// Returns the row for this ghost. -1: the track already has MostGhosts ghosts that are at least as fast.
i32 rowFor(TrackGhosts& track, const GhostEntry& entry) {
    // The count includes the new row at once, so the caller has to fill it.
    if (track.count < MostGhosts) return track.count++;
    const auto* const slowest =
        std::max_element(track.entry, track.entry + MostGhosts, [](const GhostEntry& a, const GhostEntry& b) { return a.time < b.time; });
    // A full track gives up its slowest row, but not for an equal time. The rows are therefore not
    // sorted by time.
    return entry.time < slowest->time ? i32(slowest - track.entry) : -1;
}
}  // namespace

void GhostCatalogue_Invalidate() { s_valid = false; }

void GhostCatalogue_Build() {
    std::fill(std::begin(s_tracks), std::end(s_tracks), TrackGhosts{});
    for (const std::string& name : MemCard_ListGhosts(0)) {
        GhostEntry entry;
        MemCard_DecodeGhostName(entry, name.c_str());
        // The mask keeps the index inside the table: 33 would become 1.
        TrackGhosts& track = s_tracks[entry.track & (Tracks - 1)];
        const i32 row = rowFor(track, entry);
        if (row < 0) continue;
        track.recorded[row] = Recording_ProbeRate(name) != 0;
        track.entry[row] = entry;
    }
    s_valid = true;
}

i32 GhostCatalogue_CountRecorded(i32 track) {
    const TrackGhosts* const ghosts = ghostsOf(track);
    return ghosts ? i32(std::count(ghosts->recorded, ghosts->recorded + ghosts->count, 1)) : 0;
}

void GhostCatalogue_SelectTrack(i32 track) {
    const TrackGhosts* const ghosts = ghostsOf(track);
    if (!ghosts) return;
    CardState& card = Card_State();
    std::copy(std::begin(ghosts->entry), std::end(ghosts->entry), card.listed);
    std::copy(std::begin(ghosts->recorded), std::end(ghosts->recorded), card.recorded);
    card.listedCount = i16(ghosts->count);
}

bool GhostSelection_Test(i32 row) { return row >= 0 && row < MostGhosts && Card_State().recorded[row]; }
