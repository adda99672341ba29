// Reads where the seed's item boxes stand.
#include "ap/contract/check_reading.h"
#include "ap/contract/reviewed_tracks.h"

namespace {

// The range given to the reader makes the narrowing to i16 lossless; a value outside it is
// refused, not wrapped.
PlanBoxPlace readPlace(const Json& spot) {
    const Json& pos = spot.at("pos");
    ContentPlan_Require(pos.is_array() && pos.size() == 3, "a box spot position is three LEV units");
    const auto read = [](const Json& value) { return static_cast<i16>(ContentPlan_ReadExactInteger(value, INT16_MIN, INT16_MAX)); };
    return {.pos = {read(pos[0]), read(pos[1]), read(pos[2])}, .rotY = read(spot.at("rot_y"))};
}

// Counts the boxes that stand where the program would add a weapon crate to the custom track. The box replaces this crate.
i32 countOnFill(const PlanPad& pad, std::span<const FillPlace> crates) {
    constexpr const char* mismatch = "box spot picks disagree with box_count or the pool";
    std::set<const FillPlace*> taken;
    for (std::size_t i = 0; i < static_cast<std::size_t>(pad.boxCount); ++i) {
        const PlanBoxPlace& box = pad.boxPlaces[i];
        // Only the position selects the crate. The rotation is compared afterwards, so a box on a
        // crate's position with another rotation is refused and doesn't count as standing
        // elsewhere.
        const auto crate = std::ranges::find_if(crates, [&box](const FillPlace& one) { return box.pos == std::array{one.x, one.y, one.z}; });
        if (crate == crates.end()) continue;
        // `insert` reports false for a crate already taken, so two boxes can't replace the same
        // one.
        ContentPlan_Require(crate->rotY == box.rotY && taken.insert(&*crate).second, mismatch);
    }
    return static_cast<i32>(taken.size());
}

// With a spot set every box of the pad gets a place. Without one only the first fifteen can, each
// if its bit in `seatMask` is set: a mask of 5 places boxes 0 and 2. `at` throws if a box to be
// placed has no spot under its location.
void placeOnPad(const ReaderTables& tables, PlanPad& pad) {
    constexpr i32 mostOnFill = 15;
    for (std::size_t i = 0; i < static_cast<std::size_t>(pad.boxCount); ++i)
        if (pad.hasBoxSpotSet || (i < mostOnFill && (pad.seatMask & (1 << i)))) pad.boxPlaces[i] = tables.races.boxSpots.at(pad.boxLocations[i]).place;
    if (!pad.hasBoxSpotSet || pad.packageIndex < 0) return;
    const auto& crates = tables.plan.packages[static_cast<std::size_t>(pad.packageIndex)].fill.weaponCrates;
    if (crates.empty()) return;
    const i32 onFill = countOnFill(pad, crates);
    const bool mustBeOnFill = tables.plan.boxes.spotSets.at(pad.ownerId).fifteenPicks;
    // All or nothing: of 20 boxes, 7 on crates are refused. None on crates is fine unless the set
    // has only fifteen picks, and more than fifteen on crates is fine only with such a set.
    ContentPlan_Require(onFill ? onFill == pad.boxCount && (mustBeOnFill || onFill <= mostOnFill) : !mustBeOnFill,
                        "box spot picks disagree with box_count or the pool");
}

}  // namespace

