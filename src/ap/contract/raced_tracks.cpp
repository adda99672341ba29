/*
 * Builds one shared entry for each track that a plan races, holding its title, location numbers,
 * package and box block. AddRacedTrack fills the entry from the track's record and then lets
 * takePlannedNumbers put the plan's own numbers over the defaults. ResolveCupLeg and HasFruitCheck
 * read that entry, so cups and boss races work with the same locations. All state is kept in the
 * caller's ReaderTables.
 */
#include "ap/contract/raced_tracks.h"

#include "ap/contract/cup_leg.h"
#include "ap/contract/podium_rungs.h"
#include "ap/contract/track_origin.h"

// Works on a copy, so one race can supply routes for several awards while its stored route stays
// unchanged.
CheckRoute PlanRace::earning(std::string award) const {
    CheckRoute route = this->route;
    route.award = std::move(award);
    return route;
}

namespace {

constexpr i32 EarlySlots = 40;  // custom slots above this one have their Trophy Races in another range of locations

// Only the first route's award picks the rung. Its position in PodiumRungs is also the index in
// at.podium, so both must keep the same order. An award that is no rung changes nothing.
void takeRung(TrackLocations& at, i64 location, const Json& routes) {
    if (!routes.is_array() || routes.empty()) return;
    const auto* const rung = std::ranges::find_if(PodiumRungs, [&](const RaceAward& award) { return routes[0].at("award") == award.award; });
    if (rung != PodiumRungs.end()) at.podium[static_cast<std::size_t>(rung - PodiumRungs.begin())] = location;
}

void takeBoxBlock(RacedTrack& track, i64 location) {
    using ids::Loc::box;
    constexpr i64 BlockSize = box(1, 1) - box(0, 1), LateBlockSize = box(1, 16) - box(0, 16);
    // The integer division drops the box's number and leaves its block: with n boxes in a block,
    // offsets 0 to n - 1 all give block 0. Boxes from number 16 on are in a separate range with
    // its own block size, hence the two formulas.
    const i64 block = location < box(0, 16) ? (location - box(0, 1)) / BlockSize : (location - box(0, 16)) / LateBlockSize;
    if (block >= 0 && block <= ids::Level::AfterburnOval) track.boxBlock = static_cast<i32>(block);
}

// Takes over the plan's location numbers for podium checks, item boxes and some Trophy Races. They can differ from the program's own numbers.
void takePlannedNumbers(const ReaderTables& tables, const std::string& id, RacedTrack& track) {
    const auto planned = tables.races.plannedOf.find(id);
    if (planned == tables.races.plannedOf.end() || track.record->contains("named_block")) return;
    // Slot 41 takes the planned Trophy Race number, while slot 40, or a record without a slot,
    // keeps the number from Track_Locations.
    const bool isLateSlot = ContentPlan_ReadIntOr(*track.record, "custom_slot", 0) > EarlySlots;
    for (const Json* check : planned->second) {
        const i64 location = check->at("location").get<i64>();
        const Json& kind = check->at("kind");
        if (kind == "trophy" && isLateSlot) track.at.trophy = location;
        if (kind == "podium") takeRung(track.at, location, check->at("routes"));
        if (kind == "box" && track.boxBlock >= 0) takeBoxBlock(track, location);
    }
}

}  // namespace

RacedTrack& AddRacedTrack(ReaderTables& tables, const std::string& trackId) {
    // Later calls return the existing entry, so numbers taken from the plan aren't computed again.
    const auto [place, isNew] = tables.races.tracks.try_emplace(trackId);
    RacedTrack& track = place->second;
    if (!isNew) return track;
    track.record = tables.tracks.at(trackId);
    track.title = Track_RoomTitle(*track.record);
    track.at = Track_Locations(*track.record);
    if (track.record->at("origin") == "retail")
        track.boxBlock = ids::LevelTable[static_cast<std::size_t>(ContentPlan_ReadExactInteger(track.record->at("retail_id"), 0, 17))].apTrack;
    // Must come after title, locations and boxBlock are set, because it overwrites some of them
    // and takes over a box block only where boxBlock isn't negative.
    takePlannedNumbers(tables, trackId, track);
    if (track.record->at("origin") == "custom") {
        track.packageIndex = tables.packageNumbers.at(track.record->at("package_id").get_ref<const std::string&>());
        track.countsFruit = tables.plan.packages[static_cast<std::size_t>(track.packageIndex)].offers & PackageOffer::Quenna;
    }
    return track;
}

// The program can add fruit crates, so even a level without fruit can have this check.
bool HasFruitCheck(const ReaderTables& tables, const RacedTrack& track) {
    // In any other mode the answer is false, even if the plan lists the location.
    return tables.plan.trackChecks.quennaMode == 2 && (track.countsFruit || tables.isListed(track.at.quenna));
}

PlanCupLeg ResolveCupLeg(ReaderTables& tables, const std::string& trackId) {
    PlanCupLeg leg = CupLeg_Resolve({.tracks = tables.tracks, .packages = tables.plan.packages, .titles = tables.roomTitles}, trackId);
    const RacedTrack& track = AddRacedTrack(tables, trackId);
    // If the track also has a Trophy Race, the seed decides whether a won leg is a check.
    if (tables.trophyTracks.contains(trackId) && !tables.isListed(leg.location)) leg.location = 0;
    if (tables.hasLapChecks) leg.lapLocation = track.at.lap;
    if (HasFruitCheck(tables, track)) leg.quennaLocation = track.at.quenna;
    return leg;
}

// The first call fixes the length for the whole seed, and each later call must agree with it. Pad
// cups and boss cups share this one value.
void RequireSameLegLength(RaceTables& races, bool isShort) {
    if (!races.hasShortCups) races.hasShortCups = isShort;
    ContentPlan_Require(*races.hasShortCups == isShort, "cup legs shorten their laps in some legs and not in others");
}

bool IsPlannedAs(const ReaderTables& tables, i64 location, const std::string& owner, const std::string& displayName) {
    const Json* const check = PlannedCheck(tables, location);
    return check && (check->at("owner") == owner || check->at("display_name") == displayName);
}

const Json* PlannedCheck(const ReaderTables& tables, i64 location) {
    const auto check = tables.races.planned.find(location);
    return check == tables.races.planned.end() ? nullptr : check->second;
}
