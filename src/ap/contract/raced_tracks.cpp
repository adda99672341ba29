#include "ap/contract/raced_tracks.h"

#include "ap/contract/cup_leg.h"
#include "ap/contract/track_origin.h"

CheckRoute PlanRace::earning(std::string award) const {
    CheckRoute route = this->route;
    route.award = std::move(award);
    return route;
}

RacedTrack& AddRacedTrack(ReaderTables& tables, const std::string& trackId) {
    const auto [place, isNew] = tables.races.tracks.try_emplace(trackId);
    RacedTrack& track = place->second;
    if (!isNew) return track;
    track.record = tables.tracks.at(trackId);
    track.title = Track_RoomTitle(*track.record);
    track.at = Track_Locations(*track.record);
    if (track.record->at("origin") == "custom") {
        track.packageIndex = tables.packageNumbers.at(track.record->at("package_id").get_ref<const std::string&>());
        track.countsFruit = tables.plan.packages[static_cast<std::size_t>(track.packageIndex)].offers & PackageOffer::Quenna;
    }
    return track;
}

// A level without fruit of its own may still get some; then the seed lists the check.
bool HasFruitCheck(const ReaderTables& tables, const RacedTrack& track) {
    return tables.plan.trackChecks.quennaMode == 2 && (track.countsFruit || tables.isListed(track.at.quenna));
}

PlanCupLeg ResolveCupLeg(ReaderTables& tables, const std::string& trackId) {
    PlanCupLeg leg = CupLeg_Resolve({.tracks = tables.tracks, .packages = tables.plan.packages, .withoutLocation = {}, .titles = tables.roomTitles}, trackId);
    const RacedTrack& track = AddRacedTrack(tables, trackId);
    if (tables.trophyTracks.contains(trackId) && !tables.isListed(leg.location)) leg.location = 0;  // won on its own pad
    if (tables.hasLapChecks) leg.lapLocation = track.at.lap;
    if (HasFruitCheck(tables, track)) leg.quennaLocation = track.at.quenna;
    // Boxes need places: a custom track has them where crates stand.
    const PlanPackage* package = track.packageIndex < 0 ? nullptr : &tables.plan.packages[static_cast<std::size_t>(track.packageIndex)];
    leg.hasBoxSpots = !package || package->weaponCrates > 0 || !package->fill.weaponCrates.empty();
    return leg;
}

void RequireSameLegLength(RaceTables& races, bool isShort) {
    if (!races.hasShortCups) races.hasShortCups = isShort;
    ContentPlan_Require(*races.hasShortCups == isShort, "cup legs shorten their laps in some legs and not in others");
}

const Json* PlannedCheck(const ReaderTables& tables, i64 location) {
    const auto check = tables.races.planned.find(location);
    return check == tables.races.planned.end() ? nullptr : check->second;
}
