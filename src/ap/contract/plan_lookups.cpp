/*
 * Finds entries in the maps of the bound plan by pad, race mode, track id or encounter. The
 * returned spans and pointers refer to the plan's own data, so callers must not keep them longer
 * than the plan. A key that isn't in the map gives null or an empty span.
 */
#include "ap/contract/plan_lookups.h"

#include "ap/contract/seed.h"
#include "core/ids/character.h"

namespace {

template <class Map, class Key> const typename Map::mapped_type* findBound(Map ContentPlan::*table, const Key& key) {
    // Tested first, so that without a bound plan no map is read.
    if (!ContentPlan_IsBound()) return nullptr;
    const Map& map = ContentPlan_Get().*table;
    const auto found = map.find(key);
    return found == map.end() ? nullptr : &found->second;
}

}  // namespace

std::span<const i64> ContentPlan_GetLocationList(i64 pad) {
    const std::vector<i64>* const checks = findBound(&ContentPlan::padChecks, pad);
    return checks ? std::span<const i64>(*checks) : std::span<const i64>();
}

std::span<const i64> ContentPlan_GetRaceChecks(i64 pad, i32 mode) {
    // The mode becomes an index into `raceChecks`, so it must be 0, 1 or 2 before the cast.
    if (!ContentPlan_IsBound() || mode < 0 || mode > 2) return {};
    const auto& races = ContentPlan_Get().raceChecks[static_cast<std::size_t>(mode)];
    const auto found = races.find(pad);
    return found == races.end() ? std::span<const i64>() : std::span<const i64>(found->second);
}

const PlanPickups* ContentPlan_FindTrackByKey(std::string_view trackId) { return findBound(&ContentPlan::pickups, trackId); }

const PlanPickups* ContentPlan_FindTrackByIndex(i32 encounter) {
    if (encounter < 0 || encounter >= PlanEncounter::Count) return nullptr;
    return ContentPlan_FindTrackByKey(ContentPlan_Get().encounters[static_cast<std::size_t>(encounter)].trackId);
}
