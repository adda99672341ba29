/*
 * Works out which spots of one community track may hold item boxes, and refuses a plan whose spot
 * set for that track disagrees. Velmira_CheckSpots recognises the track, derives the options from
 * the plan and compares the set with the pool from ContentPlan_GetVelmiraBoxSpots. Pads of other
 * tracks get a default result.
 */
#include "ap/contract/velmira.h"

#include "ap/contract/reviewed_tracks.h"

#include <algorithm>

namespace {

constexpr std::string_view TrackKey = "velmira-heights";
constexpr i32 LastSpot = 49, NoSpot = 4;
constexpr std::array<i32, 9> SpotsOfLaterBuilds{2, 5, 6, 7, 24, 25, 30, 37, 47};

bool isIn(std::span<const std::string_view> digests, std::string_view digest) { return std::ranges::find(digests, digest) != digests.end(); }

}  // namespace

std::set<i32> ContentPlan_GetVelmiraBoxSpots(std::string_view level, const std::string* earlierLevel, bool isNewestCatalogue, bool hasLedges) {
    const auto& [always, newest, lacking] = g_reviewedTracks.velmira.levels;
    // Levels in `always` are covered with any catalogue, those in `newest` and `lacking` only with
    // the newest one.
    ContentPlan_Require(isIn(always, level) || (isNewestCatalogue && (isIn(newest, level) || isIn(lacking, level))),
                        "Velmira Heights box catalog does not cover this track");
    bool lacksSpots = isIn(lacking, level);
    if (isNewestCatalogue && earlierLevel) {
        // An earlier version that no list knows gives an empty pool, so the caller then accepts
        // only a set without any spots.
        if (!isIn(always, *earlierLevel) && !isIn(newest, *earlierLevel) && !isIn(lacking, *earlierLevel)) return {};
        lacksSpots = lacksSpots || isIn(lacking, *earlierLevel);
    }
    std::set<i32> spots;
    // Spots 1 to 49 without 4 make 48. Dropping the 13 ledges leaves 35, and dropping the 9 spots
    // of later builds, none of which is a ledge, leaves 39 or, without ledges, 26.
    for (i32 spot = 1; spot <= LastSpot; ++spot) {
        const bool isMissing = lacksSpots && std::ranges::find(SpotsOfLaterBuilds, spot) != SpotsOfLaterBuilds.end();
        if (spot != NoSpot && !isMissing && (hasLedges || !Velmira_IsLedge(spot))) spots.insert(spot);
    }
    return spots;
}

VelmiraSpots Velmira_CheckSpots(const ContentPlan& plan, const PlanPad& pad, const PlanBoxSpotSet& spots) {
    const auto& catalogues = g_reviewedTracks.velmira.spotCatalogues;  // newest first
    if (catalogues.empty()) return {};
    const auto catalogue = std::ranges::find(catalogues, spots.spotFilePin) - catalogues.begin();
    const bool isKnown = catalogue < std::ssize(catalogues);
    const auto& blocks = g_communityTables.namedBlocks;
    const auto block = std::ranges::find(blocks, TrackKey, &NamedBlockRow::key);
    const bool isVelmira = pad.packageIndex >= 0 && block != blocks.end() && block->block == pad.namedBlock;
    // Both signs must agree: a known catalogue on another track is refused, and so is this track
    // with an unknown catalogue.
    ContentPlan_Require(isKnown == isVelmira, "unrecognized or misplaced Velmira Heights spot catalog");
    if (!isVelmira) return {};

    constexpr auto hasRaces = [](const PlanPad& track) {  // true: the pad has a Trophy Race or a VEK Challenge
        return std::any_of(track.modes.begin(), track.modes.begin() + track.modeCount, [](i32 mode) { return mode < 2; });
    };
    // The list has the newest first, so an index below 2 means one of the two newest catalogues.
    const bool hasMaskAlternative = catalogue < 2 && plan.capability.boostMode && hasRaces(pad);
    const PlanPackage& package = plan.packages[static_cast<std::size_t>(pad.packageIndex)];
    const auto isCovered = [](std::string_view digest) {
        return std::ranges::any_of(g_reviewedTracks.velmira.levels, [digest](const auto& group) { return isIn(group, digest); });
    };
    std::string earlier;
    // Kept apart from `earlier`, because the pool function treats a null pointer (no carried
    // rulings) differently from a digest that no list contains.
    const bool isCarried = LevPins_FindUnmatched(plan.rulings, package) != nullptr;
    if (isCarried) earlier = LevPins_ChooseBy(plan.rulings, package, isCovered);
    const std::set<i32> pool =
        ContentPlan_GetVelmiraBoxSpots(spots.levPin, isCarried ? &earlier : nullptr, catalogue == 0, hasMaskAlternative || plan.capability.boostBlueFire);
    ContentPlan_Require(!spots.fifteenPicks && spots.pool == static_cast<i32>(pool.size()) &&
                            std::ranges::all_of(spots.picked, [&pool](i32 spot) { return pool.contains(spot); }),
                        "Velmira Heights box pool disagrees with its capability or track");
    return {.isVelmira = true, .hasMaskAlternative = hasMaskAlternative};
}
