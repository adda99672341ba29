// Fills `g_seedPlan`, the functions through which the session uses a seed.
#include "ap/contract/admission.h"
#include "ap/contract/seed_state.h"
#include "ap/contract/slot_data.h"
#include "ap/session/seed_plan.h"

// Copies what the session needs out of the plan, so the result stays usable after the seed is
// replaced. The guests keep their default values if the seed has no options for hit characters.
static SeedRules rules() {
    SeedRules rules;
    const ContentPlan& plan = ContentPlan_Get();
    if (const HitCharacterOptions* hits = ContentPlan_GetHitCharacterOptions())
        for (std::size_t guest = 0; guest < rules.guests.size(); ++guest)
            rules.guests[guest] = {.wins = hits->unlocks[guest].wins, .fallbackKeys = hits->unlocks[guest].fallbackKeys};
    for (const auto& hub : plan.shop.hubs)
        for (const PlanShopSlot& slot : hub) rules.shop.push_back({.location = slot.location, .price = slot.price});
    // Must come after the loop over the hubs, because a shop with at least one slot is also a
    // reason to bank Quenna.
    rules.banksQuenna = plan.goal.quennaCount > 0 || !rules.shop.empty();
    rules.zyroxIsGoal = ContentPlan_Options().goalZyrox == 1;
    rules.hintsPads = ContentPlan_Options().padApproachHints;
    return rules;
}

// The initializers must follow the order of the members in `SeedPlan`. The lambdas only adapt
// types, for example the number from `BindRoomToPlan` to a bool.
SeedPlan g_seedPlan = {
    .read = SlotData_Read,
    .apply = SlotData_Apply,
    .isRejected = ContentPlan_IsSeedRejected,
    .isActive = ContentPlan_IsActive,
    .isLoaded = ContentPlan_IsSeedLoaded,
    .refusalText = []() -> std::string { return ContentPlan_GetRefusalText(); },
    .refuse = [](const std::string& reason) { ContentPlan_RefuseSeed(reason.c_str()); },
    .bindRoom = [](const std::string& seed, i32 team, i32 slot,
                   std::span<const i64> locations) { return BindRoomToPlan(seed.c_str(), team, slot, locations) != 0; },
    .rules = rules,
    .setAside = SlotData_SetAside,
    .takeBack = SlotData_TakeBack,
};
