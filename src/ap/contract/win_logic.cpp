// Reads a seed's logic.
#include "ap/contract/win_logic.h"

#include "ap/contract/logic_terms.h"
#include "ap/contract/plan_texts.h"

#include <algorithm>

namespace {

// Must keep the order of LogicCheckKind, whose values start at 1: addCheck takes the index plus 1,
// so "trophy" at 0 becomes 1 and "hint" at 10 becomes 11.
constexpr std::array<std::string_view, 11> KindNames{"trophy", "sapphire", "gold", "platinum", "vek", "boss", "gem", "crystal", "zyrox", "zyrox_final", "hint"};

// Fills the tables of one WinLogic, which it shares with its TermParser, and throws a Refusal at
// the first error. Nothing is rolled back then.
class BlockParser {
public:
    explicit BlockParser(WinLogic& logic) : m_logic(logic), m_terms(logic) {}

    // The order of steps matters. addCheck compares region numbers with the finished regionRules,
    // and resolveReferences looks checks up by location and stores their indexes, so it must run
    // after the sort, which would move them.
    void parse(const Json& block) {
        ContentPlan_Require(block.is_object(), "block is not an object");
        for (const Json& family : list(block, "families", "families is missing or not an array", WinLogic::MostFamilies, "too many families for this client"))
            addFamily(family);
        const Json& regions = list(block, "regions", "regions is missing or not an array", WinLogic::MostRegions, "too many regions for this client");
        for (std::size_t i = 0; i < regions.size(); ++i) m_logic.regionRules.push_back(term(regions[i], "region " + std::to_string(i)));
        for (const auto& [key, check] : members(block, "checks", "checks is missing or not an object", WinLogic::MostChecks, "too many checks for this client"))
            addCheck(key, check);
        for (const auto& [key, count] :
             members(block, "start", "start is missing or not an object", WinLogic::MostStartItems, "too many start items for this client"))
            addStartItem(key, count);
        std::ranges::sort(m_logic.checks, {}, &LogicCheck::location);
        std::ranges::sort(m_logic.start, {}, &LogicStartItem::item);
        resolveReferences();
    }

private:
    // Returns a reference into the block, not a copy. `most` itself is still allowed: 256 families
    // pass, 257 are refused.
    static const Json& list(const Json& block, const char* name, const char* missing, std::size_t most, const char* tooMany) {
        const Json* value = ContentPlan_Member(block, name);
        ContentPlan_Require(value && value->is_array(), missing);
        ContentPlan_Require(value->size() <= most, tooMany);
        return *value;
    }
    static const Json::object_t& members(const Json& block, const char* name, const char* missing, std::size_t most, const char* tooMany) {
        const Json* value = ContentPlan_Member(block, name);
        ContentPlan_Require(value && value->is_object(), missing);
        ContentPlan_Require(value->size() <= most, tooMany);
        return value->get_ref<const Json::object_t&>();
    }

    // All families share the table itemIds, and each is stored as a start and a length: the first
    // two families, with 3 and 2 ids, become {0, 3} and {3, 2}. An empty family is accepted with
    // length 0.
    void addFamily(const Json& family) {
        ContentPlan_Require(family.is_array(), "a family is not an array");
        ContentPlan_Require(m_logic.itemIds.size() + family.size() <= WinLogic::MostItemIds, "too many item ids for this client");
        m_logic.families.push_back({static_cast<i32>(m_logic.itemIds.size()), static_cast<i32>(family.size())});
        for (const Json& id : family) {
            i64 item = 0;
            ContentPlan_Require(ContentPlan_ReadIntInRange(id, 1, INT32_MAX, item), "a family id is not a positive integer");
            m_logic.itemIds.push_back(static_cast<i32>(item));
        }
    }

    // Puts the owner before the parser's message, so that an error in a nested rule can be traced
    // to its region or check.
    i32 term(const Json& value, const std::string& owner) {
        try {
            return m_terms.parse(value);
        } catch (const Refusal& refusal) { throw Refusal(owner + ": " + refusal.what()); }
    }

