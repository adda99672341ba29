// Levels of the community that were reviewed for use in seeds. The tables are data: an empty one refuses nothing, and tests put in their
// own.
#pragma once
#include "ap/contract/location_catalogue.h"

struct TurboPadRow {
    std::string_view contentId, revision, levSha256;  // empty revision: any
    i32 boosts;                                       // boosts needed for the track's jumps
    i32 since;                                        // first version of the list with this row; 0: used only if the level has no row with a version
};

struct ReviewedTracks {
    std::span<const TrackRevisionRow> placedLetters = {};    // tracks that may have placed letters
    std::span<const std::string_view> pickupRevisions = {};  // digests of levels that a seed may name in "pickup_rules"
    std::string_view finishFloor = {}, finishFree = {};      // digests of two levels: the finish of one needs the full boost, that of the other none
    std::span<const TurboPadRow> turboPads = {};
    // Digests of levels without jumps. A later version of such a level needs no boosts, unless `turboPads` has a row for one of the two. The listed
    // level itself is judged without this list.
    std::span<const std::string_view> withoutJumps = {};
    struct {
        std::span<const std::string_view> spotCatalogues = {};  // digests of spot files, newest first
        std::array<std::span<const std::string_view>, 3> levels =
            {};  // three lists of level digests: valid for every catalogue; only for the newest; only for the newest, with fewer spots
    } velmira = {};
};
extern ReviewedTracks g_reviewedTracks;

bool ContentPlan_IsPickupRevision(std::string_view levSha256);