void ReadBoxOfCheck(ReaderTables& tables, i64 location, const Json& check) {
    const auto found = tables.races.boxSpots.find(location);
    BoxSpot* box = found == tables.races.boxSpots.end() ? nullptr : &found->second;
    const Json* withMask = ContentPlan_Member(check, "boost_with_mask");
    // With a spot catalogue the member must be there exactly for boxes that have a Mask
    // alternative. Without one it is only required that the check belongs to a known box spot.
    const bool isKnown = !g_reviewedTracks.velmira.spotCatalogues.empty(), isRight = (withMask != nullptr) == (box && box->hasMaskAlternative);
    ContentPlan_Require(isKnown ? isRight : !withMask || box, "Velmira Heights Mask alternative disagrees with its spot or capability");
    ContentPlan_Require(!withMask || *withMask == true, "Velmira Heights Mask alternative must be true");
    if (box && box->isLedge) {
        const Json* boost = ContentPlan_Member(check, "boost");
        const bool hasBlueFire = tables.plan.capability.boostBlueFire;
        // With the blue fire capability a ledge box must state boost 3, without it no boost at
        // all. `stats` is refused in both cases.
        ContentPlan_Require(!check.contains("stats") && (hasBlueFire ? boost && *boost == 3 : !boost),
                            "Velmira Heights ledge boost rank disagrees with its capability");
    }

    const Json* spot = ContentPlan_Member(check, "spot");
    if (!spot) return;
    // `isGiven` is still false on the first visit, so a second spot for the same box is refused
    // here.
    ContentPlan_Require(box && !box->isGiven && check.at("kind") == "box", "a box spot on a check that is not a spot box");
    ContentPlan_CheckRecordFields(*spot, {"number", "pos", "rot_y"});
    ContentPlan_Require(ContentPlan_ReadExactInteger(spot->at("number"), 1, PlanPad::MostBoxes) == box->number,
                        "a box spot's number differs from its location");
    box->place = readPlace(*spot);
    // A box with a reviewed seat may only repeat that seat's position and rotation.
    ContentPlan_Require(!box->seat || box->place == PlanBoxPlace{box->seat->pos, box->seat->rotY},
                        "box spot position disagrees with the reviewed fallback seat");
    // `PlaceBoxes` refuses the seed if a box still lacks this mark, so it has to run after the
    // checks are read.
    box->isGiven = true;
}

// Has to run after the pads have claimed their sets, because an unclaimed set is refused.
void RequireSpotSetsUsed(const ReaderTables& tables) {
    for (const auto& [track, spots] : tables.plan.boxes.spotSets) ContentPlan_Require(spots.claimed, "a box spot set names no pad track");
}

void CheckPickupRules(const ReaderTables& tables) {
    const Json* boxes = ContentPlan_Member(tables.root, "item_boxes");
    const Json* rules = boxes ? ContentPlan_Member(*boxes, "pickup_rules") : nullptr;
    if (!rules) return;
    for (const Json& id : *rules) {
        // `get_ref` throws for anything but a string; `checkPickupRules` in plan_boxes.cpp demands
        // strings when it reads the section.
        const auto track = tables.races.tracks.find(id.get_ref<const std::string&>());
        // The order of the tests matters: `track` is followed only if it was found, and
        // `isReviewed` below uses `packageIndex` as an index only after it proved not negative.
        const bool isOnPad = track != tables.races.tracks.end() && track->second.packageIndex >= 0 && track->second.pad && !track->second.pad->hasBoxSpotSet;
        const auto isReviewed = [&tables](const RacedTrack& one) {
            const PlanPackage& package = tables.plan.packages[static_cast<std::size_t>(one.packageIndex)];
            // An empty revision table accepts every revision.
            return g_reviewedTracks.pickupRevisions.empty() ||
                   ContentPlan_IsPickupRevision(LevPins_ChooseBy(tables.plan.rulings, package, ContentPlan_IsPickupRevision));
        };
        ContentPlan_Require(isOnPad && isReviewed(track->second), "pickup_rules names an unsupported physical pickup revision");
    }
}

// Last step for the boxes: it refuses leftovers first, then copies the places to the pads.
// `placeOnPad` reads `BoxSpot::place`, which `ReadBoxOfCheck` fills together with `isGiven`, so
// the test of `isGiven` must come before it.
void PlaceBoxes(ReaderTables& tables) {
    const PlanItemBoxes& boxes = tables.plan.boxes;
    for (const auto& [track, exclusion] : boxes.exclusions) ContentPlan_Require(exclusion.claimed, "crate exclusions name no fallback pad track");
    // Seat spots have no claimed mark like the exclusions; an entry that is still in the map
    // counts as unused.
    ContentPlan_Require(boxes.seatSpots.empty(), "seat spots name no fallback pad track");
    for (const auto& [location, box] : tables.races.boxSpots) ContentPlan_Require(box.isGiven, "a box spot check carries no spot");
    for (PlanPad& pad : tables.plan.pads) placeOnPad(tables, pad);
}