    void addCheck(const std::string& key, const Json& check) {
        const auto require = [&](bool holds, const char* sentence) {
            // The sentences begin with a space because they follow the key, as in "check 12 rule
            // is missing".
            if (!holds) throw Refusal("check " + key + sentence);
        };
        LogicCheck row = {};
        if (!ContentPlan_ParsePositiveDecimal(key, row.location)) throw Refusal("check key \"" + key + "\" is not a canonical location id");
        require(check.is_object(), " is not an object");

        const Json* kind = ContentPlan_Member(check, "kind");
        // A missing kind and one that is no string end up at end(), just like an unknown name, so
        // a single test catches all three.
        const auto name = kind && kind->is_string() ? std::ranges::find(KindNames, kind->get_ref<const std::string&>()) : KindNames.end();
        require(name != KindNames.end(), " kind is missing or unknown");
        row.kind = static_cast<LogicCheckKind>(name - KindNames.begin() + 1);
        ContentPlan_Require(row.kind != LogicCheckKind::Hint || m_logic.version >= 2, "hint kind requires version 2");

        const Json* region = ContentPlan_Member(check, "region");
        i64 number = 0;
        // If the block has no regions, the upper limit is -1 and no number passes, so checks need
        // at least one region.
        require(region && ContentPlan_ReadIntInRange(*region, 0, static_cast<i64>(m_logic.regionRules.size()) - 1, number),
                " region is missing or out of range");
        row.region = static_cast<i32>(number);

        const Json* rule = ContentPlan_Member(check, "rule");
        require(rule, " rule is missing");
        row.rule = term(*rule, "check " + key);
        m_logic.checks.push_back(row);
    }

    void addStartItem(const std::string& key, const Json& count) {
        i32 item = 0;
        i64 number = 0;
        if (!ContentPlan_ParsePositiveDecimal(key, item)) throw Refusal("start key \"" + key + "\" is not a canonical item id");
        // A count of 0 is refused; an item that the player doesn't start with must be left out.
        if (!ContentPlan_ReadIntInRange(count, 1, INT32_MAX, number)) throw Refusal("start " + key + " count is not a positive integer");
        m_logic.start.push_back({item, static_cast<i32>(number)});
    }

    // A reference must not lead to another one, because `ApLogic_AnswerAll` answers all references in a single pass.
    void resolveReferences() {
        // Holds for each term whether it is a reference or contains one at any depth. One forward
        // pass is enough because operands come before their term: with term 0 a Reference, 1
        // Always and 2 an All of both, the flags become 1, 0, 1.
        std::vector<u8> refers(m_logic.terms.size());
        for (std::size_t i = 0; i < refers.size(); ++i) {
            const LogicTerm& term = m_logic.terms[i];
            refers[i] = term.kind == LogicTerm::Reference;
            // Only these two kinds keep operands in `children`; for the others a and b mean
            // something else and must not be used as indexes there.
            if (term.kind != LogicTerm::All && term.kind != LogicTerm::Any) continue;
            for (i32 k = 0; k < term.b; ++k) refers[i] |= refers[std::size_t(m_logic.children[std::size_t(term.a + k)])];
        }
        for (LogicTerm& term : m_logic.terms) {
            if (term.kind != LogicTerm::Reference) continue;
            // Finds the first location that isn't below the wanted one, so equality must still be
            // tested: with checks at 5 and 9, a reference to 7 lands on 9 and is refused.
            const auto target = std::ranges::lower_bound(m_logic.checks, term.a, {}, &LogicCheck::location);
            if (target == m_logic.checks.end() || target->location != term.a)
                throw Refusal("ref to location " + std::to_string(term.a) + " that is not in checks");
            // The region's rule counts as well, since a location is reached only if both hold.
            // This also rules out circles, such as a check that refers to itself.
            if (refers[std::size_t(target->rule)] || refers[std::size_t(m_logic.regionRules[std::size_t(target->region)])])
                throw Refusal("ref target " + std::to_string(term.a) + " itself contains a ref");
            term.b = static_cast<i32>(target - m_logic.checks.begin());
        }
    }

    WinLogic& m_logic;
    TermParser m_terms;
};

}  // namespace

// Turns a Refusal into a result; other exceptions pass through to the caller. The tables are only
// added to, never cleared, so `context.logic` must come with empty ones.
bool ParseLogicBlock(LogicParseContext& context, const Json& block) {
    try {
        BlockParser(context.logic).parse(block);
        return true;
    } catch (const Refusal& refusal) {
        context.error = refusal.what();
        return false;
    }
}
