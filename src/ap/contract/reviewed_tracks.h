// Levels of the community that were reviewed for use in seeds. The lists may be empty, and tests put in their own.
#pragma once
#include "ap/contract/location_catalogue.h"

struct TurboPadRow {
    std::string_view contentId, revision, levSha256;  // empty revision: for all levels of the track without a row of their own
    i32 boosts;                                       // boosts needed for the track's jumps
    i32 since;                                        // first version of the list with this row; 0: used only if the level has no row with a version
};

struct ReviewedTracks {
    std::span<const TrackRevisionRow> placedLetters = {};    // revisions of tracks for which a seed may set "placed_letters" without letters in the fill
    std::span<const std::string_view> pickupRevisions = {};  // digests of levels whose tracks a seed may name in "pickup_rules"
    std::string_view finishFloor = {}, finishFree = {};      // two level digests: the finish of the first needs the full boost, that of the second no boost
    std::span<const TurboPadRow> turboPads = {};
    // Digests of levels without jumps. Later versions of these levels need no boosts if nothing else is known about them.
    std::span<const std::string_view> withoutJumps = {};
    struct {
        std::span<const std::string_view> spotCatalogues = {};  // digests of the files that list the track's spots for item boxes, newest first
        std::array<std::span<const std::string_view>, 3> levels =
            // three lists of level digests: levels in all of these files; levels only in the newest file; levels only in the newest file that lack some spots
            {};
    } velmira = {};
};
extern ReviewedTracks g_reviewedTracks;

bool ContentPlan_IsPickupRevision(std::string_view levSha256);
