/*
 * Turns the nested JSON terms of a seed's logic into flat lists. `parse` finds the form for a
 * term's tag, checks the number of operands and calls the reader, which checks the values and ends
 * in `add`. Terms refer to each other by index, and groups and item lists by a start and a count
 * in the shared `children` and `itemIds`. Operands are added before their group, so a group's
 * children have lower indices than the group itself. A refusal midway leaves the lists partly
 * filled.
 */
#include "ap/contract/logic_terms.h"

#include "core/ids/item.h"

#include <algorithm>

namespace RequirementKind = ids::RequirementKind;

namespace {

// Parsing recurses once for each level of nesting, so this bound also limits how much stack a seed
// can use.
constexpr int DeepestTerm = 40;
constexpr std::size_t AnyNumber = SIZE_MAX;

i32 integer(const Json& value, i32 lowest, i32 highest, const char* sentence) {
    i64 number = 0;
    ContentPlan_Require(ContentPlan_ReadIntInRange(value, lowest, highest, number), sentence);
    return static_cast<i32>(number);
}

// Unlike `integer`, this names the tag in its message, so one reader can serve several tags. The
// text is put together only on failure.
i32 count(const Json& value, const std::string& tag) {
    i64 number = 0;
    if (!ContentPlan_ReadIntInRange(value, 0, INT32_MAX, number)) throw Refusal(tag + " count is not a non-negative integer");
    return static_cast<i32>(number);
}

}  // namespace

// The two numbers are the fewest and most operands, not counting the tag: "req" with 3 means an
// array of four. The readers index `term` without further checks, so these limits must cover every
// element they read.
const TermParser::Form TermParser::Forms[] = {
    {"all", 0, AnyNumber, &TermParser::parseGroup}, {"any", 0, AnyNumber, &TermParser::parseGroup},
    {"req", 3, 3, &TermParser::parseRequirement},   {"tokens_no_purple", 1, 1, &TermParser::parseCount},
    {"bosses", 1, 1, &TermParser::parseCount},      {"families", 1, 1, &TermParser::parseCount},
    {"items", 3, 3, &TermParser::parseItems},       {"cap", 2, 3, &TermParser::parseCapability},
    {"ref", 1, 1, &TermParser::parseReference},
};

// Returns the new term's index, by which groups refer to it. What a, b and c mean depends on the
// kind.
i32 TermParser::add(LogicTerm::Kind kind, i32 a, i32 b, i32 c) {
    ContentPlan_Require(m_logic.terms.size() < WinLogic::MostTerms, "too many terms for this client");
    m_logic.terms.push_back({kind, a, b, c});
    return static_cast<i32>(m_logic.terms.size()) - 1;
}

i32 TermParser::parse(const Json& term, int depth) {
    ContentPlan_Require(depth <= DeepestTerm, "term nested too deeply");
    if (term.is_boolean()) return add(term.get<bool>() ? LogicTerm::Always : LogicTerm::Never);
    ContentPlan_Require(term.is_array() && !term.empty() && term[0].is_string(), "term is not true, false or a tagged array");

    const std::string& tag = term[0].get_ref<const std::string&>();
    const auto form = std::ranges::find(Forms, tag, &Form::tag);
    if (form == std::end(Forms)) throw Refusal("unknown term tag \"" + tag + "\"");
    const std::size_t operands = term.size() - 1;
    // This must come before the call: reading past the end of a const JSON array is undefined.
    if (operands < form->fewest || operands > form->most) throw Refusal(tag + " has wrong arity");
    return (this->*form->reader)(term, tag, depth);
}

// Operands are collected locally first, because nested groups append to `children` while they are
// parsed, and each group needs an unbroken run. For ["all", true, ["any", false, true]], the inner
// group stores children 1, 2 and becomes term 3 with start 0. The outer one then appends 0, 3 and
// becomes term 4 with start 2 and count 2. A group without operands is accepted and has count 0.
i32 TermParser::parseGroup(const Json& term, const std::string& tag, int depth) {
    std::vector<i32> operands;
    for (std::size_t i = 1; i < term.size(); ++i) operands.push_back(parse(term[i], depth + 1));
    ContentPlan_Require(m_logic.children.size() + operands.size() <= WinLogic::MostChildren, "too many terms for this client");
    const i32 first = static_cast<i32>(m_logic.children.size());
    m_logic.children.insert(m_logic.children.end(), operands.begin(), operands.end());
    return add(tag == "all" ? LogicTerm::All : LogicTerm::Any, first, static_cast<i32>(operands.size()));
}

