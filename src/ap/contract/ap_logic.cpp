/*
 * Decides which checks a player can reach, from the items held and a table of logic terms that
 * refer to each other by index. `ApLogic_EvalNode` walks the terms recursively for one question,
 * and `ApLogic_FindBlockingNode` follows the same path to the term that is to blame.
 * `ApLogic_AnswerAll` instead fills a table for all terms and checks in two passes. A source whose
 * `answers` points to such a table gets its results from there without a walk, so the table must
 * be filled for the same items and logic.
 */
#include "ap/contract/ap_logic.h"

#include "core/ids/item.h"

#include <algorithm>
#include <map>
#include <span>
#include <tuple>

using namespace ids;

namespace {

i32 sumOf(const LogicSource& source, i64 first, int items) {
    i32 sum = 0;
    for (int i = 0; i < items; ++i) sum += ApLogic_CountItem(source, first + i);
    return sum;
}

// The list is a slice of the shared `itemIds`. An id that stands in it twice is counted twice.
i32 sumOf(const LogicSource& source, LogicItems list) {
    i32 sum = 0;
    for (i32 i = 0; i < list.count; ++i) sum += ApLogic_CountItem(source, source.logic.itemIds[std::size_t(list.first + i)]);
    return sum;
}
// Three copies of one item add 1 here, but 3 in `sumOf`.
i32 distinctOf(const LogicSource& source, LogicItems list) {
    i32 held = 0;
    for (i32 i = 0; i < list.count; ++i) held += ApLogic_CountItem(source, source.logic.itemIds[std::size_t(list.first + i)]) > 0;
    return held;
}

i32 familiesOf(const LogicSource& source) {  // number of `WinLogic::families` of which the player has at least one item
    return i32(std::ranges::count_if(source.logic.families, [&](LogicItems family) { return distinctOf(source, family) > 0; }));
}

// The selected racer counts as unlocked even without the item.
bool isUnlocked(const LogicSource& source, i32 racer) {
    return !source.racersAreItems || racer == source.selectedRacer || ApLogic_CountItem(source, Items::racer(RosterSlot(racer))) > 0;
}

// The item that brings boosts; the items with the next three ids bring the stats.
i64 boostItem(LogicSource::Boosts mode, i32 racer) {
    return mode == LogicSource::Boosts::PerRacer ? Items::capability(RosterSlot(racer), CapabilityChain::Boost) : Items::id(Items::SharedCapability0);
}

// A negative racer means that one passing racer is enough. A number from `CharacterCount` upwards
// fails without a test.
template <class Test> bool anyRacer(i32 racer, Test test) {
    if (racer >= 0) return racer < CharacterCount && test(racer);
    for (i32 slot = 0; slot < CharacterCount; ++slot)
        if (test(slot)) return true;
    return false;
}

bool hasStats(const LogicSource& source, i32 racer, i32 mode) {
    // The mode comes from the term, not from `source.boosts`, so a term can ask for stats of one
    // racer while boosts are counted in another way.
    const i64 first = boostItem(static_cast<LogicSource::Boosts>(mode), racer) + 1;
    for (int stat = 0; stat < 3; ++stat)
        if (ApLogic_CountItem(source, first + stat) <= 0) return false;
    return true;
}

// For a group, `a` is the first place in `children` and `b` the number of parts.
std::span<const i32> partsOf(const WinLogic& logic, const LogicTerm& group) { return {logic.children.data() + group.a, std::size_t(group.b)}; }

// Evaluates one term on its own. False for terms that depend on other terms.
bool leafHolds(const LogicSource& source, const LogicTerm& term) {
    switch (term.kind) {
    case LogicTerm::Never:
    case LogicTerm::All:
    case LogicTerm::Any:
    case LogicTerm::Reference: return false;
    case LogicTerm::Always: return true;
    // A negative need is raised to 0. The count for an unknown kind is -1, so such a requirement
    // fails even with a need of 0.
    case LogicTerm::Requirement: return ApLogic_CountByKind(source, term.a, term.c) >= std::max(term.b, 0);
    // Adds four ids from the red token on; the fifth, which `AllTokens` includes, is left out.
    case LogicTerm::TokensButPurple: return sumOf(source, Items::id(Items::RedToken), 4) >= term.a;
    case LogicTerm::ItemSum: return sumOf(source, {term.b, term.c}) >= term.a;
    case LogicTerm::ItemsDistinct: return distinctOf(source, {term.b, term.c}) >= term.a;
    case LogicTerm::Capability: return ApLogic_CharacterRequirement(source, term.a, term.b);
    case LogicTerm::Bosses: return source.bossWins() >= term.a;
    case LogicTerm::Families: return familiesOf(source) >= term.a;
    case LogicTerm::CapabilityStats:
        if (term.c == 0) return ApLogic_CharacterRequirement(source, term.a, term.b);
        // One racer must meet both conditions. If the first has the boosts and the second the
        // stats of its own chain, neither passes.
        return anyRacer(term.b, [&](i32 racer) { return ApLogic_CharacterRequirement(source, term.a, racer) && hasStats(source, racer, term.c); });
    }
    return false;
}

}  // namespace

