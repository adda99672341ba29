/*
 * Works out from a pad's plan and the player's items and checks which races are open, which are
 * done, and what to show as requirements. Nothing is remembered between calls: each answer asks
 * `held` and `isChecked` anew. Access depends first on the pad's Keys and rule, then on the pad's
 * first race, and last on the rule for the second stage. The rows use the same count as the access
 * test, so both see the same number of held items.
 */
#include "ap/contract/entry_progress.h"

#include "core/ids/item.h"
#include "core/ids/model.h"

#include <algorithm>
#include <bit>
#include <span>

using namespace ids;

namespace {

constexpr i32 Families = Items::Key + 1;

// A rule that isn't present counts as met.
bool isMet(const PlanPad::Rule& rule, const ProgressSource& source) { return !rule.present || ApProgress_CountForRule(rule, source) >= rule.count; }

i32 iconOf(u32 families) {
    // The lowest family in the set decides the icon: a rule for relics and Gems shows a relic. An
    // empty set gives 32, and so a Key.
    const i32 first = std::countr_zero(families);
    if (first >= Items::Key) return Model::Key;
    return first >= Items::RedGem ? Model::Gem : first >= Items::RedToken ? Model::Token : first >= Items::SapphireRelic ? Model::Relic : Model::Trophy;
}

i32 placeOf(const PlanPad& pad, i32 mode) {
    // Only the first `modeCount` entries are in use; the rest must not be searched.
    const std::span modes = std::span(pad.modes).first(static_cast<std::size_t>(pad.modeCount));
    const auto found = std::ranges::find(modes, mode);
    return found == modes.end() ? -1 : static_cast<i32>(found - modes.begin());
}

bool allChecked(std::span<const i64> locations, const ProgressSource& source) {
    // Location 0 means that the pad has no such check, which counts as done here. An empty list is
    // done too.
    return std::ranges::all_of(locations, [&](i64 location) { return location == 0 || source.isChecked(location); });
}

}  // namespace

bool ApEntry_FirstModeChecked(const PlanPad& pad, const ProgressSource& source) {
    // Unlike in `allChecked`, location 0 counts as not checked, since here a real win is needed.
    const auto isChecked = [&](i64 location) { return location != 0 && source.isChecked(location); };
    if (pad.vekFirst || pad.modes[0] == TrackMode::Trophy) return isChecked(pad.winLocation);  // `vekFirst`: a won VEK Challenge gives the Trophy Race's check
    if (pad.modes[0] == TrackMode::Token) return isChecked(pad.vekLocation);
    const bool hasTiers = pad.relicTiers != std::array<i64, 3>{};  // without checks for its relics, the Relic Race doesn't hold back the pad's other races
    // One relic of any tier is enough.
    return !hasTiers || std::ranges::any_of(pad.relicTiers, isChecked);
}

bool ApEntry_IsModeAccessible(const PlanPad& pad, i32 mode, const ProgressSource& source) {
    if (!pad.hasEntry || !isMet(pad.rule, source) || source.held(Items::id(Items::Key)) < pad.keys) return false;
    // Pads without modes, such as cups, are open once the pad's own rule and Keys allow it,
    // whatever `mode` is.
    if (pad.modeCount == 0) return true;
    const i32 place = placeOf(pad, mode);
    // A third race depends on the first one, not on the second. A race that the pad doesn't have
    // is never accessible.
    if (place < 0 || (place > 0 && !ApEntry_FirstModeChecked(pad, source))) return false;
    return pad.modeStage[static_cast<std::size_t>(place)] < 2 || isMet(pad.secondStageRule, source);
}

bool ApEntry_ModeDone(const PlanPad& pad, i32 mode, const ProgressSource& source) {
    if (pad.isCup) return allChecked(std::array{pad.winLocation, pad.sweepLocation}, source);
    if (pad.crystalTarget) return allChecked(pad.crystalLocations, source) && allChecked(std::array{pad.crystalLocation}, source);
    if (mode == TrackMode::Relic) return allChecked(pad.relicTiers, source) && allChecked(std::array{pad.perfectLocation}, source);
    // On a `vekFirst` pad, the VEK Challenge is done only if the Trophy Race's win and podium
    // checks are done as well as its own win and letters.
    const bool isTrophyRace = mode == TrackMode::Trophy || pad.vekFirst;
    if (isTrophyRace && !(allChecked(std::array{pad.winLocation}, source) && allChecked(pad.podiumLocations, source))) return false;
    return mode != TrackMode::Token || (allChecked(std::array{pad.vekLocation}, source) && allChecked(pad.letterLocations, source));
}

i32 ApProgress_CountForRule(const PlanPad::Rule& rule, const ProgressSource& source) {
    i32 count = 0;
    for (i32 family = 0; family < Families; ++family) {
        if (!(rule.families >> family & 1)) continue;
        const i32 held = source.held(Items::id(family));
        // With three copies from one family and one from another, the count is 4, or 2 if
        // `distinct` is set.
        count += rule.distinct ? held > 0 : held;
    }
    return count;
}
i32 ApProgress_CountForRequirement(i32 kind, i32 index, const ProgressSource& source) {
    struct Group {
        i32 first, count;
        bool oneOfThem;  // true: `index` picks one item of the group, and -1 counts all; false: all items count
    };
    // Indexed by `kind`, so the rows must keep the order of RequirementKind, and a new kind needs
    // its row at the same place. The first row has no items and always gives 0.
    static constexpr Group groups[] = {{Items::Trophy, 0, false},   {Items::Trophy, 1, false},        {Items::Key, 1, false},
                                       {Items::RedToken, 5, true},  {Items::SapphireRelic, 3, true},  {Items::RedGem, 5, true},
                                       {Items::RedToken, 5, false}, {Items::SapphireRelic, 3, false}, {Items::RedGem, 5, false}};
    if (kind < 0 || kind > RequirementKind::AllGems) return 0;
    const Group& group = groups[kind];
    // For the row of five tokens, index 2 asks for the third colour, 5 gives 0, and -1 goes on to
    // the sum of all five.
    if (group.oneOfThem && index >= 0) return index < group.count ? source.held(Items::id(group.first + index)) : 0;
    i32 sum = 0;
    for (i32 i = 0; i < group.count; ++i) sum += source.held(Items::id(group.first + i));
    return sum;
}

RequirementRows ApTracker_RequirementRows(const PlanPad& pad, i32 mode, const ProgressSource& source) {
    RequirementRows shown;
    // `rows` has three places, just enough for the Keys and the two rules below, and `add` doesn't
    // check for room. A fourth kind of row needs a larger array.
    const auto add = [&](i32 icon, i32 held, i32 needed) { shown.rows[static_cast<std::size_t>(shown.count++)] = {icon, held, needed}; };
    if (pad.keys) add(Model::Key, source.held(Items::id(Items::Key)), pad.keys);
    if (pad.rule.present) add(iconOf(pad.rule.families), ApProgress_CountForRule(pad.rule, source), pad.rule.count);
    const i32 place = placeOf(pad, mode);
    // The second rule is shown only for a race of stage 2, so the rows can differ between races of
    // one pad.
    if (place >= 0 && pad.modeStage[static_cast<std::size_t>(place)] == 2 && pad.secondStageRule.present)
        add(iconOf(pad.secondStageRule.families), ApProgress_CountForRule(pad.secondStageRule, source), pad.secondStageRule.count);
    return shown;
}
