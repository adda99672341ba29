#include "ap/contract/plan_lookups.h"

#include "ap/contract/seed.h"
#include "core/ids/character.h"

namespace {

template <class Map, class Key> const typename Map::mapped_type* findBound(Map ContentPlan::*table, const Key& key) {
    if (!ContentPlan_IsBound()) return nullptr;
    const Map& map = ContentPlan_Get().*table;
    const auto found = map.find(key);
    return found == map.end() ? nullptr : &found->second;
}

}  // namespace

std::span<const i64> ContentPlan_GetLocationList(i64 pad) {
    const PlanPadChecks* checks = findBound(&ContentPlan::padChecks, pad);
    return checks ? std::span<const i64>(checks->all) : std::span<const i64>();
}

i32 ContentPlan_GetLinkedLocations(i64 pad, u32 kind, i64* out, i32 most) {
    const PlanPadChecks* checks = findBound(&ContentPlan::padChecks, pad);
    if (!checks || kind >= checks->pickups.size() || most < 0) return 0;
    const std::vector<i64>& found = checks->pickups[kind];
    const auto count = std::min(found.size(), static_cast<std::size_t>(most));
    if (out) std::copy_n(found.begin(), count, out);
    return static_cast<i32>(count);
}

i32 ContentPlan_GetLocationCount(i64 location) {
    const i32* rank = findBound(&ContentPlan::boostRanks, location);
    return rank ? *rank : 0;
}

bool ContentPlan_HasLocationPair(i64 location) { return ContentPlan_IsBound() && ContentPlan_Get().statChecks.contains(location); }

i32 ContentPlan_GetLocationCountB(i64 item) {
    const auto& counts = ContentPlan_Get().goal.startCounts;
    const auto found = counts.find(item);
    return ContentPlan_IsBound() && found != counts.end() ? found->second : 0;
}

i32 ContentPlan_GetItemBalance(i32 held, i64 item) { return std::max(0, held - ContentPlan_GetLocationCountB(item)); }

const PlanPickups* ContentPlan_FindTrackByKey(std::string_view trackId) { return findBound(&ContentPlan::pickups, trackId); }

const PlanPickups* ContentPlan_FindTrackByIndex(i32 encounter) {
    if (encounter < 0 || encounter >= PlanEncounter::Count) return nullptr;
    return ContentPlan_FindTrackByKey(ContentPlan_Get().encounters[static_cast<std::size_t>(encounter)].trackId);
}

bool ContentPlan_IsCharacterAvailable(const PlanRacers& racers, std::span<const i32, 16> unlocks, i32 racer) {
    if (racer < 0 || racer >= ids::CharacterCount) return false;
    if (!racers.present || racer == racers.startingRacer) return true;
    return unlocks[static_cast<std::size_t>(num(ids::toSlot(ids::CharacterId(racer))))] > 0;
}
