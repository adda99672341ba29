/*
 * Finds out what keeps a pad closed and puts it into words. `ApTracker_WhatIsMissing` tests the
 * requirements in a fixed order and returns the first unmet one as a PadPrompt.
 * `ApTracker_FormatRequirement` turns a prompt into text, with current counts where the pad has a
 * rule for them, otherwise with a fixed phrase. `ApTracker_StageText` describes the second stage
 * on its own. No state is kept here: counts are read again on each call, so callers must ask again
 * after progress changes.
 */
#include "ap/runtime/requirement_text.h"

#include "ap/contract/entry_progress.h"
#include "ap/contract/item_groups.h"
#include "ap/contract/plan_pad.h"
#include "ap/runtime/entry_state.h"
#include "ap/runtime/race_entry.h"
#include "ap/runtime/received_items.h"
#include "ap/runtime/seed_garages.h"
#include "core/ids/item.h"
#include "core/ids/level.h"
#include "core/ids/pad_number.h"

#include <algorithm>
#include <bit>

using namespace ids;

namespace {
// The index is the bit number in `families`, so the order must not change.
constexpr const char* FamilyNames[] = {"Trophy",          "Sapphire Relic", "Gold Relic",       "Platinum Relic",   "Red VEK Token",
                                       "Green VEK Token", "Blue VEK Token", "Yellow VEK Token", "Purple VEK Token", "Red Gem",
                                       "Green Gem",       "Blue Gem",       "Yellow Gem",       "Purple Gem",       "Key"};
// The index is the PadPrompt value: a new prompt needs its phrase at the same position. These are
// the fallbacks for when `textOf` returns nothing.
constexpr const char* Prompts[] = {"",
                                   "NEEDS HUB KEYS",
                                   "PAD LOCKED",
                                   "NEEDS RACER",
                                   "WIN TROPHY RACE FIRST",
                                   "SECOND REQUIREMENT",
                                   "INSTALL CONTENT IN OPTIONS",
                                   "COMPLETE",
                                   "CLOSED",
                                   "BOSS LOCKED",
                                   "FINISH VEK CHALLENGE FIRST"};

// `end` is exclusive: first 1 and end 4 give 16 - 2 = 14, which is bits 1, 2 and 3.
constexpr u32 bitsOf(ItemGroup group) { return (1u << group.end) - (1u << group.first); }

std::string setName(u32 families, i32 count) {
    if (families == 1u << Items::Trophy) return count == 1 ? "Trophy" : "Trophies";
    if (std::popcount(families) == 1) return std::string(FamilyNames[std::countr_zero(families)]) + (count == 1 ? "" : "s");
    // True if no bit lies outside the group, so Sapphire and Gold together already read "Any
    // Relic". A mixture of groups ends as "Items".
    if (!(families & ~bitsOf(Relics))) return "Any Relic";
    if (!(families & ~bitsOf(Tokens))) return "Any VEK Token";
    return families & ~bitsOf(Gems) ? "Items" : "Any Gem";
}

std::string progress(i32 held, u32 families, i32 count, bool distinct) {
    return std::to_string(held) + " OF " + Requirement_NameSet(families, count, distinct);
}
std::string progress(const PlanPad::Rule& rule) {
    // The empty text for an absent rule makes `ApTracker_FormatRequirement` fall back to its fixed
    // phrase.
    return rule.present ? progress(ApProgress_CountForRule(rule, ApEntry_Progress()), rule.families, rule.count, rule.distinct) : std::string();
}

i32 hubKeys(const PlanPad& pad) {
    constexpr i32 GemCupKeys = 2;
    // `pad.hub` is a level id; subtracting the first hub's id makes it an index. Pads from GemCup0
    // on don't use the table.
    const i32 hub = pad.physical >= PadNumber::GemCup0 ? GemCupKeys : Hubs[std::size_t(pad.hub - Hubs[0].level)].keysForTravel;
    // The stricter demand wins: a Gem Cup pad with `keys` 3 shows 3, and one with `keys` 0 shows
    // 2.
    return std::max(hub, pad.keys);
}

std::string firstRaceOf(const PlanPad& pad) {
    if (pad.vekFirst) return "PLACE FIRST IN VEK CHALLENGE";
    return pad.modes[0] == TrackMode::Token ? "WIN VEK CHALLENGE FIRST" : pad.modes[0] == TrackMode::Relic ? "EARN A RELIC FIRST" : "WIN TROPHY RACE FIRST";
}

std::string textOf(const PlanPad& pad, PadPrompt prompt) {
    switch (prompt) {
    case PadPrompt::HubKeys: return progress(ApItems_CountKeys(), 1u << Items::Key, hubKeys(pad), false);
    case PadPrompt::Items: return progress(pad.rule);
    case PadPrompt::SecondStage: return progress(pad.secondStageRule);
    case PadPrompt::Racer: return pad.racerLock < 0 ? "" : "NEEDS RACER " + std::string(RacerNames[std::size_t(pad.racerLock)]);
    case PadPrompt::FirstRace:
    // Both prompts share one text, because `firstRaceOf` looks at the pad itself and not at the
    // prompt.
    case PadPrompt::VekFirst: return firstRaceOf(pad);
    case PadPrompt::Boss: {
        const i32 hub = pad.hub - Hubs[0].level;
        return ApBoss_RequirementText(Hubs[std::size_t(hub)].bossIndex, Wording::Count);
    }
    default: return {};
    }
}
}  // namespace

std::string Requirement_NameSet(u32 families, i32 count, bool distinct) {
    return std::to_string(count) + ' ' + setName(families, count) + (distinct ? ", DIFFERENT COLOURS" : "");
}

std::string ApTracker_FormatRequirement(const PlanPad& pad, PadPrompt prompt) {
    std::string text = textOf(pad, prompt);
    return text.empty() ? Prompts[std::size_t(prompt)] : text;
}

// The order decides what the player is told when several things are missing: pad requirements come
// first, then the state of the chosen mode.
PadPrompt ApTracker_WhatIsMissing(const PlanPad& pad, i32 mode) {
    const ProgressSource& progress = ApEntry_Progress();
    if (!pad.hasEntry) return PadPrompt::Closed;
    if (ApItems_CountKeys() < pad.keys) return PadPrompt::HubKeys;
    if (pad.rule.present && ApProgress_CountForRule(pad.rule, progress) < pad.rule.count) return PadPrompt::Items;
    if (!ApEntry_HasRacer(pad)) return PadPrompt::Racer;
    if (!RaceEntry_HasTracks(pad)) return PadPrompt::Install;  // must come before `FirstRace`: without the track the first race can't be won
    if (ApEntry_IsModeAccessible(pad, mode, progress)) return PadPrompt::None;
    if (!ApEntry_FirstModeChecked(pad, progress)) return pad.vekFirst ? PadPrompt::VekFirst : PadPrompt::FirstRace;
    // The first race is done but the mode is still closed, so the second stage is what remains.
    return PadPrompt::SecondStage;
}

std::string ApTracker_StageText(const PlanPad& pad) {
    const PlanPad::Rule& rule = pad.secondStageRule;
    if (!pad.twoStage || !rule.present) return {};
    const i32 held = ApProgress_CountForRule(rule, ApEntry_Progress());
    const std::string set = Requirement_NameSet(rule.families, rule.count, rule.distinct);
    // `set` begins with the required count, so held 1 and a set of "3 Trophies" give "1/3
    // Trophies". Once the rule is met, the held count is left out.
    return held >= rule.count ? "Stage 2 done: " + set : "Stage 2: " + std::to_string(held) + '/' + set;
}
