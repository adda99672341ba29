/*
 * Checks the rules for winning in two stages: ParseLogicBlock turns a JSON block into a WinLogic
 * or an error text, and the ApLogic functions then answer from a LogicSource what can be reached
 * with the held items. The parser's tests start from one small valid block, change one place in it
 * and compare the whole error text. The later tests put a rule into check 100, parse it and ask
 * for the answer in several ways that must agree. The last test builds its terms by hand, because
 * the parser would refuse a chain that deep.
 */
#include "ap/contract/ap_logic.h"
#include "core/ids/item.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

using namespace ids;

namespace {

// An empty error means that the block was accepted; `logic` is of use just then.
struct Parsed {
    WinLogic logic;
    std::string error;
};
// The version is set before parsing because some terms and kinds depend on it. Json::value throws
// on anything but an object, so other blocks get version 0 and go on to the parser, which has to
// refuse them itself.
Parsed parse(const Json& block) {
    Parsed parsed;
    parsed.logic.version = block.is_object() ? int(block.value("version", 0)) : 0;
    LogicParseContext context{parsed.logic};
    if (!ParseLogicBlock(context, block)) parsed.error = context.error;
    return parsed;
}

// The smallest block that the tests build on: one region that is open to all and one check, 100,
// whose rule is the one asked about. Json::array() and Json::object() are written out because
// empty braces would make null.
Json block(Json rule = true, int version = 2) {
    return {{"version", version},
            {"families", Json::array()},
            {"regions", {true}},
            {"checks", {{"100", {{"kind", "trophy"}, {"region", 0}, {"rule", std::move(rule)}}}}},
            {"start", Json::object()}};
}
// Wraps `true` in groups of one operand: nested(2) is ["all", ["all", true]].
Json nested(int levels) {
    Json term = true;
    for (int i = 0; i < levels; ++i) term = Json::array({"all", term});
    return term;
}
// The round brackets matter: with braces the array could end up inside another array.
Json counted(std::size_t count, const Json& element) { return Json(Json::array_t(count, element)); }
// Gives the members the keys "1", "2" and so on, which are valid as location and item ids. So the
// number of members is the one thing that can be wrong.
Json named(std::size_t count, const Json& element) {
    Json members = Json::object();
    for (std::size_t i = 1; i <= count; ++i) members[std::to_string(i)] = element;
    return members;
}

}  // namespace

TEST(WinLogic, EveryTermIsHeldToItsForm) {
    // `error` leaves out the name of the check, and an empty one means that the rule is accepted.
    // The valid rules mark the edges: 40 levels pass where 41 don't. 1.0 is refused although its
    // value is whole, since the parser wants a JSON integer.
    const struct {
        Json rule;
        const char* error;
        int version = 2;
    } cases[] = {
        {5, "term is not true, false or a tagged array"},
        {nested(40), ""},
        {nested(41), "term nested too deeply"},
        {{"maybe"}, "unknown term tag \"maybe\""},
        {{"req", 1, 0, -1}, ""},
        {{"req", 1, 0}, "req has wrong arity"},
        {{"req", 1.0, 1, 0}, "req type is not an integer 1..8"},
        {{"req", 1, -1, 0}, "req count is not a non-negative integer"},
        {{"req", 1, 1, 5}, "req colour is not an integer -1..4"},
        {{"req", 4, 1, 3}, "req type 4 tier is not -1..2"},
        {{"req", 3, 1, -1}, "req type 3 has colour -1"},
        {{"bosses", 2, 3}, "bosses has wrong arity"},
        {{"families", -1}, "families count is not a non-negative integer"},
        {{"items", "most", 1, {5}}, "items mode is not \"sum\" or \"distinct\""},
        {{"items", "sum", 2, Json::array()}, "items id list is not a non-empty array"},
        {{"items", "sum", 2, {5, 0}}, "items id is not a positive integer"},
        {{"items", "sum", 2, {5, 5}}, "items id list has a duplicate"},
        {{"cap", 4, 0}, "cap boost is not an integer 0..3"},
        {{"cap", 1, 16}, "cap racer is not an integer -1..15"},
        {{"cap", 1, 2, 0}, "cap stats requires version 2", 1},
        {{"cap", 1, 2, 3}, "cap stats mode is not an integer 0..2"},
        {{"ref", 0}, "ref location is not a positive integer"},
    };
    // Errors inside a rule carry the name of their check, so "check 100: " is put in front unless
    // no error is expected. The dump is cut to 80 characters because the nested rules are long.
    for (const auto& one : cases)
        EXPECT_EQ(parse(block(one.rule, one.version)).error, *one.error ? std::string("check 100: ") + one.error : "") << one.rule.dump().substr(0, 80);
}

