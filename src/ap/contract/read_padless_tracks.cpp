// Reads what depends on all pads, such as tracks without a pad of their own.
#include "ap/contract/pad_reading.h"
#include "ap/contract/raced_tracks.h"

namespace {

void checkPadlessTrack(ReaderTables& tables, const Json& track) {
    RaceTables& races = tables.races;
    ContentPlan_Require(!track.contains("letters"), "origin letters require a standalone VEK Challenge");
    ContentPlan_Require(!track.contains("placed_letters"), "placed letters require a standalone VEK Challenge");
    const Json trophyOnly = {"trophy"};
    ContentPlan_Require(track.at("modes") == trophyOnly && track.at("capabilities") == trophyOnly && track.at("field_size") == 8,
                        "a track raced only in cups lists the trophy mode only");
    const Json& origin = track.at("origin");
    if (origin == "retail") {
        const i32 id = ContentPlan_ReadExactInteger(track.at("retail_id"), 0, 17);
        ContentPlan_Require(races.retailIds.insert(id).second, "unknown or duplicate retail track");
    } else if (origin == "custom") {
        ContentPlan_Require(races.customSlots.insert(ContentPlan_ReadExactInteger(track.at("custom_slot"), 1, ids::Loc::CustomSlots)).second,
                            "custom metadata mismatch");
        if (const Json* block = ContentPlan_Member(track, "named_block"))
            ContentPlan_Require(races.namedBlocks.insert(ContentPlan_ReadExactInteger(*block, 0, ids::Loc::NamedBlocks - 1)).second, "duplicate named block");
    }
}

bool areGemCupsFirst(const RaceTables& races) {
    const std::set<i32>& gems = races.gemCups;
    const bool isWithoutGap = gems.empty() || *gems.rbegin() == static_cast<i32>(gems.size()) - 1;
    return isWithoutGap && (races.poolCups.empty() || gems.size() == GemCups);
}

// A track has only one check for a won cup leg, even if several cups use the track. If the track also has its own Trophy Race, the seed decides whether the
// check exists.
void addLegVictories(ReaderTables& tables) {
    for (const auto& [id, track] : tables.races.tracks) {
        std::vector<CheckRoute> routes;
        for (const PlanRace& race : tables.races.races)
            if (race.kind == PlanRace::CupLeg && race.trackId == id) routes.push_back(race.earning("leg_win"));
        if (routes.empty() || (tables.trophyTracks.contains(id) && !tables.isListed(track.at.cupLeg))) continue;
        PlanCheck check = {
            .location = track.at.cupLeg, .owner = id, .kind = "cup_leg", .displayName = track.title + ": Cup Leg Victory", .routes = std::move(routes)};
        // The check belongs to the track, unless the plan names one of its cup legs as the owner.
        if (const Json* planned = PlannedCheck(tables, check.location))
            for (const CheckRoute& route : check.routes)
                if (planned->at("owner") == route.legId) check.owner = route.legId;
        ContentPlan_AddCheckIdentity(tables.races.checks, std::move(check));
    }
}

}  // namespace

void ReadPadlessTracks(ReaderTables& tables) {
    for (const auto& [id, track] : tables.tracks) {
        const auto raced = tables.races.tracks.find(id);
        if (raced == tables.races.tracks.end() || !raced->second.pad) checkPadlessTrack(tables, *track);
    }
    ContentPlan_Require(areGemCupsFirst(tables.races), "a plan's first five cups are the Gem Cups, Red first");
    addLegVictories(tables);
}
