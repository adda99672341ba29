/*
 * Answers questions about single tracks from the tables in g_knownTracks, by file digest, road
 * digest or track key. The searches go through a table from its start and prefer the first
 * matching row, so the order of rows matters. BuiltinTrack_Identify combines several tables with
 * the registry to settle a track's key and title.
 */
#include "tracks/store/known_tracks.h"

#include "core/digest.h"
#include "core/text.h"
#include "core/utf8.h"
#include "tracks/runtime/lev_facts.h"
#include "tracks/store/track_title.h"

#include <algorithm>

static constexpr KnownText s_aliases[] = {{"maple-circuit", "maple-circuit-2025"}};
static constexpr KnownText s_titles[] = {{"malgrim-vortex", "Malgrim Vortex"}, {"maple-circuit-2025", "Maple Circuit"}, {"wee-rex-park", "Wee Rex Park"}};

KnownTracks g_knownTracks = {.aliases = s_aliases, .titles = s_titles};

// An empty `from` finds nothing, even if a row has an empty one. The result refers to the table's
// own text.
std::string_view KnownTracks_Find(std::span<const KnownText> table, std::string_view from) {
    const auto row = std::ranges::find(table, from, &KnownText::from);
    return row == table.end() || from.empty() ? std::string_view() : row->to;
}

// Follows one alias only: "maple-circuit" gives "maple-circuit-2025", which isn't looked up again.
// A key without an alias comes back as the caller's own view, so its text must outlive the result.
std::string_view KnownTracks_CanonicalKey(std::string_view key) {
    const std::string_view today = KnownTracks_Find(g_knownTracks.aliases, key);
    return today.empty() ? key : today;
}

bool KnownTracks_IsPairOf(std::span<const KnownPair> pairs, std::string_view levSha256, std::string_view vrmSha256) {
    return std::ranges::any_of(pairs, [&](const KnownPair& pair) { return pair.levSha256 == levSha256 && pair.vrmSha256 == vrmSha256; });
}

KnownFilesMatch BuiltinPins_FindByDigest(std::string_view levSha256, std::string_view vrmSha256, bool patchesOnly) {
    KnownFilesMatch match = {};
    for (const KnownTrackFiles& row : g_knownTracks.files) {
        const bool isPatch = row.source == KnownSource::DiscPatch;
        if (patchesOnly && !isPatch) continue;
        if (!Sha256Hex_Equals(levSha256, row.levSha256) || !(vrmSha256.empty() || Sha256Hex_Equals(vrmSha256, row.vrmSha256))) continue;
        // The first match stays in `files`. A later row can only fill `alsoIn`, once, and only if
        // both rows are disc patches with different digests.
        if (!match.files)
            match.files = &row;
        else if (match.files->source == KnownSource::DiscPatch && isPatch && match.alsoIn.empty() && row.patchSha256 != match.files->patchSha256)
            match.alsoIn = row.name;
    }
    return match;
}

bool BuiltinPins_RetailIdentity(std::string_view levSha256, std::string_view vrmSha256, DedavProvenance& provenance) {
    const auto isWanted = [&](const KnownTrackFiles& row) {
        // Rows with a number of 0 or less are passed over, so `provenance` gets all three numbers
        // or none. An empty `vrmSha256` has no special meaning here, unlike in
        // BuiltinPins_FindByDigest.
        return row.source == KnownSource::TrackService && row.serviceTrackId > 0 && row.levMediaId > 0 && row.vrmMediaId > 0 &&
               Sha256Hex_Equals(levSha256, row.levSha256) && Sha256Hex_Equals(vrmSha256, row.vrmSha256);
    };
    const auto row = std::ranges::find_if(g_knownTracks.files, isWanted);
    if (row == g_knownTracks.files.end()) return false;
    provenance.trackId = row->serviceTrackId;
    provenance.levMediaId = row->levMediaId;
    provenance.vrmMediaId = row->vrmMediaId;
    return true;
}

bool BuiltinTrack_Identify(std::span<const u8> lev, std::string_view levSha256, std::string& key, std::string& title) {
    const std::string road = Lev_RoadDigest(lev);
    // The digest of the whole file goes before the road digest, and the caller's guess is used
    // only if neither is in the tables.
    std::string_view known = KnownTracks_Find(g_knownTracks.levelKeys, levSha256);
    if (known.empty()) known = KnownTracks_Find(g_knownTracks.roadKeys, road);
    std::string foundKey(known.empty() ? std::string_view(key) : known), foundTitle;
    if (!TrackRegistry_TitleForTrack(levSha256, road, foundKey, foundTitle)) {
        // Only a guess passes through the aliases. If the registry has no title for the guess
        // "maple-circuit", the key becomes "maple-circuit-2025" and the title "Maple Circuit".
        if (known.empty()) foundKey = KnownTracks_CanonicalKey(foundKey);
        foundTitle = KnownTracks_Find(g_knownTracks.titles, foundKey);
    }
    if (!Utf8_IsNormalizedTitle(foundTitle) || !TrackKey_IsWellFormed(foundKey)) return false;
    key = foundKey;
    title = foundTitle;
    return true;
}