TEST(WinLogic, TheBlockIsRefusedWithItsFirstFault) {
    const Json check = block()["checks"]["100"];
    // Copies the valid check and changes or adds one member of it.
    const auto with = [&](const char* name, Json value) {
        Json changed = check;
        changed[name] = std::move(value);
        return changed;
    };
    // `path` is a JSON pointer to the place that `value` replaces. "/checks" swaps all checks, so
    // 100 is gone there, while "/checks/100" touches one. Location ids end at 2147483647, the
    // largest i32, and one more is refused. Leading zeros and signs are refused too, so an id has
    // a single spelling. A ref needs an existing check whose rule has no ref itself, which keeps
    // refs from running in a circle.
    const struct {
        const char* path;
        Json value;
        const char* error;
    } cases[] = {
        {"/families", nullptr, "families is missing or not an array"},
        {"/families", {5}, "a family is not an array"},
        {"/families", {{3.0}}, "a family id is not a positive integer"},
        {"/regions", {5}, "region 0: term is not true, false or a tagged array"},
        {"/checks", {{"0123", check}}, "check key \"0123\" is not a canonical location id"},
        {"/checks", {{"2147483647", check}}, ""},
        {"/checks", {{"2147483648", check}}, "check key \"2147483648\" is not a canonical location id"},
        {"/checks/100", 5, "check 100 is not an object"},
        {"/checks/100", with("kind", "prize"), "check 100 kind is missing or unknown"},
        {"/checks/100", with("region", 1), "check 100 region is missing or out of range"},
        {"/checks/100", {{"kind", "trophy"}, {"region", 0}}, "check 100 rule is missing"},
        {"/checks/100", with("rule", {"ref", 7}), "ref to location 7 that is not in checks"},
        {"/checks/100", with("rule", {"ref", 100}), "ref target 100 itself contains a ref"},
        {"/start", {{"7", 0}}, "start 7 count is not a positive integer"},
        {"/start", {{"+7", 1}}, "start key \"+7\" is not a canonical item id"},
    };
    for (const auto& one : cases) {
        Json changed = block();
        changed[Json::json_pointer(one.path)] = one.value;
        EXPECT_EQ(parse(changed).error, one.error) << one.path << one.value;
    }
    EXPECT_EQ(parse(5).error, "block is not an object");
    // Valid except for the kind: hints came with version 2, and this block says 1.
    Json hint = block(true, 1);
    hint["checks"]["100"]["kind"] = "hint";
    EXPECT_EQ(parse(hint).error, "hint kind requires version 2");
}

