// Levels of the community that somebody has looked at for the seeds' sake. Rows are data: each table may be empty, which refuses nobody, and tests put in
// their own.
#pragma once
#include "ap/contract/location_catalogue.h"

struct TurboPadRow {
    std::string_view contentId, revision, levSha256;  // without a revision: whichever it is
    i32 boosts;                                       // that its jumps ask for
    i32 since;                                        // version of the list; 0: for the rulings of earlier levels alone
};

struct ReviewedTracks {
    std::span<const TrackRevisionRow> placedLetters = {};    // letters Q, J and M were placed on these
    std::span<const std::string_view> pickupRevisions = {};  // levels whose crates lie as the rules for pickups say
    std::string_view finishFloor = {}, finishFree = {};      // levels whose finish asks for less, or nothing
    std::span<const TurboPadRow> turboPads = {};
    std::span<const std::string_view> withoutJumps = {};  // earlier levels of tracks that have some today
    struct {
        std::span<const std::string_view> spotCatalogues = {};         // digests, from the newest
        std::array<std::span<const std::string_view>, 3> levels = {};  // of every catalogue; of the newest alone; and of it, but with fewer spots
    } velmira = {};
};
extern ReviewedTracks g_reviewedTracks;

bool ContentPlan_IsPickupRevision(std::string_view levSha256);