i32 ApLogic_CountItem(const LogicSource& source, i64 item) {
    i32 count = source.held(item);
    if (source.startItemsCounted) return count;
    // The binary search needs `start` in ascending order of items. It stops at the first entry
    // that isn't smaller, which may be another item, so the next line compares the ids.
    const auto start = std::ranges::lower_bound(source.logic.start, item, {}, &LogicStartItem::item);
    return start != source.logic.start.end() && start->item == item ? count + start->count : count;
}

i32 ApLogic_CountByKind(const LogicSource& source, i32 kind, i32 colour) {
    switch (kind) {
    case RequirementKind::Trophies: return ApLogic_CountItem(source, Items::id(Items::Trophy));
    case RequirementKind::Keys: return ApLogic_CountItem(source, Items::id(Items::Key));
    case RequirementKind::TokenColour: return ApLogic_CountItem(source, Items::id(Items::RedToken + colour));
    // A negative tier counts as the lowest one, whereas the token and gem colours are added
    // unchanged.
    case RequirementKind::RelicTier: return ApLogic_CountItem(source, Items::id(Items::SapphireRelic + std::max(colour, 0)));
    case RequirementKind::GemColour: return ApLogic_CountItem(source, Items::id(Items::RedGem + colour));
    case RequirementKind::AllTokens: return sumOf(source, Items::id(Items::RedToken), 5);
    case RequirementKind::AllRelics: return sumOf(source, Items::id(Items::SapphireRelic), 3);
    case RequirementKind::AllGems: return sumOf(source, Items::id(Items::RedGem), 5);
    default: return -1;
    }
}

bool ApLogic_CharacterRequirement(const LogicSource& source, i32 boosts, i32 racer) {
    return anyRacer(racer, [&](i32 slot) {
        // With no boosts needed, or in the `Free` mode, being unlocked is enough.
        const bool free = boosts <= 0 || source.boosts == LogicSource::Boosts::Free;
        return isUnlocked(source, slot) && (free || ApLogic_CountItem(source, boostItem(source.boosts, slot)) >= boosts);
    });
}

bool ApLogic_EvalNode(const LogicSource& source, i32 index, int depth) {
    const WinLogic& logic = source.logic;
    // References can lead from rule to rule, so the depth limit also ends a circle of them. Too
    // deep or outside the table counts as not met.
    if (depth > MostLogicDepth || index < 0 || std::size_t(index) >= logic.terms.size()) return false;
    if (source.answers) return source.answers->missing[std::size_t(index)] < 0;
    const LogicTerm& term = logic.terms[std::size_t(index)];
    const auto holds = [&](i32 part) { return ApLogic_EvalNode(source, part, depth + 1); };
    switch (term.kind) {
    // Without parts, `All` holds and `Any` doesn't.
    case LogicTerm::All: return std::ranges::all_of(partsOf(logic, term), holds);
    case LogicTerm::Any: return std::ranges::any_of(partsOf(logic, term), holds);
    case LogicTerm::Reference: {
        const LogicCheck& check = logic.checks[std::size_t(term.b)];
        // A check needs its region as well as its own rule.
        return holds(logic.regionRules[std::size_t(check.region)]) && holds(check.rule);
    }
    default: return leafHolds(source, term);
    }
}

