/*
 * Works out how many boost items the seed must have given before a track, or a run of cup legs,
 * can be finished. Questions about legs end in Track_SuperTurboPadClass, which asks its sources in
 * a fixed order and takes the first that answers; a track about which nothing is known needs the
 * full boost. The object keeps references to both record indexes and pointers into the plan, so
 * these must outlive it.
 */
#include "ap/contract/turbo_pads.h"

#include "ap/contract/location_catalogue.h"
#include "ap/contract/reviewed_tracks.h"
#include "core/ids/level.h"

#include <algorithm>

static constexpr i32 FullBoost = 2;

TurboPads::TurboPads(const RecordIndex& tracks, const RecordIndex& packages, const Json& plan) : m_tracks(tracks), m_packages(packages) {
    if (const Json* sources = ContentPlan_Member(plan, "track_ruling_sources")) m_rulings = ValidateTrackRulingSources(*sources);
    const Json* capability = ContentPlan_Member(plan, "capability");
    // Without a capability block m_boostsAreItems stays false, and each track then needs 0 boosts.
    if (!capability) return;
    m_boostsAreItems = ContentPlan_ReadIntOr(*capability, "boost_mode", 0) != 0;
    m_hardLogic = ContentPlan_ReadIntOr(*capability, "logic_difficulty", 0) == 2;
    m_finishFree = ContentPlan_Member(*capability, "finish_free");
    m_finishFloors = ContentPlan_Member(*capability, "finish_floors");
}

i32 TurboPads::Track_SuperTurboPadClass(const Json& track) const {
    using namespace ids::Level;
    if (!m_boostsAreItems) return 0;
    const Json& origin = track.at("origin");
    if (origin == VortexId) return FullBoost;
    if (origin == "retail") {
        const i32 level = ContentPlan_ReadExactInteger(track.at("retail_id"), 0, 17);
        // Zyrox Outpost needs the full boost only while the logic difficulty isn't 2; the other
        // two need it at any difficulty.
        return level == BalloonHighway || level == MalgrimKeep || (level == ZyroxOutpost && !m_hardLogic) ? FullBoost : 0;
    }
    // A list that the capability lacks counts as empty. m_finishFree is asked first, so a track in
    // both lists needs 0.
    const auto isIn = [&](const Json* list) { return list && std::ranges::find(*list, track.at("id")) != list->end(); };
    if (isIn(m_finishFree)) return 0;
    if (isIn(m_finishFloors)) return FullBoost;
    const Json* package = RecordIndex_Find(m_packages, track.at("package_id").get_ref<const std::string&>());
    if (!package) return FullBoost;
    if (const std::optional<i32> reviewed = asReviewed(*package)) return *reviewed;
    const Json* measured = ContentPlan_Member(package->at("capabilities"), "super_turbo_pads");
    // Only a measured value of exactly false lowers the need to 0; a missing value keeps the full
    // boost.
    return measured && *measured == false ? 0 : FullBoost;
}

// Tries four sources in turn: a row for this very level file and revision, rows for the earlier
// levels whose rulings the seed carries, a row for the content id without a revision, and the list
// of levels without jumps. An empty result sends the caller on to the measured value.
std::optional<i32> TurboPads::asReviewed(const Json& record) const {
    PlanPackage package;
    package.id = record.at("id");
    package.contentId = record.at("content_id");
    package.revision = record.at("revision");
    package.files.levSha256 = record.at("files").at(0).at("sha256");
    // Takes the matching row with the highest `since`. Rows with `since` 0 count only if isCarried
    // is true: of rows with 0 and 3, both calls choose 3, but a lone row with 0 is found only by
    // the carried call.
    const auto newest = [&](const LevelPin& level, bool isCarried) {
        const TurboPadRow* best = nullptr;
        for (const TurboPadRow& row : g_reviewedTracks.turboPads) {
            const bool isIt =
                row.contentId == package.contentId && !row.revision.empty() && level == LevelPin{std::string(row.levSha256), std::string(row.revision)};
            if (isIt && (row.since > 0 || isCarried) && (!best || row.since > best->since)) best = &row;
        }
        return best;
    };
    const LevelPin own = {package.files.levSha256, package.revision};
    if (const TurboPadRow* row = newest(own, false)) return row->boosts;

    const std::vector<LevelPin>* earlier = LevPins_FindUnmatched(m_rulings, package);
    // Without earlier levels the package's own level is tried again, this time with rows whose
    // `since` is 0.
    for (const LevelPin& level : earlier ? *earlier : std::vector{own})
        if (const TurboPadRow* row = newest(level, true)) return row->boosts;
    for (const TurboPadRow& row : g_reviewedTracks.turboPads)
        if (row.contentId == package.contentId && row.revision.empty()) return row.boosts;
    const auto isFlat = [](const LevelPin& level) {
        return std::ranges::find(g_reviewedTracks.withoutJumps, level.levSha256) != g_reviewedTracks.withoutJumps.end();
    };
    return earlier && std::ranges::any_of(*earlier, isFlat) ? std::optional(0) : std::nullopt;
}

i32 TurboPads::ofTrack(const Json& trackId) const {
    const Json* track = RecordIndex_Find(m_tracks, trackId.get_ref<const std::string&>());
    ContentPlan_Require(track, "a race names a track the plan does not list");
    return Track_SuperTurboPadClass(*track);
}

// The result is the highest need, not the sum: for legs that need 0, 2 and 0, asking up to the
// third gives 2. Legs count in the order of the entry, and those after legId are ignored.
i32 TurboPads::ofLegs(const Json& entry, const Json& legId, bool withIt) const {
    i32 most = 0;
    for (const Json& leg : entry.at("legs")) {
        const bool isIt = leg.at("id") == legId;
        if (!isIt || withIt) most = std::max(most, ofTrack(leg.at("track_id")));
        if (isIt) return most;
    }
    // The loop ends here only if no leg matched, which is right for a null legId but an error for
    // any other.
    ContentPlan_Require(legId.is_null(), "cup leg route names no leg of its entry");
    return most;
}

i32 TurboPads::boostBefore(const Json& entry, const Json& legId) const { return legId.is_null() ? 0 : ofLegs(entry, legId, false); }

i32 TurboPads::boostToFinish(const Json& entry, const Json& legId) const {
    if (entry.contains("legs")) return ofLegs(entry, legId, true);
    const Json* track = ContentPlan_Member(entry, "track_id");
    return track ? ofTrack(*track) : 0;
}