i32 TermParser::parseRequirement(const Json& term, const std::string&, int) {
    const i32 kind = integer(term[1], RequirementKind::Trophies, RequirementKind::AllGems, "req type is not an integer 1..8");
    const i32 needed = integer(term[2], 0, INT32_MAX, "req count is not a non-negative integer");
    // The range is the widest that some kind allows. The next two checks narrow it: a relic tier
    // ends at 2, and token and gem colours can't be -1.
    const i32 colour = integer(term[3], -1, 4, "req colour is not an integer -1..4");
    ContentPlan_Require(kind != RequirementKind::RelicTier || colour <= 2, "req type 4 tier is not -1..2");
    if ((kind == RequirementKind::TokenColour || kind == RequirementKind::GemColour) && colour < 0)
        throw Refusal("req type " + std::to_string(kind) + " has colour -1");
    return add(LogicTerm::Requirement, kind, needed, colour);
}

i32 TermParser::parseCount(const Json& term, const std::string& tag, int) {
    // TokensButPurple is what remains after the other two tags, so a new tag given this reader
    // needs a case here.
    return add(tag == "bosses" ? LogicTerm::Bosses : tag == "families" ? LogicTerm::Families : LogicTerm::TokensButPurple, count(term[1], tag));
}

i32 TermParser::parseItems(const Json& term, const std::string& tag, int) {
    const bool sum = term[1] == "sum";
    ContentPlan_Require(sum || term[1] == "distinct", "items mode is not \"sum\" or \"distinct\"");
    const i32 needed = count(term[2], tag);
    const Json& ids = term[3];
    ContentPlan_Require(ids.is_array() && !ids.empty(), "items id list is not a non-empty array");
    // Checked before the ids are appended, so the shared list never grows past its limit.
    ContentPlan_Require(m_logic.itemIds.size() + ids.size() <= WinLogic::MostItemIds, "too many item ids for this client");

    const std::size_t first = m_logic.itemIds.size();
    for (const Json& id : ids) m_logic.itemIds.push_back(integer(id, 1, INT32_MAX, "items id is not a positive integer"));
    // A copy is sorted, so the stored ids keep the seed's order. For 7, 3, 7 the copy becomes 3,
    // 7, 7, and the equal neighbours show the duplicate.
    std::vector<i32> sorted(m_logic.itemIds.begin() + static_cast<std::ptrdiff_t>(first), m_logic.itemIds.end());
    std::ranges::sort(sorted);
    ContentPlan_Require(std::ranges::adjacent_find(sorted) == sorted.end(), "items id list has a duplicate");
    return add(sum ? LogicTerm::ItemSum : LogicTerm::ItemsDistinct, needed, static_cast<i32>(first), static_cast<i32>(ids.size()));
}

i32 TermParser::parseCapability(const Json& term, const std::string&, int) {
    const i32 boosts = integer(term[1], 0, 3, "cap boost is not an integer 0..3");
    const i32 racer = integer(term[2], -1, 15, "cap racer is not an integer -1..15");
    // Size 3 is the tag and two operands. The longer form needs version 2, so `m_logic.version`
    // must be set before terms are parsed.
    if (term.size() == 3) return add(LogicTerm::Capability, boosts, racer);
    ContentPlan_Require(m_logic.version >= 2, "cap stats requires version 2");
    return add(LogicTerm::CapabilityStats, boosts, racer, integer(term[3], 0, 2, "cap stats mode is not an integer 0..2"));
}

i32 TermParser::parseReference(const Json& term, const std::string&, int) {
    // Only the number's range is checked here, not whether such a location exists. The second
    // value is stored as -1.
    return add(LogicTerm::Reference, integer(term[1], 1, INT32_MAX, "ref location is not a positive integer"), -1);
}
