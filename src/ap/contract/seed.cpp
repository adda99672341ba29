/*
 * Holds the loaded seed with its status and answers questions about both. Most parts are handed
 * out through `ofSeed`, so callers get an empty part instead of leftovers while no seed is loaded.
 * Lookups of a single pad or package also need a bound plan, and the pointers they return lead
 * into `g_seed`. The goal questions compare the Gems a player holds with the plan's colour mask
 * and count.
 */
#include "ap/contract/seed_state.h"

#include "core/ids/pad_number.h"
#include "core/log.h"
#include "game/asks/race_field.h"

#include <algorithm>

SeedStatus g_seedStatus;
SeedState g_seed;

static constexpr std::size_t LongestReason = 159;

// Returns an empty part if no seed is loaded. After a refusal, parts of the refused seed may still be in memory.
template <class Part> static const Part& ofSeed(const Part& part) {
    // A static object, because a reference to it is returned. There is one for each type of part.
    static const Part s_none{};
    return ContentPlan_IsSeedLoaded() ? part : s_none;
}
const SlotOptions& ContentPlan_Options() { return ofSeed(g_seed.options); }
const ContentPlan& ContentPlan_Get() { return ofSeed(g_seed.plan); }
const TrapIdentities& ContentPlan_Traps() { return ofSeed(g_seed.traps); }
const WinLogic& ContentPlan_Logic() { return ofSeed(g_seed.logic); }
const HitCharacterOptions* ContentPlan_GetHitCharacterOptions() { return ofSeed(g_seed.hits).present ? &g_seed.hits : nullptr; }
const std::string& ContentPlan_GetRefusalText() { return g_seed.refusalText; }
u32 ContentPlan_GetApplyGeneration() { return g_seed.applyGeneration; }

const PlanPad* ContentPlan_GetTrackRecord(i32 pad) {
    if (!ContentPlan_IsBound()) return nullptr;
    // Cups against bosses are not in `pads`; the distance from Garage0 is their index. Garage0 + 2
    // reads `bossCups[2]`, and a cup without an entry gives null.
    if (pad >= ids::PadNumber::Garage0 && pad < ids::PadNumber::Garage0 + ContentPlan::BossCups) {
        const PlanPad& cup = g_seed.plan.bossCups[static_cast<std::size_t>(pad - ids::PadNumber::Garage0)];
        return cup.hasEntry ? &cup : nullptr;
    }
    const auto& pads = g_seed.plan.pads;
    // Pads are matched by their own number, not by their place in the list. The pointer must not
    // be kept across `SlotData_Apply`, which replaces the plan.
    const auto found = std::find_if(pads.begin(), pads.end(), [pad](const PlanPad& one) { return one.physical == pad; });
    return found == pads.end() ? nullptr : &*found;
}

const PlanPackage* ContentPlan_GetEntryRecord(i32 package) {
    const bool isThere = ContentPlan_IsBound() && package >= 0 && static_cast<std::size_t>(package) < g_seed.plan.packages.size();
    return isThere ? &g_seed.plan.packages[static_cast<std::size_t>(package)] : nullptr;
}

static i32 destinationOf(const PlanPad& pad) {  // -1: the pad is empty, or leads to a custom track or to a cup that is no Gem Cup
    if (!pad.hasEntry) return -1;
    // A `gemPad` of 0 means no Gem Cup, so it must become -1 and not destination 0, which would
    // pass the `>= 0` test in `ContentPlan_MapPad`.
    if (pad.isCup) return pad.gemPad ? pad.gemPad : -1;
    return pad.vortex ? ids::PadNumber::Vortex : pad.retailId;
}

i32 ContentPlan_MapPad(i32 pad) {
    for (const PlanPad& one : ContentPlan_Get().pads)
        if (one.physical == pad && destinationOf(one) >= 0) return destinationOf(one);
    return pad;
}

// The inverse of `ContentPlan_MapPad`: if pad 3 leads to level 7, this turns 7 back into 3. The
// test for `destination >= 0` keeps -1 from matching the first empty pad, whose destination is -1
// as well.
i32 ContentPlan_UnmapPad(i32 destination) {
    for (const PlanPad& one : ContentPlan_Get().pads)
        if (destination >= 0 && destinationOf(one) == destination) return one.physical;
    return destination;
}

i32 ContentPlan_CountGoalKindsMet(const GemCounts& held) {
    i32 count = 0;
    // A colour counts once, however many of its Gems are held, and only if its bit is in the mask.
    // With mask 5 (red and blue) and 2 red, 4 green and 1 yellow held, the result is 1.
    for (std::size_t colour = 0; colour < held.size(); ++colour) count += held[colour] > 0 && ContentPlan_Get().goal.gemMask >> colour & 1;
    return ContentPlan_IsBound() ? count : 0;
}

bool ContentPlan_IsGoalCountMet(const GemCounts& held) {
    // A bound plan that asks for 0 colours is met at once, since 0 >= 0.
    return ContentPlan_IsBound() && ContentPlan_CountGoalKindsMet(held) >= ContentPlan_Get().goal.gemCount;
}

// Gives -1 if the final isn't in the plan, and also if Zyrox holds the seat himself, so a result
// from 0 up means a replaced opponent.
i32 ContentPlan_GetFinalRacer() {
    const PlanEncounter& final = ContentPlan_Get().encounters[PlanEncounter::ZyroxFinal];
    return final.present && final.seat != PlanRacers::Zyrox ? final.seat : -1;
}

void ContentPlan_ReportRejection(const std::string& reason) {
    // This flag alone makes `ContentPlan_IsActive` and `ContentPlan_IsBound` false. `schema` isn't
    // touched here.
    g_seedStatus.isRejected = true;
    g_seed.refusalText = reason.substr(0, LongestReason);
    ApLog_Print("[AP CFG] *** seed rejected: %s ***\n", g_seed.refusalText.c_str());
}
