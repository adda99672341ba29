// Reads the item boxes on a pad's track: at spots that the seed has picked, at the program's own places, or in place of a custom track's crates.
#include "ap/contract/pad_reading.h"
#include "ap/contract/raced_tracks.h"
#include "ap/contract/velmira.h"

namespace {

// Null means that the pad's track comes from the disc and not from a package.
const PlanPackage* packageOf(const PadReading& at) {
    return at.pad.packageIndex < 0 ? nullptr : &at.tables.plan.packages[static_cast<std::size_t>(at.pad.packageIndex)];
}

// Spots count from 1. On a custom track, spot 1 is at Box0 of the named block and spot 4 three
// numbers later. This needs a namedBlock of 0 or more, which readSpots requires first.
i64 locationOfSpot(const PlanPad& pad, const RacedTrack& track, i32 spot) {
    if (pad.packageIndex >= 0) return ids::Loc::Named::base(pad.namedBlock) + ids::Loc::Named::Box0 + spot - 1;
    return ids::Loc::box(track.boxBlock, spot);
}

void readSpots(PadReading& at, const RacedTrack& track, PlanBoxSpotSet& spots) {
    PlanPad& pad = at.pad;
    const PlanPackage* package = packageOf(at);
    ContentPlan_Require(pad.retailId >= 0 || (package && pad.namedBlock >= 0), "box spots need a retail track or a named custom track");
    // Spots belong to one exact level file. The pin ties them to the package's hash, so spots
    // picked for another build of the track are refused.
    ContentPlan_Require(spots.levPin == (package ? package->files.levSha256 : std::string()), "a box spot set's LEV pin does not match its custom track");
    const VelmiraSpots velmira = Velmira_CheckSpots(at.tables.plan, pad, spots);

    // The index i is the position in the picked list and not the spot's number. With spots 3 and 9
    // picked, entry 0 holds spot 3, entry 1 holds spot 9, and boxCount becomes 2.
    for (std::size_t i = 0; i < spots.picked.size(); ++i) {
        const i32 spot = spots.picked[i];
        pad.boxLocations[i] = locationOfSpot(pad, track, spot);
        pad.boxSpotNumbers[i] = spot;
        const bool isLedge = velmira.isVelmira && Velmira_IsLedge(spot);
        at.tables.races.boxSpots[pad.boxLocations[i]] = {.number = spot, .isLedge = isLedge, .hasMaskAlternative = isLedge && velmira.hasMaskAlternative};
    }
    pad.hasBoxSpotSet = true;
    // The set is passed by reference from the plan, so this mark stays after the pad is read.
    spots.claimed = true;
    pad.boxCount = static_cast<i32>(spots.picked.size());
}

std::string nameOfBox(const RacedTrack& track, i32 number) { return track.title + ": Item Box " + std::to_string(number); }

// Without picked spots a track of the disc has up to fifteen places for boxes; the seed's checks say which of these places have a box.
void readFrozenBoxes(PadReading& at, const RacedTrack& track) {
    // This pad has no spot set of its own here, so the plan must not have one for any other track
    // either.
    ContentPlan_Require(at.tables.plan.boxes.spotSets.empty(), "a retail pad track has no box spot set");
    for (i32 box = 1; box <= FrozenBoxes; ++box) {
        const i64 location = locationOfSpot(at.pad, track, box);
        if (!IsPlannedAs(at.tables, location, at.pad.ownerId, nameOfBox(track, box))) continue;
        at.pad.boxLocations[static_cast<std::size_t>(box - 1)] = location;
        // The highest place with a box, not the number of boxes. If the plan lists places 1, 2 and
        // 5, the count is 5, and addBoxChecks passes over the places without a location.
        at.pad.boxCount = box;
    }
}

void addBoxChecks(PadReading& at, const RacedTrack& track) {
    const PlanPad& pad = at.pad;
    std::vector<CheckRoute> routes;
    // Each race on this pad can earn each box, so these races must be in RaceTables before the
    // boxes are read.
    for (const PlanRace& race : at.tables.races.races)
        if (race.route.ownPadId == at.id) routes.push_back(race.earning("box"));
    for (std::size_t i = 0; i < static_cast<std::size_t>(pad.boxCount); ++i) {
        if (!pad.boxLocations[i]) continue;
        // A box is named after its picked spot, or otherwise after its place, which is the index
        // plus one.
        const i32 number = pad.hasBoxSpotSet ? pad.boxSpotNumbers[i] : static_cast<i32>(i) + 1;
        ContentPlan_AddCheckIdentity(
            at.tables.races.checks,
            {.location = pad.boxLocations[i], .owner = pad.ownerId, .kind = "box", .displayName = nameOfBox(track, number), .routes = routes});
    }
}

}  // namespace

void ReadTrackBoxes(PadReading& at, const RacedTrack& track) {
    PlanItemBoxes& boxes = at.tables.plan.boxes;
    if (!boxes.enabled) return;
    // Picked spots come first. Only without them does the kind of track decide between the
    // program's own places and a custom track's crates.
    if (const auto spots = boxes.spotSets.find(at.pad.ownerId); spots != boxes.spotSets.end())
        readSpots(at, track, spots->second);
    else if (at.pad.retailId >= 0)
        readFrozenBoxes(at, track);
    else if (const PlanPackage* package = packageOf(at))
        SeatBoxesOnCrates(at, *package);
    addBoxChecks(at, track);
}
