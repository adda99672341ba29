// Levels of the community that were reviewed for use in seeds.
#pragma once
#include "ap/contract/location_catalogue.h"

struct TurboPadRow {
    std::string_view contentId, revision, levSha256;  // empty revision: used for the track if no other row applies
    i32 boosts;                                       // boosts needed for the track's jumps
    i32 since;                                        // first version of the list with this row; 0: used only if the level has no row with a version
};

struct ReviewedTracks {
    // revisions of tracks for which a seed may set "placed_letters" without letters in the fill; empty: any revision
    std::span<const TrackRevisionRow> placedLetters = {};
    std::span<const std::string_view> pickupRevisions = {};  // digests of levels whose tracks a seed may name in "pickup_rules"; empty: any level
    std::string_view finishFloor = {}, finishFree = {};      // two level digests: the finish of the first needs the full boost, that of the second no boost
    std::span<const TurboPadRow> turboPads = {};
    // Digests of levels without jumps. Later versions of these levels usually need no boosts, either.
    std::span<const std::string_view> withoutJumps = {};
    struct {
        std::span<const std::string_view> spotCatalogues = {};  // digests of the files that list spots for item boxes on Velmira Heights, newest first
        std::array<std::span<const std::string_view>, 3> levels =
            // three lists of level digests: levels that all files of `spotCatalogues` cover; levels that only the newest of these files covers; levels that
            // only the newest one covers, and that lack some of its spots
            {};
    } velmira = {};
};
extern ReviewedTracks g_reviewedTracks;

bool ContentPlan_IsPickupRevision(std::string_view levSha256);
