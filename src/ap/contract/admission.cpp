/*
 * Drops, refuses or binds the plan of a seed, which sits with its room binding in the shared
 * `g_seed` while `g_seedStatus` holds the flags. Binding compares the room's locations with the
 * plan, then builds an identity text from the seed name, team, slot and plan. A requirement that
 * fails there ends in the catch of `BindRoomToPlan`, which refuses the seed and so clears the plan
 * too.
 */
#include "ap/contract/admission.h"

#include "ap/contract/plan_json.h"
#include "ap/contract/seed_state.h"
#include "core/digest.h"

#include <algorithm>
#include <cstring>

void ContentPlan_Clear() {
    g_seed.plan = {};
    g_seedStatus.hasPlan = g_seedStatus.isBound = false;
    // An empty identity means that no room was bound since the last clear, so clearing twice
    // raises the generation once.
    if (g_seed.binding.identity.empty()) return;
    ++g_seed.binding.generation;
    g_seed.binding.identity.clear();
}

void ContentPlan_RefuseSeed(const char* reason) {
    ContentPlan_Clear();
    g_seedStatus.schema = 0;
    ContentPlan_ReportRejection(reason && *reason ? reason : "seed refused at admission");
}

void ContentPlan_ReadVortexLaps(Json& track, i32& standaloneLaps, i32& relicLaps) {
    standaloneLaps = relicLaps = -1;
    if (const Json* laps = ContentPlan_Member(track, "standalone_laps")) {
        standaloneLaps = ContentPlan_ReadExactInteger(*laps, 2, 2);
        track.erase("standalone_laps");
    }
    if (const Json* laps = ContentPlan_Member(track, "relic_laps")) {
        // Without the first count `standaloneLaps` is still -1 here, so a relic count can't stand
        // alone.
        ContentPlan_Require(standaloneLaps >= 1, "relic_laps without standalone_laps");
        relicLaps = ContentPlan_ReadExactInteger(*laps, 3, 3);
        track.erase("relic_laps");
    }
}

// Sorts a copy, so the room may list its locations in any order. The plan's own list is compared
// as it is and must already be ascending.
static void requirePlanLocations(std::span<const i64> locations) {
    const std::vector<i64>& planned = g_seed.plan.locations;
    ContentPlan_Require(locations.size() == planned.size(), "room location count differs from content plan");
    std::vector<i64> sorted(locations.begin(), locations.end());
    std::ranges::sort(sorted);
    ContentPlan_Require(std::ranges::adjacent_find(sorted) == sorted.end(), "duplicate room location");
    ContentPlan_Require(sorted == planned, "room locations differ from content plan");
}

static void bindIdentity(std::string identity) {
    RoomBinding& binding = g_seed.binding;
    // The same room again keeps its generation and hash. After a clear the identity is empty, so
    // even the same room gets a new generation.
    if (identity == binding.identity) return;
    binding.hash = std::max<u64>(Fnv1a64(Bytes_Of(identity)), 1);  // 0 means that no room is bound
    ++binding.generation;
    binding.identity = std::move(identity);
}

int BindRoomToPlan(const char* seedName, i32 team, i32 slot, std::span<const i64> locations) {
    constexpr std::size_t LongestName = 1024;
    g_seedStatus.isBound = false;
    try {
        ContentPlan_Require(ContentPlan_IsActive(), "no parsed content plan to bind");
        const std::size_t length = seedName ? std::strlen(seedName) : 0;
        ContentPlan_Require(length > 0 && length <= LongestName && team >= 0 && slot >= 1, "missing room/slot identity");
        requirePlanLocations(locations);
        // Quoting the name as JSON keeps its quotes and commas apart from the separators: AB with
        // team 0 and slot 3 starts as ["AB",0,3, and then the plan follows. A name that isn't
        // valid UTF-8 makes `dump` throw, which refuses the seed.
        bindIdentity('[' + Json(seedName).dump() + ',' + std::to_string(team) + ',' + std::to_string(slot) + ',' + g_seed.plan.quotedText + ']');
        g_seedStatus.isBound = true;
        return 1;
    } catch (const std::exception& refusal) {
        const std::string reason = refusal.what();
        ContentPlan_RefuseSeed(reason.c_str());
        return 0;
    }
}

u64 ContentPlan_GetBindingGeneration() { return ContentPlan_IsBound() ? g_seed.binding.generation : 0; }
u64 ContentPlan_GetRoomIdentityHash() { return ContentPlan_IsBound() ? g_seed.binding.hash : 0; }
