// Seeds with a fault, for example in their bosses or in the data for the Hit Character checks.
#include "core/ids/kart.h"
#include "tests/ap/contract/seed_faults.h"

#include <algorithm>

namespace seed {
namespace {
const std::string Fields = "unsupported or incomplete record fields", Bounds = "integer outside supported bounds";
// `garage` is the garage's number and the number of the encounter there, for example "0/0". The
// garages are 0 to 3; "4/0" is Zyrox's Challenge and "4/1" the Final Challenge. `Record` throws if
// the seed has no such entry.
json& boss(json& p, const char* garage) { return Record(p["entries"], std::string("entry/boss:") + garage); }

Fault rule(const char* name, const char* key, json value, std::string sentence, Switches (*base)() = Garages) {
    // `[]` replaces the member or adds it if it is missing, so the same function serves for wrong
    // values and for foreign members. Only the pointer `key` is stored, so it must be a string
    // literal or live as long as the fault.
    return InPlan(
        name, base, [key, value](json& p) { p["bosses"][key] = value; }, std::move(sentence));
}
Fault rules(const char* name, json values, std::string sentence, Switches (*base)() = Shuffled) {
    // Changes several members together, for rules about how they combine. A nested object such as
    // `kit` is replaced as a whole, not merged, so the table has to give all its members. The
    // default base is `Shuffled`, not `Garages` as in `rule`.
    return InPlan(
        name, base, [values](json& p) { p["bosses"].update(values); }, std::move(sentence));
}
Fault hit(const char* name, std::function<void(json& block)> spoil, std::string sentence) {
    // The block lies beside the plan in the slot data, so this can't go through `InPlan`. Only the
    // block changes; the plan stays as it was made, and `renew` keeps its default, false.
    return {name, Hits, [spoil = std::move(spoil)](json& d) { spoil(d["hit_character_encounters"]); }, std::move(sentence)};
}
Switches noZyrox() {
    Switches s = Garages();
    // `Garages` always sets `bosses`, so it may be accessed here without a test. With goal 3,
    // Zyrox is disabled, which the rule about his final's settings needs.
    s.bosses->zyroxGoal = 3;
    return s;
}
Switches armed() {
    Switches s = Garages();
    // Keeps the original bosses and their venues but gives them mixed weapons, and composes
    // Zyrox's as well. The kits also matter for the gauntlet fault: without them, the program
    // would already refuse the gauntlet for the missing `kit_shuffle`.
    s.bosses->kits = Bosses::Mixed, s.bosses->composedZyrox = true;
    return s;
}
// A fault in a boss's weapons. `spoil` gets the rows of the boss's schedule, which have the fields of BossKitRow in the same order.
Fault kit(const char* name, const char* garage, std::function<void(json& rows)> spoil, std::string sentence, Switches (*base)() = armed) {
    // `garage` is stored as a pointer, like `key` in `rule`, so pass string literals. The entry is
    // looked up when the fault is applied, in the copy of the seed that is to be spoilt.
    return InPlan(
        name, base, [garage, spoil = std::move(spoil)](json& p) { spoil(boss(p, garage)["opponent"]["schedule"]); }, std::move(sentence));
}
Switches home() {
    Switches s = Shuffled();
    // The list of cups is emptied because `Shuffled` has a boss cup in garage 0. A cup has `legs`,
    // but the fault that uses this seed changes the `track_id` of "0/0", which belongs to a single
    // race.
    s.bosses->homeTracks = true, s.bosses->cups = {};
    return s;
}
}  // namespace

// Each row breaks one rule, yet a change may offend several, and the sentence tells which refusal
// is expected. When you add a row, choose the garage to fit the seed: in `Shuffled`, garage 0
// holds a boss cup with `legs`, while the others hold single races with a `track_id`. In
// `Garages`, all bosses race singly.
Faults BossFaults() {
    // The rows with `rule` and `rules` change the record `bosses` itself. Those with `InPlan`
    // mostly leave it alone and change the entries, encounters, tracks or packages that have to
    // agree with it.
    return {
        rule("chaos switched off", "final_chaos", false, "bosses.final_chaos is true when present"),
        rule("a foreign member of the bosses", "speed", 1, Fields),
        rule("garages without a list", "cups", 3, "bosses.cups must list ordinary garages"),
        rule("garages in disorder", "cups", {2, 1}, "bosses.cups must be distinct and in order"),
        rule("a level that nobody knows", "requirement_level", "low", "bosses.requirement_level must be standard, high, very_high or chaotic"),
        rules("chaos without Zyrox", {{"final_chaos", true}, {"zyrox_goal", 3}}, "bosses.final_chaos needs Zyrox's races"),
        rule("five bosses", "bosses_required", 5, Bounds),
        rule("shuffled by a number", "track_shuffle", 1, "bosses.track_shuffle must be true or false"),
        rule("an optional Challenge", "zyrox_1_optional", true, "bosses.zyrox_1_optional belongs to zyrox_goal 101_percent only"),
        rule("repeats without a shuffle", "repeats", true, "bosses.repeats belongs to track_shuffle only"),
        rules("repeats", {{"repeats", true}}, "bosses.repeats must be false: boss encounters never repeat"),
        rule("a final without Zyrox", "zyrox_final_count", 17, "bosses.zyrox_final_unlock and zyrox_final_count keep their defaults when Zyrox is disabled",
             noZyrox),
        rules("a gauntlet with common weapons", {{"gauntlet", true}}, "bosses.gauntlet needs kit_shuffle"),
        rules("an attack of another kind", {{"zyrox_attack_profile", "wild"}}, "bosses.zyrox_attack_profile must be retail or all_compatible"),
        rules("an assignment that nobody knows", {{"track_assignment", "any"}}, "bosses.track_assignment must be character_home_track or independent_track"),
        rules("keys without a use", {{"opponent_shuffle", false}},
              "bosses opponent and kit keys without opponent_shuffle, kit_shuffle or zyrox_attack_profile all_compatible"),
        rules("Zyrox in a pool that is none", {{"opponent_shuffle", false}, {"zyrox_in_pool", true}, {"zyrox_attack_profile", "all_compatible"}},
              "bosses.zyrox_in_pool needs opponent_shuffle"),
        rules("home tracks without a shuffle", {{"track_assignment", "character_home_track"}, {"track_shuffle", false}},
              "bosses.track_assignment character_home_track needs track_shuffle and opponent_shuffle"),
        rules("a kit of another strength", {{"kit_shuffle", true}, {"kit", {{"assignment", "mixed_loadouts"}, {"intensity", "wild"}, {"loss_easing", true}}}},
              "bosses.kit.intensity must be relaxed, standard, intense or mayhem"),
        rules("a kit of another kind", {{"kit_shuffle", true}, {"kit", {{"assignment", "any"}, {"intensity", "standard"}, {"loss_easing", true}}}},
              "bosses.kit.assignment must be mixed_loadouts or signature_profiles"),
        rules("easing by a number", {{"kit_shuffle", true}, {"kit", {{"assignment", "mixed_loadouts"}, {"intensity", "standard"}, {"loss_easing", 1}}}},
              "bosses.kit.loss_easing must be true or false"),
        rules("a kit for nobody", {{"kit", json::object()}}, "bosses.kit is null without kit_shuffle"),

        InPlan(
            "a race less", Garages, [](json& p) { p["encounters"].erase(5); }, "encounter count does not match the bosses record"),
        InPlan(
            "a boss in another garage", Garages, [](json& p) { p["encounters"][0]["pad_id"] = "garage:1"; }, "encounter record does not match its garage"),
        InPlan(
            "a boss without a race", Garages,
            [](json& p) { std::erase_if(p["entries"].get_ref<json::array_t&>(), [](const json& e) { return e["id"] == "entry/boss:0/0"; }); },
            "an encounter names no boss race entry"),
        InPlan(
            "a cup for Zyrox", Garages, [](json& p) { boss(p, "4/0")["kind"] = "boss_cup"; }, "Zyrox's encounters hold no boss cup"),
        InPlan(
            "a cup that is a race", Shuffled, [](json& p) { p["bosses"]["cups"] = json::array(); }, "boss cup garages do not match the bosses record"),
        InPlan(
            "another boss", Garages, [](json& p) { boss(p, "0/0")["opponent"]["character_id"] = 3; },
            "boss race entry does not match its garage's retail opponent"),
        InPlan(
            "another boss of a cup",
            [] {
                // The base is a plain function pointer, so this lambda must not capture anything.
                // The seed has the original boss of garage 1 in a cup; `Garages` alone has no boss
                // cup, and in `Shuffled` the racers are drawn, so neither would lead to this
                // sentence.
                Switches s = Garages();
                s.bosses->cups = {1};
                return s;
            },
            [](json& p) { boss(p, "1/0")["opponent"]["slot"] = 2; }, "boss cup entry does not match its garage's retail opponent"),
        InPlan(
            "a boss cup of three", Shuffled, [](json& p) { boss(p, "0/0")["legs"].erase(0); }, "a boss cup races four legs"),
        InPlan(
            "a track twice in a boss cup", Shuffled, [](json& p) { boss(p, "0/0")["legs"][1]["track_id"] = boss(p, "0/0")["legs"][0]["track_id"]; },
            "a boss cup leg is not its garage's leg, or repeats a track"),
        InPlan(
            "a boss cup leg of two laps", Shuffled, [](json& p) { boss(p, "0/0")["legs"][1]["laps"] = 2; },
            "a boss cup leg races neither three laps nor the shortened-cup lap"),
        InPlan(
            "one boss leg shortened", Shuffled, [](json& p) { boss(p, "0/0")["legs"][1]["laps"] = 1; },
            "cup legs shorten their laps in some legs and not in others"),
        InPlan(
            "a package that no race has", Shuffled, [](json& p) { boss(p, "0/0")["legs"][1]["track_id"] = "custom/none/1"; },
            "a custom boss cup leg the plan does not race"),
        InPlan(
            "a boss cup on a short level", Shuffled,
            [](json& p) {
                // All packages are shortened, so it doesn't matter which custom track ends up in
                // the leg.
                for (json& package : p["packages"]) package["capabilities"]["checkpoints"] = 4;
                // The leg has to name a custom track that the plan races, or the seed would be
                // refused as in the row "a package that no race has". If there are several, the
                // last one stays in the leg.
                for (const json& track : p["tracks"])
                    if (track["origin"] == "custom") boss(p, "0/0")["legs"][1]["track_id"] = track["id"];
            },
            "a boss cup leg that cannot carry the boss's attack"),
        InPlan(
            "a boss cup without a way for others", Shuffled,
            [](json& p) {
                // Here the number of checkpoints stays as it was, so only the missing navigation
                // is wrong. For a cup leg, the program has a sentence of its own for this; for the
                // venue of a single boss race, it uses the one about the attack.
                for (json& package : p["packages"]) package["capabilities"]["ai_nav"] = false;
                for (const json& track : p["tracks"])
                    if (track["origin"] == "custom") boss(p, "0/0")["legs"][1]["track_id"] = track["id"];
            },
            "a custom boss cup leg without AI navigation"),
        InPlan(
            "a venue twice", Garages, [](json& p) { Record(p["tracks"], "retail:13")["retail_id"] = 3; }, "unknown or duplicate retail track"),
        InPlan(
            "a boss cup on a trial track", Shuffled, [](json& p) { boss(p, "0/0")["legs"][1]["track_id"] = "retail:16"; },
            "a boss cup leg is not a Trophy track"),
        InPlan(
            "a boss venue that is none", Garages, [](json& p) { boss(p, "0/0")["track_id"] = "retail:07"; }, "unknown boss venue"),
        InPlan(
            "a boss away from home", Garages, [](json& p) { boss(p, "0/0")["track_id"] = "retail:3"; }, "without track_shuffle a boss races its home track"),
        InPlan(
            "a boss in the Vortex", Garages, [](json& p) { boss(p, "0/0")["track_id"] = "malgrim_vortex"; },
            "Malgrim Vortex as a garage venue needs track_shuffle"),
        InPlan(
            "a boss on a package", Garages, [](json& p) { boss(p, "0/0")["track_id"] = "custom/none/1"; }, "a custom boss venue needs track_shuffle"),
        InPlan(
            "a boss on a package without a race", Shuffled, [](json& p) { boss(p, "1/0")["track_id"] = "custom/none/1"; },
            "a custom boss venue the plan does not race"),
        InPlan(
            "a level without a way for others", Shuffled,
            [](json& p) {
                // No track is changed here: the fault relies on `Shuffled` having drawn a custom
                // track for a boss's single race. If another draw put only retail tracks there,
                // this row would no longer lead to its sentence.
                for (json& package : p["packages"]) package["capabilities"]["ai_nav"] = false;
            },
            "a custom boss venue that cannot carry the boss's attack"),
        InPlan(
            "a level that is too short", Shuffled,
            [](json& p) {
                // The same sentence as in the row before, but for the other cause: navigation is
                // there, and the checkpoints are too few.
                for (json& package : p["packages"]) package["capabilities"]["checkpoints"] = 4;
            },
            "a custom boss venue that cannot carry the boss's attack"),
        InPlan(
            "two bosses on one track", Shuffled, [](json& p) { boss(p, "3/0")["track_id"] = boss(p, "1/0")["track_id"]; },
            "boss venues repeat without repeats"),
        InPlan(
            "Zyrox elsewhere", Garages, [](json& p) { boss(p, "4/0")["track_id"] = "retail:3"; }, "Zyrox's Challenge races Zyrox Outpost"),
        InPlan(
            "the final elsewhere", Garages, [](json& p) { boss(p, "4/1")["track_id"] = "retail:3"; },
            "Zyrox's Final Challenge races Malgrim Vortex or Zyrox Outpost"),
        InPlan(
            "a boss not at the racer's home", home, [](json& p) { boss(p, "0/0")["track_id"] = "retail:3"; },
            "with character_home_track a garage's venue is not its racer's home track"),
        InPlan(
            "two Zyroxes",
            [] {
                Switches s = Shuffled();
                // With Zyrox in the pool, his two races seat a drawn racer, the same in both.
                // Without this switch, any other racer there would be refused for not being Zyrox.
                s.bosses->zyroxInPool = true;
                return s;
            },
            [](json& p) {
                json& racer = boss(p, "4/1")["opponent"]["character_id"];
                // Takes the next racer, so that it surely differs from the one in "4/0": 3 becomes
                // 4, and 14 becomes 0. The remainder of 15 keeps the result from being 15, which
                // is Zyrox and would break another rule.
                racer = (int(racer) + 1) % 15;
            },
            "Zyrox's two encounters seat different racers or kits"),
        InPlan(
            "a venue that is not listed", Garages,
            [](json& p) { std::erase_if(p["tracks"].get_ref<json::array_t&>(), [](const json& t) { return t["id"] == "retail:13"; }); },
            "a boss venue the plan does not list"),
        InPlan(
            "a venue with relics", Garages,
            [](json& p) {
                json& track = Record(p["tracks"], "retail:13");
                // Both lists get the same value, so they still agree with each other. What is
                // wrong is only the relic mode on a track that no pad offers and that just a boss
                // uses.
                track["modes"] = track["capabilities"] = {"trophy", "relic"};
            },
            "a track raced only in cups lists the trophy mode only"),
        InPlan(
            "one racer twice", Shuffled, [](json& p) { boss(p, "1/0")["opponent"]["character_id"] = boss(p, "0/0")["opponent"]["character_id"]; },
            "two boss encounters seat the same racer"),
        InPlan(
            "a racer in the second place", Shuffled, [](json& p) { boss(p, "1/0")["opponent"]["slot"] = 2; },
            "boss opponent record is not slot 1, the retail driving profile and the switch's attack profile"),
        InPlan(
            "Zyrox in a garage", Shuffled, [](json& p) { boss(p, "1/0")["opponent"]["character_id"] = 15; }, "a garage seats Zyrox without zyrox_in_pool"),
        InPlan(
            "somebody for Zyrox", Shuffled, [](json& p) { boss(p, "4/0")["opponent"]["character_id"] = 0; }, "Zyrox's races seat Zyrox without zyrox_in_pool"),
        InPlan(
            "Zyrox for somebody",
            [] {
                Switches s = Shuffled();
                // This turns the rule of the row before round: without the switch, Zyrox's races
                // must seat racer 15; with it, they must not.
                s.bosses->zyroxInPool = true;
                return s;
            },
            [](json& p) { boss(p, "4/0")["opponent"]["character_id"] = 15; }, "with zyrox_in_pool Zyrox's races seat a drawn racer other than Zyrox"),
        InPlan(
            "a drawn racer without a draw", Shuffled,
            [](json& p) {
                // `opponent_shuffle` can't be switched off alone: the seed would then be refused
                // because the opponent keys have no use. The profile `all_compatible` gives them
                // one, so the check goes on to the racers, who are still the drawn ones.
                p["bosses"].update({{"opponent_shuffle", false}, {"zyrox_attack_profile", "all_compatible"}});
            },
            "a garage seats another racer without opponent_shuffle"),
    };
}

// A row of the schedule has six integers: first the checkpoint, then the weapon, then four more. A
// garage's boss has five rows, Zyrox has more.
Faults KitFaults() {
    const std::string start = "boss kit: ";
    // The size of a wrong number decides which check finds it. A second checkpoint of 200 doesn't
    // fit the venue at all, while 17 does and is refused only because the garage's segment doesn't
    // start there. In the same way, 87 is a possible checkpoint, but not the one that Zyrox's row
    // 7 must have.
    return {
        kit(
            "a weapon less", "0/0", [](json& rows) { rows.erase(4); }, "boss kit schedule is not its segment count of six integers each"),
        kit(
            "a weapon in words", "0/0", [](json& rows) { rows[0][1] = "bomb"; }, "boss kit schedule is not its segment count of six integers each"),
        kit(
            "weapons in disorder", "0/0", [](json& rows) { rows[1][0] = 200; }, start + "schedule checkpoints do not fit the venue"),
        kit(
            "a weapon that nobody has", "0/0", [](json& rows) { rows[0][1] = 99; }, start + "schedule has a code this build cannot race"),
        kit(
            "Zyrox's weapon in a garage", "0/0", [](json& rows) { rows[0][1] = int(ids::Weapon::SuperEngine); }, start + "super engine is Zyrox's only"),
        kit(
            "a boss without weapons", "0/0",
            [](json& rows) {
                // Every row has to lose its weapon, since a single attack would satisfy the rule.
                // `None` is a known code, so the check for unknown weapons lets it pass.
                for (json& row : rows) row[1] = int(ids::Weapon::None);
            },
            start + "schedule never attacks"),
        kit(
            "Zyrox a little later", "4/0", [](json& rows) { rows[7][0] = 87; }, start + "final schedule checkpoints are not the retail Zyrox segments"),
        kit(
            "a boss a little later", "0/0", [](json& rows) { rows[1][0] = 17; },
            "boss kit checkpoints are not the garage's segment starts mapped onto its venue"),
        kit(
            "one weapon for all", "0/0",
            [](json& rows) {
                // Copies everything but the checkpoint in column 0, so the rows stay in order and
                // at their places on the lap. The whole schedule then has one family of weapons,
                // where at least two are needed.
                for (json& row : rows)
                    for (int i = 1; i < 6; ++i) row[i] = rows[0][i];
            },
            "a mixed_loadouts boss kit uses two to four weapon families"),
        InPlan(
            "the same weapons twice", armed,
            [](json& p) {
                // Both references point into the same plan, which is fine because nothing is added
                // to or removed from its entries in between.
                json &first = boss(p, "0/0")["opponent"]["schedule"], &second = boss(p, "1/0")["opponent"]["schedule"];
                // The checkpoints in column 0 are left alone: they belong to each garage's own
                // venue, and copying them would break the rule about segment starts instead.
                for (std::size_t row = 0; row < 5; ++row)
                    for (std::size_t i = 1; i < 6; ++i) second[row][i] = first[row][i];
            },
            "two boss garages carry the same kit"),
        InPlan(
            "a gauntlet without its cup", armed, [](json& p) { p["bosses"]["gauntlet"] = true; }, "bosses.gauntlet needs the Purple Gem Cup"),
    };
}

Faults HitFaults() {
    const auto key = [](const char* section, const char* from, const char* to) {
        // Moves a value to another key. The number of keys stays the same, so the check that
        // counts them passes and the new key itself is refused. With "7" renamed to "07", for
        // example, there are still 16 racers.
        return [=](json& b) { b[section][to] = b[section][from], b[section].erase(from); };
    };
    // Changes a member of a section or adds it, as with `x` in `policy`. The section must be an
    // object.
    const auto set = [](const char* section, const char* name, json value) { return [=](json& b) { b[section][name] = value; }; };
    const std::string block = "hit_character_encounters ";
    // These faults concern the option or the presence of the block, not its contents, so they
    // change the whole slot data and don't use `hit`. The last one starts from a seed without Hit
    // Character and gives it a block; its value doesn't matter, as the block shouldn't be there at
    // all.
    Faults faults{
        {"hits by a number", Hits, [](json& d) { d["vek_options"]["hit_character"] = 1; }, "unsupported content-plan options"},
        {"hits without a block", Hits, [](json& d) { d.erase("hit_character_encounters"); },
         "Hit Character envelope or block disagrees with the plan's global_checks record"},
        {"a block without hits", Smallest, [](json& d) { d["hit_character_encounters"] = 1; },
         "Hit Character envelope or block disagrees with the plan's global_checks record"},
    };
    // Several rows keep a count right to reach the check behind it. One more member makes 8 keys
    // where 7 are expected; with `x` added and `bosses` removed there are 7 again, and the program
    // has to notice the missing name. Likewise, 5 `fallback_keys` are outside 1 to 4, while 3 are
    // inside but not the 2 that guest 9 must have.
    for (Fault fault : Faults{
             hit(
                 "an empty block", [](json& b) { b = nullptr; }, block + "is null"),
             hit(
                 "a block that is a list", [](json& b) { b = json::array(); }, block + "is not an object"),
             hit(
                 "a foreign member of the block", [](json& b) { b["x"] = 1; }, block + "has 8 keys, expected 7"),
             hit(
                 "a block without bosses", [](json& b) { b["x"] = 1, b.erase("bosses"); }, block + "is missing 'bosses'"),
             hit(
                 "a later schema", [](json& b) { b["schema"] = 4; }, "hit_character_encounters.schema is not a known block schema (2 or 3)"),
             hit(
                 "a racer less", [](json& b) { b["locations"].erase("7"); }, "locations must map exactly 16 engine ids"),
             hit("a racer with a leading zero", key("locations", "7", "07"), "locations key '07' is not a distinct canonical engine id"),
             hit("a racer elsewhere", set("locations", "7", 35025008), "locations[7] is not the canonical code 35025007"),
             hit("a policy too much", set("policy", "x", 1), "policy must have exactly seed, self_character, draw and max_guests"),
             hit("a negative seed", set("policy", "seed", -1), "policy.seed is not a uint32 integer"),
             hit("the player as a guest", set("policy", "self_character", "may_seat"), "policy.self_character is not never_seat_player"),
             hit("another draw", set("policy", "draw", "any"), "policy.draw is not unhit_first_rotation"),
             hit("four guests", set("policy", "max_guests", 4), "policy.max_guests is not 3"),
             hit(
                 "a track less", [](json& b) { b["tracks"].erase("3"); }, "tracks must have exactly 18 keys"),
             hit("a track that is none", key("tracks", "3", "18"), "tracks key '18' is not a distinct canonical destination id"),
             hit(
                 "a racer twice", [](json& b) { b["tracks"]["3"]["order"][0] = b["tracks"]["3"]["order"][1]; },
                 "tracks[3] is not {order: a permutation of 0..15}"),
             hit(
                 "a cup less", [](json& b) { b["cups"].erase("100"); }, "cups must have exactly 5 keys"),
             hit("a cup that is none", key("cups", "100", "99"), "cups key '99' is not a distinct canonical cup id"),
             hit("a cup without an order", set("cups", "100", 1), "cups[100] is not {order: a permutation of 0..15}"),
             hit(
                 "no cups of the pool", [](json& b) { b["content_cups"] = json::object(); }, "content_cups must map 1..44 cup name indices"),
             hit(
                 "a cup beyond the pool", [](json& b) { b["content_cups"]["44"] = 1; }, "content_cups key '44' is not a distinct cup name index"),
             hit(
                 "a guest less", [](json& b) { b["unlock_triggers"].erase("9"); }, "unlock_triggers must have exactly 8 guest keys"),
             hit("a guest that is none", key("unlock_triggers", "9", "7"), "unlock_triggers key '7' is not a distinct guest engine id 8..15"),
             hit(
                 "a guest with more",
                 [](json& b) {
                     // The assignment replaces the whole trigger, so `any_of` is gone. The kind is
                     // still the right one for guest 9, which leaves the set of members as the
                     // only fault.
                     b["unlock_triggers"]["9"] = {{"kind", "boss"}};
                 },
                 "unlock_triggers[9] must have exactly kind and any_of, optionally with fallback_keys"),
             hit(
                 "an old guest with more", [](json& b) { b["schema"] = 2; }, "unlock_triggers[10] must have exactly kind and any_of"),
             hit(
                 "a boss won by a track", [](json& b) { b["unlock_triggers"]["9"]["kind"] = "track"; }, "unlock_triggers[9].kind is not 'boss'"),
             hit(
                 "a guest for another win", [](json& b) { b["unlock_triggers"]["9"]["any_of"] = {35011100}; },
                 "unlock_triggers[9].any_of is not the approved win set"),
             hit(
                 "a guest for a word", [](json& b) { b["unlock_triggers"]["9"]["any_of"] = {"x"}; }, "unlock_triggers[9].any_of carries a non-code"),
             hit(
                 "a guest for five keys", [](json& b) { b["unlock_triggers"]["9"]["fallback_keys"] = 5; },
                 "unlock_triggers[9].fallback_keys is not an integer 1..4"),
             hit(
                 "a guest for other keys", [](json& b) { b["unlock_triggers"]["9"]["fallback_keys"] = 3; },
                 "unlock_triggers[9].fallback_keys is 3, but this guest's fixed fallback is 2"),
             hit(
                 "a boss less", [](json& b) { b["bosses"].erase("35011100"); }, "bosses must have exactly 6 keys"),
             hit("a boss that is nobody", set("bosses", "35011100", 16), "bosses[35011100] is missing or not an engine identity 0..15"),
             hit("another boss", set("bosses", "35011100", 3), "bosses[35011100] is engine id 3, but the retail encounter is 10"),
         })
        faults.push_back(std::move(fault));
    // The remaining faults need other seeds than `Hits` or another kind of sentence, so they are
    // added one by one.
    faults.push_back({"a guest for keys without a win",
                      [] {
                          Switches s = Shuffled();
                          // In `Shuffled`, bosses and tracks are drawn, and some guests are left
                          // without a win that unlocks them: their `any_of` is empty.
                          s.hitCharacter = true;
                          return s;
                      },
                      [](json& d) {
                          // The array holds the number of Keys for the guests 8 to 15, so guest 10
                          // has index 2 and gets 1. Guests with a win are skipped. The numbers
                          // themselves are meant to be right, so that the refusal is for having
                          // `fallback_keys` without any win, not for a wrong count.
                          for (auto& [guest, trigger] : d["hit_character_encounters"]["unlock_triggers"].items())
                              if (trigger["any_of"].empty()) trigger["fallback_keys"] = std::array{4, 2, 1, 3, 3, 2, 1, 4}[std::size_t(std::stoi(guest) - 8)];
                      },
                      "unlock_triggers[10] has fallback_keys with no unlock win"});
    faults.push_back({"a guest for keys whose win is there",
                      [] {
                          Switches s = Hits();
                          // With bosses in the plan, the seed contains the win that unlocks guest
                          // 9, so no Keys may stand in for it. The fault then adds 2, the right
                          // number for this guest, so the block by itself is in order and only the
                          // comparison with the plan fails.
                          s.bosses = Bosses{};
                          return s;
                      },
                      [](json& d) { d["hit_character_encounters"]["unlock_triggers"]["9"]["fallback_keys"] = 2; },
                      "hit_character_encounters fallback disagrees with the plan's unlock wins"});
    // The block may lack `content_cups` in a seed without pool cups, so its absence is not a fault
    // of the block alone. `Hits` has two such cups, however, and the comparison with the plan
    // finds them missing.
    faults.push_back(hit(
        "a cup that the plan lacks", [](json& b) { b.erase("content_cups"); }, "hit_character_encounters content_cups disagrees with the plan's cups"));
    return faults;
}
}  // namespace seed
