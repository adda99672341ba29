// Seeds with a fault, for example in their items, requirements, goal or checks.
#include "core/ids/item.h"
#include "core/ids/location.h"
#include "tests/ap/contract/seed_faults.h"

namespace seed {
namespace {
using namespace ids;
// These are sentences with which a spoiled seed is expected to be refused. Bounds serves two cases
// here, a weapon item put into a family's row and a boost of 4. The unnamed namespace keeps the
// names to this file, so another file of the tests can define its own Fields and Bounds.
const std::string Fields = "unsupported or incomplete record fields", Bounds = "integer outside supported bounds";
// Category, Capacity, Gems and Identity are each expected by more than one case, so a change of
// wording is made once here. Identity alone answers five mistakes: another display name, another
// award in a route, a repeated route, another location and a repeated check.
constexpr const char *Registry = "item family registry mismatch", *Ledger = "selected item ledger mismatch",
                     *Category = "a pack, racer, capability, weapon or surface item row disagrees with its record", *Capacity = "item/check capacity mismatch",
                     *Gems = "goal must count selected distinct base Gems", *Identity = "check identity or route ownership mismatch";

// Returns a reference into the plan, so callers change the seed in place by assigning to its
// fields. The search is linear and stops at the first row with the item id. Don't keep the
// reference across an erase or push_back on the rows, because that can move them.
json& row(json& p, i64 item) {
    // Inside the loop the variable `row` hides the function of the same name.
    for (json& row : p["items"]["rows"])
        if (row["item"] == item) return row;
    // Throwing here makes a case stop when its base seed lacks the item. A quiet return would
    // leave the seed without its fault, and the case would then test nothing.
    throw std::logic_error("the made seed has no item " + std::to_string(item));
}
// Takes the offset of an item, not its id, and lets Items::id turn it into the id that the rows
// hold. The cases use offset 0 for Trophies. A missing item throws, as in row().
json& family(json& p, int offset) { return row(p, Items::id(offset)); }
void grow(json& row, int copies) {  // adds copies of the row's item, and keeps the row's numbers consistent
    // The four numbers move together, so a row that agreed with itself still does, and the refusal
    // comes from the rule under test. A fifth Key takes base from 4 to 5 and raises the other
    // three by one. A negative number takes copies away, as the relic case does with -1. All four
    // fields must already be there, since a null can't be converted to int.
    for (const char* const key : {"base", "remaining", "receipt_cap", "requirement_ceiling"}) row[key] = int(row[key]) + copies;
}
// Returns a reference, so a case can replace the whole predicate or change one field of it. The
// match is by prefix and in the order of the records: "stage1:" takes the first stage 1 of
// whichever pad comes first, while "stage1:14" aims at one pad. No match throws, for the same
// reason as in row().
json& rule(json& p, const std::string& start) {  // predicate of the first requirement whose id begins with `start`
    for (json& record : p["requirements"])
        if (std::string(record["id"]).starts_with(start)) return record["predicate"];
    throw std::logic_error("the made seed has no requirement " + start);
}
// Builds the simplest predicate, a number of copies of one item. For example, count(Items::Key, 4)
// asks for four Keys. The amount isn't checked here, which lets cases ask for 1000 of an item.
json count(int offset, int amount) { return {{"op", "count"}, {"item", Items::id(offset)}, {"count", amount}}; }

void stock(json& row, int copies) {  // adds copies of the row's item; the player starts with these copies
    // Unlike grow(), this raises start_from_pool and leaves remaining alone, so the number of
    // items that need a check stays the same. Two cases add 200 Trophies this way before they ask
    // for 100. The base supply then covers the 100, and what is left to refuse is the ceiling of a
    // drawn stage.
    for (const char* const key : {"base", "start_from_pool", "receipt_cap", "requirement_ceiling"}) row[key] = int(row[key]) + copies;
}
Switches mixed() {
    Switches s = Garages();
    // The arrow needs a seed whose bosses are set, so Garages() has to fill them in before this
    // line. The case that uses this seed then removes one entry from the items of the "boss:1"
    // predicate, which must therefore be a sum over a list.
    s.bosses->mixedGates = true;
    return s;
}
// Gives a goal with two arms. The cases rely on their order in goal.terms: the Gem arm at 0 and
// the Quenna arm at 1. They repeat one arm or exchange the two, so a different order here would
// make them expect the wrong sentence.
Switches quennaGoal() { return {.tracks = 2, .gemColours = 3, .goalGems = 2, .goalQuenna = 10}; }
}  // namespace

// Each entry gives a name, the function that makes the Switches of the base seed, a change to the
// plan's JSON, and the sentence of the expected refusal. The change should break one rule and keep
// the related numbers in step, or an earlier check may answer with another sentence. The cases run
// from item rows through pad requirements, garages and bosses, and the count of items against
// checks, to the goal.
Faults ItemFaults() {
    return {
        InPlan(
            "a row less", Smallest, [](json& p) { p["items"]["rows"].erase(0); }, Registry),
        InPlan(
            "a row without its rest", Smallest, [](json& p) { family(p, 0).erase("remaining"); }, Fields),
        InPlan(
            "a letter twice", Races, [](json& p) { row(p, Items::letter(0, 0))["base"] = 2; }, "a letter item is pooled once"),
        InPlan(
            "two turbos", Stocked, [](json& p) { grow(family(p, Items::TurboGrant), 1); }, Category),
        InPlan(
            "a weapon without its checks", Smallest, [](json& p) { family(p, 1)["item"] = Items::id(Items::Weapon0); }, Bounds),
        InPlan(
            "a family twice", Smallest, [](json& p) { family(p, 1)["item"] = Items::id(0); }, "duplicate item family"),
        InPlan(
            "a rest that is wrong", Smallest, [](json& p) { family(p, 0)["remaining"] = 7; }, Ledger),
        InPlan(
            "a fifth key", Smallest, [](json& p) { grow(family(p, Items::Key), 1); }, "four base Keys are mandatory"),
        InPlan(
            "two Gems of a colour", Smallest, [](json& p) { grow(family(p, Items::RedGem), 1); }, "base Gems must be distinct colours"),
        InPlan(
            "one surface", Stocked, [](json& p) { family(p, Items::Surface0)["item"] = Items::id(Items::Surface0 + 1); }, Category),
        InPlan(
            "relics without their checks", Races, [](json& p) { grow(family(p, 1), -1); }, "relic tier checks do not follow the item counts", true),

        InPlan(
            "a requirement by hand for no pad", Smallest,
            [](json& p) {
                // The predicate is an ordinary count of one Trophy, so the only thing wrong is the
                // id, which names a pad that this small seed doesn't occupy. The next case does
                // the same with a "stage2:" id and expects a different sentence.
                p["requirements"].push_back({{"id", "manual:23"}, {"predicate", count(0, 1)}});
            },
            "manual requirement without an occupied pad", true),
        InPlan(
            "a second stage for no pad", Smallest,
            [](json& p) {
                p["requirements"].push_back({{"id", "stage2:23"}, {"predicate", count(0, 1)}});
            },
            "second-stage requirement without a pad that uses it"),
        InPlan(
            "different items for a drawn pad", Drawn,
            [](json& p) {
                // The assignment replaces the whole predicate, whatever its kind was. One Red Gem
                // out of a list of one could be met, so the fault is not the amount but the use of
                // "distinct" on a drawn pad.
                rule(p, "stage1:") = {{"op", "distinct"}, {"items", {Items::id(Items::RedGem)}}, {"count", 1}};
            },
            "a distinct rule is only a vanilla stage 1"),
        InPlan(
            "different items that are not all", Vanilla, [](json& p) { rule(p, "stage1:17")["items"] = json::array(); },
            "distinct rule items are not the base Gem colours"),
        InPlan(
            "a rule of another kind", Drawn,
            [](json& p) {
                // The same "always" predicate is also given to a garage and to Zyrox further down.
                // The place where it stands decides the sentence, so the three cases are not
                // duplicates.
                rule(p, "stage1:") = {{"op", "always"}};
            },
            "unsupported manual predicate"),
        InPlan(
            "a sum of nothing", Drawn,
            [](json& p) {
                // json::array() keeps the field present and of the right type, so the case is
                // about an empty list and not about a missing one.
                rule(p, "stage1:") = {{"op", "sum"}, {"items", json::array()}, {"count", 1}};
            },
            "sum rule item list"),
        InPlan(
            "a sum of Keys and Trophies", Drawn,
            [](json& p) {
                // Two numbers in braces become a JSON array. They are not read as a key with its
                // value, because the first of them is not a string. Both items exist in the seed,
                // but they belong to two families, and a sum may cover just one.
                rule(p, "stage1:") = {{"op", "sum"}, {"items", {Items::id(0), Items::id(Items::Key)}}, {"count", 1}};
            },
            "sum rule items are not exactly one family's base items"),
        InPlan(
            "more than there is", Drawn, [](json& p) { rule(p, "stage1:") = count(0, 1000); }, "pad rule count outside the base supply"),
        InPlan(
            "four keys all the same",
            [] {
                Switches s = Drawn();
                // The rule mode is what makes this case. Four Keys is exactly the mandatory base
                // supply, so the amount passes the supply bound that catches the 1000 Trophies
                // above, and only this mode has a reason to refuse it.
                s.padRules = PadRules::NoFourKeys;
                return s;
            },
            [](json& p) { rule(p, "stage1:") = count(Items::Key, 4); }, "random_without_4_keys asks for 4 Keys"),
        InPlan(
            "rules by hand in a vanilla seed", Drawn, [](json& p) { p["pad_requirements"]["mode"] = "vanilla"; },
            "manual rules need a random pad requirement mode"),
        InPlan(
            "another vanilla pad", Vanilla, [](json& p) { rule(p, "stage1:14")["count"] = 3; }, "vanilla stage 1 requirements do not match the physical pads"),
        InPlan(
            "another second stage", Vanilla, [](json& p) { rule(p, "stage2:14")["count"] = 1; }, "vanilla stage 2 requirements do not match the physical pads"),
        InPlan(
            "a second stage that is none", Drawn,
            [](json& p) {
                // Looks for a pad that has both stages, because not each pad needs a second one.
                // "stage2:" has seven characters, so substr(7) leaves the pad number: "stage2:14"
                // gives "14", and the inner loop then looks for "stage1:14". The lambda is called
                // at once and only reads the plan.
                const std::string second = [&] {
                    for (const json& r : p["requirements"])
                        if (std::string(r["id"]).starts_with("stage2:"))
                            for (const json& first : p["requirements"])
                                if (first["id"] == "stage1:" + std::string(r["id"]).substr(7)) return std::string(r["id"]).substr(7);
                    // With no such pad the name "none" goes on to rule(), which finds no
                    // requirement for it and throws, so the case can't go on with an unspoiled
                    // seed.
                    return std::string("none");
                }();
                // The second stage gets a copy of the first stage's predicate. Equal demands are
                // the edge of the rule, since a stage 2 has to ask for more than its stage 1.
                rule(p, "stage2:" + second) = rule(p, "stage1:" + second);
            },
            "a stage 2 asks no more than its stage 1"),
        InPlan(
            "a hundred Trophies", Drawn, [](json& p) { stock(family(p, 0), 200), rule(p, "stage1:") = count(0, 100); },
            "a drawn stage 1 asks above its count ceiling"),
        InPlan(
            "a hundred Trophies for the second", Drawn, [](json& p) { stock(family(p, 0), 200), rule(p, "stage2:") = count(0, 100); },
            "a drawn stage 2 asks above its count ceiling"),
        InPlan(
            "a lock less", Drawn,
            [](json& p) {
                // Takes the lock from the first pad that has one, which leaves the seed one short
                // of the number it should hold.
                for (json& pad : p["pads"])
                    if (!pad["racer_lock"].is_null()) {
                        // The key stays and its value becomes JSON null, the same form as on a pad
                        // without a lock, so the record still has all its fields.
                        pad["racer_lock"] = nullptr;
                        // Without the break the loop would clear the locks of all pads and not
                        // just one.
                        break;
                    }
            },
            "racer lock count is not min(requested_locks, eligible pads)"),
        InPlan(
            "a lock on the first pad", Drawn, [](json& p) { Record(p["pads"], "pad:3")["racer_lock"] = 4; },
            "a racer lock on a pad that opens at the start or holds no entry"),

        InPlan(
            "a garage that asks for nothing", Garages,
            [](json& p) {
                rule(p, "boss:1") = {{"op", "always"}};
            },
            "a boss garage requirement is one item count or one family sum"),
        InPlan(
            "a garage for half of the tokens", mixed, [](json& p) { rule(p, "boss:1")["items"].erase(0); },
            "garage sum requirement items are not exactly one family's base items"),
        InPlan(
            "a garage for too much", Garages, [](json& p) { rule(p, "boss:1")["count"] = 100; }, "a boss garage asks for more than the base supply"),
        InPlan(
            "a garage for three Trophies", Garages, [](json& p) { rule(p, "boss:1")["count"] = 3; }, "a Trophy garage asks exactly four Trophies"),
        InPlan(
            "a vanilla garage for less",
            [] {
                Switches s = Garages();
                // The case before this one also asks for three Trophies, but in a seed with the
                // garage rules of Garages() as they are. Here the vanilla mode is set, and the
                // same change is expected to be refused by the Trophy table.
                s.padRules = PadRules::Vanilla;
                return s;
            },
            [](json& p) { rule(p, "boss:1")["count"] = 3; }, "vanilla garages ask the Trophy table"),
        InPlan(
            "a vanilla garage without Trophies",
            [] {
                Switches s{.tracks = 2, .bosses = Bosses{}, .padRules = PadRules::Vanilla};
                return s;
            },
            [](json& p) {
                json& trophies = family(p, 0);
                // Each Trophy that was still to be placed becomes a filler item, so the number of
                // items still matches the number of checks. With 4 remaining and 10 filler the new
                // filler count is 14. This has to come before the loop below, which sets remaining
                // to 0.
                p["items"]["filler_count"] = int(p["items"]["filler_count"]) + int(trophies["remaining"]);
                // Setting all five numbers to 0 keeps the row consistent while it stays in the
                // list. Removing the row would be refused as a registry mismatch, as the first
                // case shows.
                for (const char* const key : {"base", "start_from_pool", "remaining", "receipt_cap", "requirement_ceiling"}) trophies[key] = 0;
            },
            "vanilla garages open free without base Trophies"),
        InPlan(
            "a garage for the key of its hub", Garages, [](json& p) { rule(p, "boss:1") = count(Items::Key, 1); },
            "a Key garage asks more than its hub gate and at most three"),
        InPlan(
            "a final for too many relics", Garages, [](json& p) { p["bosses"]["zyrox_final_count"] = 18; },
            "the Final Challenge relic count is above the base supply its mode can count"),
        InPlan(
            "bosses with exchanged requirements", Garages,
            [](json& p) { std::swap(p["encounters"][0]["requirement_id"], p["encounters"][1]["requirement_id"]); },
            "encounter requirement ids do not match the bosses record"),
        InPlan(
            "Zyrox for another goal", Garages,
            [](json& p) {
                // Only the predicate changes. The encounters keep their requirement ids, so the
                // disagreement lies in what the record asks for and not in which record is named.
                rule(p, "zyrox:first") = {{"op", "always"}};
            },
            "boss requirement records do not match the encounters"),

        InPlan(
            "no place for Zyrox's goal", Garages, [](json& p) { p["items"]["filler_count"] = 0; }, "the Zyrox goal check needs one filler slot"),
        InPlan(
            "a shop without goods", Shop, [](json& p) { p["items"]["filler_count"] = 24; },
            "quenna_shop excluded: not enough non-progression copies for the shop slots"),
        InPlan(
            "a check less in the ledger", Smallest, [](json& p) { p["items"]["coded_checks"] = 0; }, Capacity),
        InPlan(
            "more traps than filler", Races, [](json& p) { p["items"]["trap_count"] = int(p["items"]["filler_count"]) + 1; }, Capacity),
        InPlan(
            "fixed keys without bosses", Smallest,
            [](json& p) {
                // The record alone would also upset the ledger, so the lines below rewrite the
                // numbers that go with it. What is left to refuse is the option itself, in a seed
                // without boss garages.
                p["fixed_items"] = {{"keys", true}};
                json& keys = family(p, Items::Key);
                // All four Keys become starting items, so none is locked to a check and none
                // remains to be placed.
                keys.update({{"start_from_pool", 4}, {"locked_selected", 0}, {"remaining", 0}});
                // Filler and the remaining copies of the item at offset 9 together have to make 1.
                // If one copy remains, filler is 0, and if none does, filler is 1.
                p["items"]["filler_count"] = 1 - int(family(p, 9)["remaining"]);
                p["items"]["locked_checks"] = 0;
            },
            "fixed_items.keys needs boss garages", true),
        InPlan(
            "fixed Gems without cups", Smallest,
            [](json& p) {
                p["fixed_items"] = {{"gems", true}};
                json& gem = family(p, Items::RedGem);
                // The number is read before the update, which sets remaining to 0. It is needed
                // twice more: for the Gem's locked copies and for the locked checks that hold
                // them. Both must be equal, and filler needs no change because the Gems only move
                // from one count to the other.
                const int gems = gem["remaining"];
                gem.update({{"locked_selected", gems}, {"remaining", 0}});
                p["items"]["locked_checks"] = gems;
            },
            "fixed_items.gems needs all five Gem Cups", true),
        InPlan(
            "fixed filler without Zyrox", Races,
            [](json& p) {
                p["fixed_items"] = {{"zyrox_1_filler", true}};
                p["items"]["locked_checks"] = 1;
                // One filler item moves into the locked check of the line above, so the sum of the
                // two is the same as before.
                p["items"]["filler_count"] = int(p["items"]["filler_count"]) - 1;
            },
            "fixed_items.zyrox_1_filler belongs to zyrox_goal 101_percent with zyrox_1_optional", true),
        InPlan(
            "no goal", Smallest, [](json& p) { p["goal"] = json::object(); }, "unsupported goal predicate"),
        InPlan(
            "two Gem goals", quennaGoal, [](json& p) { p["goal"]["terms"].push_back(p["goal"]["terms"][0]); }, "two Gem arms in the goal"),
        InPlan(
            "two Quenna goals", quennaGoal, [](json& p) { p["goal"]["terms"].push_back(p["goal"]["terms"][1]); }, "two Quenna arms in the goal"),
        InPlan(
            "more Gems than there are", Smallest, [](json& p) { p["goal"]["count"] = 2; }, Gems),
        InPlan(
            "a goal in another order", quennaGoal, [](json& p) { std::swap(p["goal"]["terms"][0], p["goal"]["terms"][1]); }, Gems),
        InPlan(
            "a goal without its bosses", Garages, [](json& p) { p["goal"] = p["goal"]["terms"][0]; }, "goal does not match the bosses record"),
    };
}

// Built like ItemFaults(), with faults in the checks, their routes and prices, the starting pad
// and the records that add checks. CheckOf() picks the check to spoil by its kind, and the base
// seed must contain one of that kind, so a case on a relic check starts from a seed with Relic
// Races.
Faults CheckFaults() {
    // Makes a case on the smallest seed from nothing but the record to insert. The lambda holds
    // its own copy of the record, because it runs after this call has returned.
    const auto rulings = [](const char* name, json record, std::string sentence) {
        return InPlan(
            name, Smallest,
            [record](json& p) {
                p["track_ruling_sources"] = record;
                // The feature is declared together with its record, so the two agree and the fault
                // lies within the record.
                p["required_features"].push_back("carried_track_rulings_v1");
            },
            std::move(sentence), true);
    };
    return {
        rulings("rulings of nobody", {{"version", 1}, {"packages", json::array()}}, "missing track ruling source packages"),
        rulings("rulings without limits", {{"version", 1}, {"packages", json::array()}, {"pickup_limits", false}}, "pickup limits must be true when present"),
        InPlan(
            "two checks of one name", Crates,
            [](json& p) {
                // Without room_title the tracks have no separate titles that could still differ,
                // and the equal display names set below are what is left to clash.
                for (json& track : p["tracks"])
                    if (track["origin"] == "custom") track.erase("room_title");
                // The packages are renamed together with their tracks, so that both records of a
                // track still carry the same name and the clash between the two tracks is the only
                // fault.
                for (json& package : p["packages"]) package["display_name"] = "Twins";
                for (json& track : p["tracks"])
                    if (track["origin"] == "custom") track["display_name"] = "Twins";
            },
            "two custom tracks share a room title"),
        InPlan(
            "a check less", Smallest, [](json& p) { p["checks"].erase(0); }, "check registry size mismatch"),
        InPlan(
            "no race for the beginning", Smallest,
            [](json& p) {
                json &from = Record(p["pads"], "pad:3"), &to = Record(p["pads"], "pad:14");
                // The entry and its mode gates move together, so each pad still has gates that fit
                // its entry. Only the places differ: the race that stood on pad 3, which opens at
                // the start, is now on pad 14.
                std::swap(from["entry_id"], to["entry_id"]), std::swap(from["mode_gates"], to["mode_gates"]);
            },
            "no playable starting pad"),
        InPlan(
            "a shop in the middle", Shop, [](json& p) { std::swap(p["checks"][0], p["checks"].back()); },
            "Quenna Shop checks are not the last checks in hub and slot order"),
        InPlan(
            "goods without a price", Shop, [](json& p) { CheckOf(p, "quenna_shop").erase("price"); }, "a Quenna Shop check carries exactly its price"),
        InPlan(
            "goods for too little", Shop, [](json& p) { CheckOf(p, "quenna_shop")["price"] = 9; },
            "a Quenna Shop price is not a scaled price of its hub's band"),
        InPlan(
            "a boost without boosts", Smallest, [](json& p) { p["checks"][0]["boost"] = 1; },
            "a check boost rank needs Progressive Boost (the capability record)"),
        InPlan(
            "a boost beyond blue fire", Stocked, [](json& p) { CheckOf(p, "trophy")["boost"] = 4; }, Bounds),
        InPlan(
            "statistics for a Trophy", Stocked, [](json& p) { CheckOf(p, "trophy")["stats"] = true; },
            "a check stat term must be true, on an Item Box check, with Progressive Stats on"),
        InPlan(
            "a check by another name", Smallest, [](json& p) { p["checks"][0]["display_name"] = "Marlin Bay: Cup"; }, Identity),
        InPlan(
            "a check of another race", Races, [](json& p) { CheckOf(p, "relic")["routes"][0]["award"] = "gold"; }, Identity),
        InPlan(
            "a check under another's name", Stocked, [](json& p) { CheckOf(p, "itemsanity")["display_name"] = "Marlin Bay: Trophy Race"; },
            "two checks share a display name"),
        InPlan(
            "a tier check behind the five Gems",
            [] {
                Switches s = Vanilla();
                // The five-Gem pad is guarded only with this switch on. The change then moves a
                // relic check to the location of level 17, worked out with Loc::relic and
                // LevelTable, so the id is a real location and just the wrong one for this seed.
                s.fixedGems = true;
                return s;
            },
            [](json& p) { CheckOf(p, "relic")["location"] = Loc::relic(0, LevelTable[17].apTrack); },
            "the Relic Race on the guarded five-Gem pad holds a tier check"),
        InPlan(
            "a race twice in a check", Races,
            [](json& p) {
                json& routes = CheckOf(p, "relic")["routes"];
                // The explicit json(...) copies the route before the array grows, so the new
                // element doesn't depend on a reference into the array that is being enlarged.
                routes.push_back(json(routes[0]));
            },
            Identity),
        InPlan(
            "a check elsewhere", Smallest, [](json& p) { p["checks"][0]["location"] = 35011001; }, Identity),
        InPlan(
            "a check twice", Races, [](json& p) { p["checks"][1] = p["checks"][0]; }, Identity),
        InPlan(
            "a shop without fruit", [] { return Switches{.tracks = 0, .arenas = 1}; },
            [](json& p) {
                // The seed has an arena and no tracks, so nothing in it can bank fruit. The shop
                // is written into the plan here because the base switches don't ask for one.
                p["quenna_shop"] = {{"slots", 1}, {"prices", 100}, {"progression", "allowed"}, {"hints", false}};
            },
            "the Quenna Shop and the Quenna goal need a retail or Quenna-capable custom race or cup leg to bank fruit", true),
        InPlan(
            "weapons without a race", [] { return Switches{.tracks = 0, .arenas = 1}; },
            [](json& p) {
                // The same seed of one arena, now with Itemsanity turned on in the plan. The
                // expected sentence names the first check that no race can give.
                p["global_checks"] = {{"itemsanity", true}};
            },
            "global check without a race to earn it: Itemsanity: Turbo", true),
    };
}
}  // namespace seed