i32 ApLogic_FindBlockingNode(const LogicSource& source, i32 index, int depth) {
    const WinLogic& logic = source.logic;
    if (ApLogic_EvalNode(source, index, depth)) return -1;
    // -1 would mean that the term holds, so a negative index is reported as 0.
    if (depth > MostLogicDepth || index < 0 || std::size_t(index) >= logic.terms.size()) return std::max(index, 0);
    if (source.answers) return source.answers->missing[std::size_t(index)];
    const LogicTerm& term = logic.terms[std::size_t(index)];
    const auto holds = [&](i32 part) { return ApLogic_EvalNode(source, part, depth + 1); };
    // `All` has just failed with the same depth for its parts, so at least one part fails and the
    // search result can be dereferenced.
    if (term.kind == LogicTerm::All) return ApLogic_FindBlockingNode(source, *std::ranges::find_if_not(partsOf(logic, term), holds), depth + 1);
    // In an `Any` no single part is to blame, so the group itself is reported, as a leaf is.
    if (term.kind != LogicTerm::Reference) return index;
    const LogicCheck& check = logic.checks[std::size_t(term.b)];
    const i32 region = logic.regionRules[std::size_t(check.region)];
    return ApLogic_FindBlockingNode(source, holds(region) ? check.rule : region, depth + 1);
}

void ApLogic_AnswerAll(const LogicSource& asked, LogicAnswers& answers) {
    const WinLogic& logic = asked.logic;
    // Items with an offset below `TallyCount` are counted here once, not again for every term.
    std::array<i32, Items::TallyCount> counts;
    for (int i = 0; i < Items::TallyCount; ++i) counts[std::size_t(i)] = ApLogic_CountItem(asked, Items::id(i));
    LogicSource source = asked;
    // `counts` already includes the start items. With 2 held and 1 from the start it has 3, and
    // without this flag `ApLogic_CountItem` would make that 4.
    source.startItemsCounted = true;
    source.held = [&](i64 item) {
        const i64 place = item - Items::id(0);
        // Other ids are counted through `asked`, which adds their start items too, so both
        // branches give full counts.
        return place >= 0 && place < Items::TallyCount ? counts[std::size_t(place)] : ApLogic_CountItem(asked, item);
    };

    // Old values may remain after the resize, but the first pass writes each term before a later
    // one reads it.
    answers.missing.resize(logic.terms.size());
    answers.reachable.resize(logic.checks.size());
    const auto missingFor = [&](i32 term) { return answers.missing[std::size_t(term)]; };
    const auto holds = [&](i32 term) { return missingFor(term) < 0; };
    const auto missingForCheck = [&](const LogicCheck& check) {
        const i32 region = logic.regionRules[std::size_t(check.region)];
        return missingFor(holds(region) ? check.rule : region);
    };
    const auto missingOf = [&](std::span<const i32> parts) {
        const auto first = std::ranges::find_if_not(parts, holds);
        return first == parts.end() ? -1 : missingFor(*first);
    };

    // Terms about families and racers are slow and often repeat, so their results are cached.
    const i32 families = familiesOf(source);
    // The key is boosts, racer and stats mode. A `Capability` term uses mode 0, because a
    // `CapabilityStats` term with mode 0 makes the same test and can share the entry.
    std::map<std::tuple<i32, i32, i32>, bool> racers;
    const auto leaf = [&](const LogicTerm& term) {
        if (term.kind == LogicTerm::Families) return families >= term.a;
        if (term.kind != LogicTerm::Capability && term.kind != LogicTerm::CapabilityStats) return leafHolds(source, term);
        const auto [known, isNew] = racers.try_emplace({term.a, term.b, term.kind == LogicTerm::Capability ? 0 : term.c});
        if (isNew) known->second = leafHolds(source, term);
        return known->second;
    };

    // Each term comes after its operands. The first pass answers all terms without references, the second one the references and the terms that use them.
    for (const bool first : {true, false})
        for (std::size_t i = 0; i < logic.terms.size(); ++i) {
            // `All` passes on the culprit of its first failing part, while `Any` names itself. If
            // leaf 0 fails, an `All` at 1 over it stores 0, but an `Any` at 2 over it stores 2.
            // Leaves don't depend on references, so the second pass leaves them alone.
            const LogicTerm& term = logic.terms[i];
            if (term.kind == LogicTerm::All)
                answers.missing[i] = missingOf(partsOf(logic, term));
            else if (term.kind == LogicTerm::Any)
                answers.missing[i] = std::ranges::any_of(partsOf(logic, term), holds) ? -1 : i32(i);
            else if (term.kind == LogicTerm::Reference)
                answers.missing[i] = first ? i32(i) : missingForCheck(logic.checks[std::size_t(term.b)]);
            else if (first)
                answers.missing[i] = leaf(term) ? -1 : i32(i);
        }
    // This has to wait for the second pass, since until then each reference counts as missing.
    for (std::size_t i = 0; i < logic.checks.size(); ++i) answers.reachable[i] = missingForCheck(logic.checks[i]) < 0;
}