TEST(WinLogic, EveryLimitHoldsExactly) {
    const Json check = block()["checks"]["100"];
    // Each list is filled exactly to its limit, which must pass, and then with one element more.
    // `fill` makes an array or an object, as the place needs. A family may repeat an id, so the
    // same 5 can fill it, unlike the list of an "items" term.
    const struct {
        const char* path;
        std::size_t most;
        Json (*fill)(std::size_t, const Json&);
        Json element;
        const char* error;
    } cases[] = {
        {"/families", WinLogic::MostFamilies, counted, Json::array(), "too many families for this client"},
        {"/families/0", WinLogic::MostItemIds, counted, 5, "too many item ids for this client"},
        {"/regions", WinLogic::MostRegions, counted, true, "too many regions for this client"},
        {"/checks", WinLogic::MostChecks, named, check, "too many checks for this client"},
        {"/start", WinLogic::MostStartItems, named, 1, "too many start items for this client"},
    };
    for (const auto& one : cases) {
        Json full = block();
        // For "/families/0" the array is still empty, and the assignment through the pointer adds
        // its first element.
        full[Json::json_pointer(one.path)] = one.fill(one.most, one.element);
        EXPECT_EQ(parse(full).error, "") << one.path;
        full[Json::json_pointer(one.path)] = one.fill(one.most + 1, one.element);
        EXPECT_EQ(parse(full).error, one.error) << one.path;
    }
    // The limit also counts the region's term and the group itself, so the group can have MostTerms - 2 operands.
    Json group = counted(WinLogic::MostTerms - 1, true);
    // The tag takes the place of one operand, so a group of MostTerms - 1 elements has MostTerms -
    // 2 operands.
    group[0] = "all";
    EXPECT_EQ(parse(block(group)).error, "");
    group.push_back(true);
    EXPECT_EQ(parse(block(group)).error, "check 100: too many terms for this client");
}

namespace {

struct Question {
    Json rule;
    std::map<i64, int> held;
    bool answer;
};
// An item that isn't in the map counts as 0, and two boss wins are fixed, so {"bosses", 2} holds
// and {"bosses", 3} doesn't. The lambda refers to `held` without copying it, so the map must live
// as long as items are asked for.
LogicSource sourceOf(const WinLogic& logic, const std::map<i64, int>& held) {
    return {.logic = logic, .held = [&held](i64 item) { return held.contains(item) ? held.at(item) : 0; }, .bossWins = [] { return 2; }};
}
// Puts the rule into a block with everything that the questions refer to, then gets the answer
// from ApLogic_AnswerAll and twice from ApLogic_FindBlockingNode. A blocking node below 0 means
// that nothing is missing.
bool answerOf(const Question& question, LogicSource::Boosts boosts) {
    Json asked = block(question.rule);
    // Both bombs belong to one family and the missile to another, so holding two bombs counts as
    // one family.
    asked["families"] = {{Items::weapon(Weapon::Bomb), Items::weapon(Weapon::Bomb3)}, {Items::weapon(Weapon::Missile)}};
    // The target of {"ref", 7}: it needs two Keys.
    asked["checks"]["7"] = {{"kind", "boss"}, {"region", 0}, {"rule", {"req", RequirementKind::Keys, 2, -1}}};
    asked["start"][std::to_string(Items::id(Items::Trophy))] = 2;
    const Parsed parsed = parse(asked);
    EXPECT_EQ(parsed.error, "");
    LogicSource source = sourceOf(parsed.logic, question.held);
    source.racersAreItems = true;
    source.boosts = boosts;
    LogicAnswers all;
    ApLogic_AnswerAll(source, all);
    // The last check is 100, as the checks are in order of their numbers and 7 comes first. Its
    // region is open to all, so it can be reached exactly when its rule holds.
    const bool reachable = all.reachable.back();
    const i32 rule = parsed.logic.checks.back().rule, missing = ApLogic_FindBlockingNode(source, rule);
    EXPECT_EQ(missing < 0, reachable) << question.rule;
    // Now the search has the finished answers at hand, and it must still name the same node.
    source.answers = &all;
    EXPECT_EQ(ApLogic_FindBlockingNode(source, rule), missing) << question.rule;
    return reachable;
}

}  // namespace

