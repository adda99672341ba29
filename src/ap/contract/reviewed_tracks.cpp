/*
 * Holds the shared tables of reviewed tracks and looks up level digests in pickupRevisions, where
 * an empty list matches none.
 */
#include "ap/contract/reviewed_tracks.h"

#include <algorithm>

ReviewedTracks g_reviewedTracks;

bool ContentPlan_IsPickupRevision(std::string_view levSha256) {
    const auto& known = g_reviewedTracks.pickupRevisions;
    return std::ranges::find(known, levSha256) != known.end();
}
