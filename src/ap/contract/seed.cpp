#include "ap/contract/seed_state.h"

#include "core/log.h"

#include <algorithm>

SeedStatus g_seedStatus;
SeedState g_seed;

static constexpr std::size_t LongestReason = 159;
static constexpr i32 FirstBossCup = 1000;

const SlotOptions& ContentPlan_Options() { return g_seed.options; }
const ContentPlan& ContentPlan_Get() { return g_seed.plan; }
const std::string& ContentPlan_GetRefusalText() { return g_seed.refusalText; }
u32 ContentPlan_GetApplyGeneration() { return g_seed.applyGeneration; }

const PlanPad* ContentPlan_GetTrackRecord(i32 pad) {
    if (!ContentPlan_IsBound()) return nullptr;
    if (pad >= FirstBossCup && pad < FirstBossCup + ContentPlan::BossCups) {
        const PlanPad& cup = g_seed.plan.bossCups[static_cast<std::size_t>(pad - FirstBossCup)];
        return cup.hasEntry ? &cup : nullptr;
    }
    const auto& pads = g_seed.plan.pads;
    const auto found = std::find_if(pads.begin(), pads.end(), [pad](const PlanPad& one) { return one.physical == pad; });
    return found == pads.end() ? nullptr : &*found;
}

const PlanPackage* ContentPlan_GetEntryRecord(i32 package) {
    const bool isThere = ContentPlan_IsBound() && package >= 0 && static_cast<std::size_t>(package) < g_seed.plan.packages.size();
    return isThere ? &g_seed.plan.packages[static_cast<std::size_t>(package)] : nullptr;
}

void ContentPlan_ReportRejection(const std::string& reason) {
    g_seedStatus.isRejected = true;
    g_seed.refusalText = reason.substr(0, LongestReason);
    ApLog_Print("[AP CFG] *** seed rejected: %s ***\n", g_seed.refusalText.c_str());
}
