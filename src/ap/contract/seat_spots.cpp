// Which of the crates that a fill brought still stand when the seed's item boxes have taken their places.
#include "ap/contract/plan_pad.h"
#include "ap/contract/plan_records.h"
#include "ap/contract/sanity.h"

#include <algorithm>

namespace {

using Crates = std::vector<FillWeaponCrate>;

// The seed has named each place.
void takePlaced(const Json& plan, const PlanPad& pad, const Crates& crates, std::vector<u8>& taken) {
    // Only the first boxCount entries of boxLocations are in use.
    const std::span boxes = std::span(pad.boxLocations).first(static_cast<std::size_t>(pad.boxCount));
    for (const Json& check : plan.at("checks")) {
        const Json* spot = ContentPlan_Member(check, "spot");
        if (!spot || std::ranges::find(boxes, check.at("location").get<i64>()) == boxes.end()) continue;
        const auto [x, y, z] = ContentPlan_ReadFillPosition(spot->at("pos"));
        const i32 turn = spot->at("rot_y").get<i32>();
        for (std::size_t i = 0; i < crates.size(); ++i) {
            const FillPlace& place = crates[i].place;
            // Position and turn must all match exactly. The |= keeps marks from earlier checks and
            // pads.
            taken[i] |= place.x == x && place.y == y && place.z == z && place.rotY == turn;
        }
    }
}

// The boxes are spread evenly over the crates that may give way.
void takeSpread(const PlanPad& pad, std::vector<u8>& taken) {
    const std::span excluded = std::span(pad.excludedOrdinals).first(static_cast<std::size_t>(pad.excludedCount));
    std::vector<std::size_t> free;
    // Exclusions count crates from 1 and `taken` from 0, hence the + 1.
    for (std::size_t i = 0; i < taken.size(); ++i)
        if (std::ranges::find(excluded, static_cast<i32>(i) + 1) == excluded.end()) free.push_back(i);
    const std::size_t boxes = std::min(static_cast<std::size_t>(pad.boxCount), free.size());
    // With 10 free crates and 4 boxes, the free indices 0, 2, 5 and 7 are taken. Since boxes never
    // exceed free crates, no index repeats; with no free crate the loop doesn't run, so nothing is
    // divided by 0.
    for (std::size_t i = 0; i < boxes; ++i) taken[free[i * free.size() / boxes]] = 1;
}

}  // namespace

i32 ContentPlan_RankSeatSpots(const Json& plan, std::span<const PlanPad> pads, std::string_view trackId, const PlanPackage* package) {
    // Ranking applies only to packages whose own level has exactly 0 weapon crates; others return
    // 0.
    if (!package || package->weaponCrates != 0) return 0;
    const Crates& crates = package->fill.weaponCrates;
    std::vector<u8> taken(crates.size());
    for (const PlanPad& pad : pads) {
        // Marks add up over all pads of the track: a crate that gives way on one counts as gone
        // for the result.
        if (pad.ownerId != trackId || pad.boxCount == 0) continue;
        if (pad.hasBoxSpotSet)
            takePlaced(plan, pad, crates, taken);
        else
            takeSpread(pad, taken);
    }
    // -1 means that no standing crate was found yet, and is returned if none is left. With
    // standing crates of ranks 2 and 1, the result is 1.
    i32 easiest = -1;
    for (std::size_t i = 0; i < crates.size(); ++i)
        if (!taken[i] && (easiest < 0 || crates[i].rank < easiest)) easiest = crates[i].rank;
    return easiest;
}