TEST(WinLogic, TermsAskForWhatIsHeld) {
    const i64 mirren = Items::racer(RosterSlot::Mirren), sharedBoost = Items::id(Items::SharedCapability0),
              mirrensBoost = Items::capability(RosterSlot::Mirren, CapabilityChain::Boost);
    // An empty "all" holds and an empty "any" doesn't. One purple and one red token make 2 for
    // AllTokens but 1 for tokens_no_purple. Three of item 1 give the sum 3, yet just one distinct
    // item. The "cap" terms name a boost, a racer and a stats mode: a locked racer fails even at
    // boost 0, and mode 1 isn't met until all four shared items are held.
    const Question shared[] = {
        {{"all"}, {}, true},
        {{"any"}, {}, false},
        {{"req", RequirementKind::Trophies, 2, -1}, {}, true},  // two Trophies are held from the start
        {{"req", RequirementKind::Trophies, 3, -1}, {{Items::id(Items::Trophy), 1}}, true},
        {{"req", RequirementKind::RelicTier, 1, -1}, {{Items::id(Items::SapphireRelic), 1}}, true},
        {{"req", RequirementKind::AllTokens, 2, -1}, {{Items::id(Items::PurpleToken), 1}, {Items::id(Items::RedToken), 1}}, true},
        {{"tokens_no_purple", 2}, {{Items::id(Items::PurpleToken), 1}, {Items::id(Items::RedToken), 1}}, false},
        {{"items", "sum", 3, {1, 2}}, {{1, 3}}, true},
        {{"items", "distinct", 2, {1, 2}}, {{1, 3}}, false},
        {{"bosses", 2}, {}, true},
        {{"bosses", 3}, {}, false},
        {{"families", 2}, {{Items::weapon(Weapon::Bomb3), 1}, {Items::weapon(Weapon::Missile), 1}}, true},
        {{"families", 2}, {{Items::weapon(Weapon::Bomb), 1}, {Items::weapon(Weapon::Bomb3), 1}}, false},
        {{"ref", 7}, {{Items::id(Items::Key), 1}}, false},
        {{"ref", 7}, {{Items::id(Items::Key), 2}}, true},
        {{"all", true, {"all", {"ref", 7}, {"bosses", 3}}}, {{Items::id(Items::Key), 1}}, false},
        {{"all", true, {"all", {"ref", 7}, {"bosses", 3}}}, {{Items::id(Items::Key), 2}}, false},
        {{"cap", 0, 0}, {}, true},  // racer 0 is the selected one, who is unlocked without an item
        {{"cap", 0, 1}, {}, false},
        {{"cap", 2, 1}, {{mirren, 1}, {sharedBoost, 2}}, true},
        {{"cap", 1, -1, 1}, {{sharedBoost, 1}, {sharedBoost + 1, 1}, {sharedBoost + 2, 1}}, false},
        {{"cap", 1, -1, 1}, {{sharedBoost, 1}, {sharedBoost + 1, 1}, {sharedBoost + 2, 1}, {sharedBoost + 3, 1}}, true},
    };
    for (const Question& question : shared) EXPECT_EQ(answerOf(question, LogicSource::Boosts::Shared), question.answer) << question.rule;
    // Here a boost belongs to one racer. Mirren's counts for nothing until Mirren is held too,
    // even though racer 0 is unlocked.
    const Question own[] = {{{"cap", 1, -1}, {{mirrensBoost, 1}}, false}, {{"cap", 1, -1}, {{mirrensBoost, 1}, {mirren, 1}}, true}};
    for (const Question& question : own) EXPECT_EQ(answerOf(question, LogicSource::Boosts::PerRacer), question.answer) << question.rule;
}

TEST(WinLogic, TooDeepAChainNeverHolds) {
    WinLogic logic;
    logic.terms.push_back({LogicTerm::Always});
    // Term i + 1 is an All whose single child is term i, so the number of a term is also its
    // depth: term 3 leads through 2 and 1 to term 0, which always holds.
    for (i32 i = 0; i < 100; ++i) {
        logic.children.push_back(i);
        logic.terms.push_back({LogicTerm::All, i, 1});
    }
    const LogicSource source = sourceOf(logic, {});
    EXPECT_TRUE(ApLogic_EvalNode(source, MostLogicDepth));
    // All terms of the chain are true, so false comes from the depth limit alone. Evaluation gives
    // up there and does not count the rule as met.
    EXPECT_FALSE(ApLogic_EvalNode(source, 100));
    EXPECT_EQ(ApLogic_FindBlockingNode(source, 3), -1);
}
