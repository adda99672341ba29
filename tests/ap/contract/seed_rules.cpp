// Adds the goal to a test's seed, and the requirements of pads, garages and Zyrox's races.
#include "tests/ap/contract/seed_draft.h"
#include <algorithm>

namespace seed {
using namespace ids;

json Count(i64 item, int count) { return {{"op", "count"}, {"item", item}, {"count", count}}; }
json Sum(const std::vector<i64>& items, int count) { return {{"op", "sum"}, {"items", items}, {"count", count}}; }
// A single term stands alone without a wrapper, so a goal or gate with one condition has no `all`
// around it.
json AllOf(const json& terms) { return terms.size() == 1 ? terms[0] : json{{"op", "all"}, {"terms", terms}}; }

namespace {
// A half-open range of item families: `end` is the first family after the group, so Relics stops
// just before FirstToken.
struct Group {
    int first, end;
};
constexpr Group Relics{FirstRelic, FirstToken}, Tokens{FirstToken, FirstGem}, Gems{FirstGem, Keys};

// Gives one id for each family of the group that the seed has, however many copies there are. The
// result is empty if the seed has none.
std::vector<i64> present(const std::array<int, Families>& base, Group group) {
    std::vector<i64> items;
    for (int family = group.first; family < group.end; ++family)
        if (base[std::size_t(family)]) items.push_back(Items::id(family));
    return items;
}

// An amount of 0 leaves the pad without a first-stage rule. Pad 7, for example, asks for 14
// trophies, or for all of them if the seed has fewer.
struct VanillaRow {
    int pad, first, last, amount;  // first, last: families of items that count for the pad; amount: how many items the pad requires if the seed has so many
};
constexpr std::array<VanillaRow, 27> VanillaRows{
    {{3, 0, 0, 0},    {6, 0, 0, 0},    {9, 0, 0, 1},   {8, 0, 0, 3},   {14, 0, 0, 4},  {4, 0, 0, 4},   {5, 0, 0, 6},   {0, 0, 0, 7},    {2, 0, 0, 8},
     {1, 0, 0, 9},    {12, 0, 0, 10},  {15, 0, 0, 11}, {7, 0, 0, 14},  {10, 0, 0, 12}, {11, 0, 0, 12}, {13, 0, 0, 15}, {21, 14, 14, 1}, {19, 14, 14, 2},
     {23, 14, 14, 3}, {18, 14, 14, 4}, {16, 1, 1, 10}, {17, 9, 13, 5}, {100, 4, 4, 4}, {101, 5, 5, 4}, {102, 6, 6, 4}, {103, 7, 7, 4},  {104, 8, 8, 4}}};
}  // namespace

// Sets how many items of each family the seed has, except for relics: `addChecks` sets their number.
void Draft::addSupply() {
    const int trophies = int(std::ranges::count(made.checks, "trophy", &Check::kind)), challenges = int(std::ranges::count(made.checks, "vek", &Check::kind));
    // Garages can ask for four trophies whatever the number of races, so a seed with bosses needs
    // at least four.
    m_base[0] = s.bosses ? std::max(trophies, 4) : trophies;
    // Deals the tokens in turn to the five token families: 7 challenges give 2, 2, 1, 1 and 1.
    // With mixed gates at least five are dealt, so no token family is empty. The loop adds to
    // m_base instead of setting it, so a second run would double the tokens.
    for (int i = 0; i < std::max(challenges, s.bosses && s.bosses->mixedGates ? 5 : 0); ++i) ++m_base[std::size_t(FirstToken + i % 5)];
    for (int colour = 0; colour < s.gemColours; ++colour) m_base[std::size_t(FirstGem + colour)] = 1;
    m_base[Keys] = 4;
    m_extra[0] = s.random % 3 == 2;
}

// Builds a requirement for `percent` of the supply, rounded down but at least 1: 7 trophies at 35
// percent give 2. The result is null if the seed lacks the asked item, or if fewer than two
// families of an asked group are present. Callers must test for that.
json Draft::rule(Ask ask, int percent) const {
    const auto part = [&](int supply) { return std::max(1, supply * percent / 100); };
    const auto single = [&](int family) { return m_base[std::size_t(family)] ? Count(Items::id(family), part(m_base[std::size_t(family)])) : json(nullptr); };
    const auto sum = [&](Group group) {
        const std::vector<i64> items = present(m_base, group);
        int supply = 0;
        for (int family = group.first; family < group.end; ++family) supply += m_base[std::size_t(family)];
        return items.size() < 2 ? json(nullptr) : Sum(items, part(supply));
    };
    switch (ask) {
    // The family depends on s.random alone, so all rules of a seed that ask for a single token
    // name the same one.
    case Ask::Token: return single(FirstToken + int(s.random % 5));
    case Ask::Gem: return single(FirstGem);
    case Ask::RelicTier: return single(FirstRelic + int(s.random % 3));
    case Ask::Keys: return single(Keys);
    case Ask::Tokens: return sum(Tokens);
    case Ask::Relics: return sum(Relics);
    case Ask::Gems: return sum(Gems);
    default: return single(0);
    }
}

void Draft::addVanillaRules() {
    for (const VanillaRow& row : VanillaRows) {
        // The search result is used without a test, so m_pads must hold every pad of the table,
        // also those without an entry.
        Pad& pad = *std::ranges::find(m_pads, row.pad, &Pad::physical);
        if (pad.entry.is_null()) continue;
        const std::string number = std::to_string(pad.physical);
        const std::vector<i64> items = present(m_base, {row.first, row.last + 1});
        // Pad 17 counts different families instead of copies: with three of its five families in
        // the seed it asks for 3. The cap by the supply keeps each rule within what the seed has.
        const int supply = row.pad == 17 ? int(items.size()) : m_base[std::size_t(row.first)], count = std::min(supply, row.amount);
        if (count)
            m_rules[pad.stage1 = "stage1:" + number] = row.pad == 17 ? json{{"op", "distinct"}, {"items", items}, {"count", count}} : Count(items[0], count);
        // A second mode asks for one key more than `pad.keys`, so even a pad with 0 there needs a
        // key.
        if (pad.modes.size() > 1) m_rules[pad.stage2 = "stage2:" + number] = Count(KeyItem, pad.keys + 1);
    }
}

// The first hub's pads stay open. About every second one of the other pads gets a requirement.
void Draft::addDrawnRules() {
    int turn = int(s.random);
    for (Pad& pad : m_pads) {
        // The order of the tests matters: `turn` advances only for pads with an entry outside the
        // first hub. Past this line it is even. From 5, the first such pad gets a rule at 6, the
        // second is skipped at 7 and the third follows at 8.
        if (pad.entry.is_null() || pad.hub == 26 || ++turn % 2) continue;
        const std::string number = std::to_string(pad.physical);
        Ask ask = Ask(turn / 2 % int(Ask::Count));
        if (s.fixedGems && (ask == Ask::Gem || ask == Ask::Gems)) ask = Ask::Tokens;  // no cup may require the Gem that it gives
        // As `turn` is even here, every fourth of these pads gets a manual rule even if the
        // setting doesn't ask for it.
        const bool manual = s.padRules == PadRules::Manual || turn % 8 == 0;
        if (const json first = rule(ask, 15 + 10 * pad.keys); !first.is_null()) m_rules[pad.stage1 = (manual ? "manual:" : "stage1:") + number] = first;
        if (pad.modes.size() < 2 || turn % 3 == 0) continue;
        // The second stage asks for keys, or for trophies if the first stage was to ask for keys.
        // With 4 keys in the seed and `pad.keys` at 2, 50 percent gives 2 keys.
        const json second = rule(ask == Ask::Keys ? Ask::Trophies : Ask::Keys, 30 + 10 * pad.keys);
        if (!second.is_null()) m_rules[pad.stage2 = "stage2:" + number] = second;
    }
}

void Draft::addGarageRules() {
    constexpr std::array mixed{Ask::Trophies, Ask::Tokens, Ask::Token, Ask::Relics};
    const bool vanilla = s.padRules == PadRules::Vanilla, drawn = s.padRules == PadRules::Randomized || s.padRules == PadRules::NoFourKeys;
    for (int garage = 0; garage < 4; ++garage) {
        // Garage 0 always asks for trophies. The others may ask for another item at 20, 40 or 60
        // percent of its supply, and fall back to trophies if the seed has none.
        json asked = s.bosses->mixedGates && !vanilla && garage ? rule(mixed[std::size_t(garage)], 20 * garage) : json(nullptr);
        // Vanilla garages ask for 4, 8, 12 and 16 trophies, capped by the supply; drawn ones ask
        // for 1 to 4.
        if (asked.is_null()) asked = Count(Items::id(Items::Trophy), vanilla ? std::min(m_base[0], 4 * (garage + 1)) : drawn ? garage + 1 : 4);
        m_rules["boss:" + std::to_string(garage)] = asked;
    }
}

void Draft::addZyroxRules() {
    const Bosses& b = *s.bosses;
    if (b.zyroxGoal == 3) return;
    if (b.zyroxGoal == 1 && !m_bossTerms.empty()) m_rules["zyrox:first"] = AllOf(m_bossTerms);
    json last = b.zyroxGoal == 1 || b.zyroxGoal == 2 ? m_bossTerms : json::array();
    if (const int count = m_finalCount) {
        json tiers = json::array();
        for (int tier = FirstRelic; tier < FirstToken; ++tier)
            if (m_base[std::size_t(tier)] >= count) tiers.push_back(Count(Items::id(tier), count));
        // A finalUnlock of 0 to 2 names one relic tier, 3 accepts any tier of which the seed has
        // enough, and a higher value adds up the relics of all tiers.
        last.push_back(b.finalUnlock < 3    ? Count(Items::id(FirstRelic + b.finalUnlock), count)
                       : b.finalUnlock == 3 ? json{{"op", "any"}, {"terms", tiers}}
                                            : Sum(present(m_base, Relics), count));
    }
    // Without any term the race is open from the start, which needs an explicit `always`, since
    // AllOf would make an `all` with no terms.
    m_rules["zyrox:final"] = last.empty() ? json{{"op", "always"}} : AllOf(last);
}

// Reads m_base and m_bossTerms, which addGoal fills, so addGoal must run first.
void Draft::addRules() {
    m_rules["free"] = {{"op", "always"}};
    for (int keys = 1; keys <= 4; ++keys) m_rules["keys:" + std::to_string(keys)] = Count(KeyItem, keys);
    if (s.padRules == PadRules::Vanilla)
        addVanillaRules();
    else if (s.padRules != PadRules::None)
        addDrawnRules();
    if (!s.bosses) return;
    addGarageRules();
    addZyroxRules();
}

// The goal's terms must stand in this order: Zyrox, the bosses, Gems, Quenna.
void Draft::addGoal() {
    // Must come first, because the Gem term below lists the families that m_base has.
    addSupply();
    json terms = json::array();
    if (m_zyroxCheck) terms.push_back({{"op", "checked"}, {"locations", {m_zyroxCheck}}, {"count", 1}});
    if (s.bosses && s.bosses->required)
        m_bossTerms.push_back({{"op", "checked"}, {"locations", {Loc::boss(0), Loc::boss(1), Loc::boss(2), Loc::boss(3)}}, {"count", s.bosses->required}});
    if (s.goalGems) m_bossTerms.push_back({{"op", "distinct"}, {"items", present(m_base, Gems)}, {"count", s.goalGems}});
    for (const json& term : m_bossTerms) terms.push_back(term);
    if (s.goalQuenna) terms.push_back({{"op", "quenna_banked"}, {"count", s.goalQuenna}});
    m_plan["goal"] = AllOf(terms);
    made.goalNeedsBank = s.goalQuenna > 0;
    // The plan gets the goal as JSON, and the same terms become needs for Explore, which demands
    // all of them.
    for (const json& term : terms)
        for (const Need& need : needs(term)) made.goal.push_back(need);
}
}  // namespace seed
