// Seeds with a fault, for example in their options, their size or a small section of the plan.
#include "core/ids/item.h"
#include "core/ids/location.h"
#include "tests/ap/contract/seed_faults.h"

namespace seed {
namespace {
// Builds two lists of broken seeds. The changes of EnvelopeFaults get the whole slot data, with
// schema_version and vek_options at its top, while those of SectionFaults go through InPlan and
// get only the content plan. Several rules compare the two, so a change on one side alone is
// enough to make them disagree. option shortens the usual envelope fault, one field of vek_options
// set to one value, and keys and nested make values for the plan. As in the other list of faults,
// each change comes with its base and the sentence that names the broken rule.
const std::string Fields = "unsupported or incomplete record fields", Exact = "expected exact integer", Bounds = "integer outside supported bounds";

// Makes the predicate of a requirement: keys(5) gives op "count", the id of the Key item and count
// 5. The faults below use it to give an added requirement a well-formed predicate, so that only
// its id or its presence is wrong.
json keys(int keys) { return {{"op", "count"}, {"item", ids::Items::id(ids::Items::Key)}, {"count", keys}}; }

// Wraps the number 1 in as many arrays as depth says: nested(2) goes from 1 to [1] to [[1]], and
// nested(0) is the bare 1.
json nested(int depth) {
    json value = 1;
    // json::array is spelled out because a braced list with a single json value can also be read
    // as a plain copy, and then the depth would not grow.
    for (int i = 0; i < depth; ++i) value = json::array({value});
    return value;
}

// Sets a single field of vek_options, and adds it when the base does not have it. A fault that
// must remove a field or change several at once is written out as a lambda instead.
Fault option(const char* rule, Switches (*base)(), const char* key, json value, std::string sentence) {
    // The lambda outlives this call, so it holds its own copy of the value. Of the key it holds
    // only the pointer, so the key must be a string literal or something else that lives as long
    // as the fault.
    return {rule, base, [key, value](json& data) { data["vek_options"][key] = value; }, std::move(sentence)};
}
}  // namespace

// The schema number stands in two places, beside the options and inside them. Setting the inner
// one to 19 makes the two disagree; setting both to 19 keeps them equal, and then the absent track
// fill is what is wrong.
Faults EnvelopeFaults() {
    // The kind of value decides the sentence: 17 is an exact integer out of bounds, while "18" is
    // a string and no integer at all. Replacing goal by gaol keeps the number of fields the same,
    // so the fault is told as a missing field and not as a field too many.
    return {
        {"a foreign member of the slot data", Smallest, [](json& d) { d["other"] = 1; }, Fields},
        {"a schema of another time", Smallest, [](json& d) { d["schema_version"] = 17; }, Bounds},
        {"a schema in words", Smallest, [](json& d) { d["schema_version"] = "18"; }, Exact},
        {"options that are none", Smallest, [](json& d) { d["vek_options"] = json::array(); }, "content-plan envelope must be an object"},
        option("death link of another kind", Smallest, "death_link_send", 8, Bounds),
        option("item colours as a number", Smallest, "ap_item_type_colors", 1, "ap_item_type_colors must be true or false"),
        option("the little one's statistics", Smallest, "pip_stats", 2, "pip_stats must be 1 when present"),
        option("half of the statistics", Smallest, "stat_source", 1, "stat_source, stat_owner and stat_editing_allowed must be sent together"),
        {"editing without the right", Smallest,
         [](json& d) {
             // All three fields are sent, since a part of them is already a fault, shown just
             // above with stat_source alone. What is wrong here is the combination of their
             // values.
             d["vek_options"].update({{"stat_source", 2}, {"stat_owner", 1}, {"stat_editing_allowed", false}});
         },
         "stat_source, stat_owner and stat_editing_allowed must be editable stats or Progressive Stats together"},
        option("boxes switched off in writing", Smallest, "box_locations", false, "box_locations must be true when present"),
        option("colours as a number", Smallest, "color_boxes_by_item", 1, "color_boxes_by_item must be true or false"),
        option("relics without tiers", Smallest, "relic_progression", json::object(), "relic_progression must name the three relic tiers with boolean values"),
        option("an option that nobody knows", Smallest, "gravity", 1, Fields),
        option("a client's switch of the wrong kind", Smallest, "spoiler_items", "yes", Fields),
        {"one option in place of another", Smallest, [](json& d) { d["vek_options"].erase("goal"), d["vek_options"]["gaol"] = -1; }, "missing field: goal"},
        option("two schemas", Smallest, "schema_version", 19, "inconsistent content-plan envelope"),
        option("an old goal", Smallest, "goal", 0, "unsupported content-plan options"),
        {"a fill's schema without a fill", Smallest, [](json& d) { d["schema_version"] = d["vek_options"]["schema_version"] = 19; },
         "track fill required feature and room schema disagree"},
        option("unlocks without racers", Smallest, "character_unlocks", true, "character envelope disagrees with the plan's racers record"),
        option("another first racer", Drawn, "starting_character", 5, "character envelope disagrees with the plan's racers record"),
        option("boosts without a record", Smallest, "progressive_boost", 1, "capability envelope disagrees with the plan's capability record"),
        option("hits without a block", Smallest, "hit_character", true, "Hit Character envelope or block disagrees with the plan's global_checks record"),
        option("another owner of the statistics", Stocked, "stat_owner", 2, "a Progressive Stats plan must send stat_source 1 with its mode as stat_owner"),
        {"boxes that the plan lacks", Smallest,
         [](json& d) {
             // Both values are allowed by themselves: box_locations is true and the colour switch
             // is a boolean. They are wrong only because the plan of Smallest has no item_boxes
             // record.
             d["vek_options"].update({{"box_locations", true}, {"color_boxes_by_item", false}});
         },
         "box envelope disagrees with the plan's item_boxes record"},
        option("the usual number of boxes in writing", Crates, "item_box_count", 15, "item_box_count envelope disagrees with plan"),
        option("crystals switched off", Arenas, "crystalsanity", false, "arena options disagree with plan"),
        option("arenas without arenas", Smallest, "crystalsanity", false, "arena options without arena entries"),
        option("more Gems than the goal", Smallest, "goal_gems", 2, "goal envelope disagrees with plan"),
        option("a long version", Smallest, "world_version", std::string(32, '1'), "runtime text buffer exceeded"),
        option("a version with a blank", Smallest, "world_version", "0 3 0", "invalid identity string"),
        option("no amnesty", Smallest, "deathlink_amnesty", 0, Bounds),
    };
}

// The size faults put their value under "x", which is a foreign section too. Their sentences speak
// of budgets, so those limits have to be tested before the names of the sections.
Faults SectionFaults() {
    return {
        InPlan(
            "too deep", Smallest, [](json& p) { p["x"] = nested(32); }, "nesting/node budget exceeded"),
        InPlan(
            "too many values", Smallest, [](json& p) { p["x"] = json(500000, 0); }, "nesting/node budget exceeded"),
        InPlan(
            "a fraction", Smallest, [](json& p) { p["x"] = 1.0; }, "non-exact JSON value"),
        InPlan(
            "a long text", Smallest, [](json& p) { p["x"] = std::string(129, 'a'); }, "UTF-8 string budget exceeded"),
        InPlan(
            "a long name", Smallest, [](json& p) { p[std::string(65, 'a')] = 1; }, "field name too long"),
        InPlan(
            "too many bytes", Smallest, [](json& p) { p["x"] = json(130000, std::string(128, 'a')); }, "content-plan byte budget exceeded"),
        InPlan(
            "too many bytes in writing", Smallest, [](json& p) { p["x"] = json(22000, std::string(128, '\1')); }, "serialized byte budget exceeded"),
        InPlan(
            "a foreign section", Smallest, [](json& p) { p["x"] = 1; }, Fields),
        InPlan(
            "a foreign section in place of one", Smallest, [](json& p) { p.erase("items"), p["x"] = 1; }, "missing field: items"),
        InPlan(
            "another version", Smallest, [](json& p) { p["version"] = 2; }, "unsupported required content-plan version"),
        InPlan(
            "another room format", Smallest, [](json& p) { p["room_compatibility"] = "1"; }, "unsupported room compatibility format"),
        InPlan(
            "another structure", Smallest, [](json& p) { p["adventure_structure"] = "relic_first"; }, "adventure_structure must be vek_first when present"),
        InPlan(
            "a selector of its own", Smallest,
            [](json& p) {
                // The other field has a proper value, so only the selector is wrong. The next
                // fault turns this round, with a good selector and a number in place of a boolean.
                p["pad_client"] = {{"race_type_selector", "never"}, {"tracker_pad_launch", true}};
            },
            "pad_client.race_type_selector must be always or productive"),
        InPlan(
            "a launch as a number", Smallest,
            [](json& p) {
                p["pad_client"] = {{"race_type_selector", "always"}, {"tracker_pad_launch", 1}};
            },
            "pad_client.tracker_pad_launch must be true or false"),
        InPlan(
            "half a shop", Shop, [](json& p) { p["quenna_shop"].erase("hints"); }, Fields),
        InPlan(
            "a low scale", Shop, [](json& p) { p["quenna_shop"]["logic_scale"] = 24; }, Bounds),
        InPlan(
            "a shop between", Shop, [](json& p) { p["quenna_shop"]["progression"] = "some"; }, "quenna_shop.progression must be allowed or excluded"),
        InPlan(
            "hints as a number", Shop, [](json& p) { p["quenna_shop"]["hints"] = 1; }, "quenna_shop.hints must be true or false"),
        InPlan(
            "a preview without the option", Smallest,
            [](json& p) {
                // Only the plan changes. The spoiler_items option outside it stays as the base
                // made it, and so the two disagree.
                p["item_packs"] = {{"warp_pad_preview", true}};
            },
            "spoiler_items envelope disagrees with the plan's item_packs"),
        InPlan(
            "the option without a preview", Stocked, [](json& p) { p["item_packs"].erase("ap_box_colours"); },
            "item_packs.ap_box_colours disagrees with the plan's coloured item boxes"),
        InPlan(
            "two opinions of shortcuts", Stocked, [](json& p) { p["item_boxes"]["shortcut_knowledge"] = 2; },
            "item_boxes.shortcut_knowledge disagrees with capability.shortcut_knowledge"),
        InPlan(
            "encounters without bosses", Smallest, [](json& p) { p["encounters"] = {1}; }, "encounters without the bosses record, or the reverse"),

        InPlan(
            "no packs", Smallest, [](json& p) { p["item_packs"] = json::object(); }, "item_packs must be a nonempty record"),
        InPlan(
            "a pack switched off", Smallest,
            [](json& p) {
                // A grant that is off has to be left out. The false also keeps the record from
                // being empty, which has a sentence of its own.
                p["item_packs"] = {{"turbo_grant", false}};
            },
            "item_packs grants must be true when present"),
        InPlan(
            "a pack that nobody knows", Smallest,
            [](json& p) {
                // The known grant beside it is valid, so "wings" is the only thing wrong.
                p["item_packs"] = {{"turbo_grant", true}, {"wings", true}};
            },
            "unknown item_packs field"),
        InPlan(
            "box colours without boxes", Smallest,
            [](json& p) {
                // Colours depend on two other things, the preview and the item boxes, and this
                // record on Smallest brings neither.
                p["item_packs"] = {{"ap_box_colours", true}};
            },
            "item_packs.ap_box_colours needs warp_pad_preview and item boxes"),
        InPlan(
            "no global checks", Smallest, [](json& p) { p["global_checks"] = json::object(); }, "global_checks must be a nonempty record"),
        InPlan(
            "a global check that nobody knows", Smallest,
            [](json& p) {
                p["global_checks"] = {{"laps", true}};
            },
            "unknown global_checks field"),
        InPlan(
            "a global check switched off", Smallest,
            [](json& p) {
                // The name is a known one here, unlike in the fault above, so the value false is
                // what is refused.
                p["global_checks"] = {{"itemsanity", false}};
            },
            "global_checks entries must be true when present"),
        InPlan(
            "Zyrox removed by a number", Drawn, [](json& p) { p["racers"]["remove_playable_zyrox"] = 0; },
            "racers.remove_playable_zyrox must be true or false"),
        InPlan(
            "Zyrox removed and first", Drawn,
            [](json& p) {
                // Both fields are needed: the removal is allowed while another racer starts, and
                // racer 15 may start while he is not removed.
                p["racers"].update({{"remove_playable_zyrox", true}, {"starting_character", 15}});
            },
            "Zyrox cannot be removed and be the starting racer"),
        InPlan(
            "more locks than pads", Drawn, [](json& p) { p["racers"]["requested_locks"] = 28; }, Bounds),

        InPlan(
            "requirements as a word", Drawn, [](json& p) { p["pad_requirements"] = "vanilla"; }, "pad_requirements must be a mapping"),
        InPlan(
            "a mode that nobody knows", Drawn, [](json& p) { p["pad_requirements"]["mode"] = "none"; }, "pad_requirements.mode is unknown"),
        InPlan(
            "no fixed items", Smallest, [](json& p) { p["fixed_items"] = json::object(); }, "fixed_items must be a nonempty mapping"),
        InPlan(
            "fixed items switched off", Smallest,
            [](json& p) {
                p["fixed_items"] = {{"gems", false}};
            },
            "fixed_items holds keys, gems and zyrox_1_filler, true when present"),
        InPlan(
            "a pad less", Smallest, [](json& p) { p["pads"].erase(0); }, "physical pad or requirement registry mismatch"),
        InPlan(
            "a requirement of a new kind", Smallest,
            [](json& p) {
                // The new row joins the array as one object with two fields. Its predicate is well
                // formed, so the unknown kind "stage3" is what is wrong.
                p["requirements"].push_back({{"id", "stage3:1"}, {"predicate", keys(1)}});
            },
            "unknown requirement record: stage3:1"),
        InPlan(
            "a pad with a leading zero", Drawn,
            [](json& p) {
                // Drawn has the pad_requirements record, so a stage 1 row is allowed there. The
                // fault is the spelling of the pad number, 07 in place of 7.
                p["requirements"].push_back({{"id", "stage1:07"}, {"predicate", keys(1)}});
            },
            "malformed pad requirement id"),
        InPlan(
            "a key gate too many", Smallest,
            [](json& p) {
                // Id and predicate agree on 5 keys; the row is wrong because the registry has no
                // place for it.
                p["requirements"].push_back({{"id", "keys:5"}, {"predicate", keys(5)}});
            },
            "requirement registry mismatch"),
        InPlan(
            "a drawn requirement without the record", Smallest,
            [](json& p) {
                // The same kind of row as in Drawn, with a well-formed id, but Smallest has no
                // pad_requirements record to go with it.
                p["requirements"].push_back({{"id", "stage1:3"}, {"predicate", keys(1)}});
            },
            "a stage 1 record needs the pad_requirements record"),
        InPlan(
            "drawn and by hand", Drawn,
            [](json& p) {
                // Each row is well formed by itself, and the fault is that both speak of pad 3. On
                // Drawn the stage 1 row does not lack its record, so the clash is what remains.
                p["requirements"].push_back({{"id", "stage1:3"}, {"predicate", keys(1)}}),
                    p["requirements"].push_back({{"id", "manual:3"}, {"predicate", keys(1)}});
            },
            "a manual rule and a drawn requirement on one pad"),
        InPlan(
            "two keys that are three", Smallest, [](json& p) { Record(p["requirements"], "keys:2")["predicate"]["count"] = 3; },
            "physical hub requirement mismatch"),
        InPlan(
            "the same requirement twice", Smallest, [](json& p) { p["requirements"].push_back(p["requirements"][0]); }, "duplicate record identity: free"),
        InPlan(
            "more requirements than there can be", Smallest, [](json& p) { p["requirements"] = json(71, p["requirements"][0]); },
            "record array exceeds profile bounds"),

        InPlan(
            "features in another order", Races, [](json& p) { std::swap(p["required_features"][1], p["required_features"][2]); },
            "unsupported or inconsistent required content-plan features"),
        InPlan(
            "a feature that nothing uses", Smallest, [](json& p) { p["required_features"].push_back("lap_checks_v1"); },
            "unsupported or inconsistent required content-plan features"),
        InPlan(
            "no ledger", Smallest, [](json& p) { p["items"]["rows"] = json::object(); }, "item ledger rows"),
        InPlan(
            "more checks than there can be", Smallest, [](json& p) { p["checks"] = json(16385, p["checks"][0]); }, "check array bounds"),
        InPlan(
            "half of the pickups' settings", Pickups, [](json& p) { p["sanity"].erase("quennasanity"); }, "sanity settings missing"),
        InPlan(
            "repeated pickups without any", Garages,
            [](json& p) { p["track_checks"]["quenna"] = "global", p["required_features"].push_back("repeatable_pickups_v1"); },
            "repeatable pickup feature without Zyrox pickup families", true),
        InPlan(
            "the Kestra Mask without its track", Stocked, [](json& p) { p["required_features"].push_back("kestra_mask_v1"); },
            "Kestra Mask feature without a raced Kestra track and Itemsanity", true),
        InPlan(
            "a venue without Zyrox", Smallest, [](json& p) { p["required_features"].push_back("final_only_venue_v1"); },
            "final-only venue feature without Zyrox's races", true),
        InPlan(
            "carried rulings without the record", Smallest, [](json& p) { p["required_features"].push_back("carried_track_rulings_v1"); },
            "inconsistent carried track ruling feature", true),

        InPlan(
            "a record without a name", Smallest, [](json& p) { p["tracks"][0]["id"] = ""; }, "string outside supported byte bounds"),
        InPlan(
            "a record with a number for its name", Smallest, [](json& p) { p["tracks"][0]["id"] = 3; }, "expected string"),
        InPlan(
            "a record with a blank in its name", Smallest, [](json& p) { p["tracks"][0]["id"] = "retail 3"; }, "invalid identity string"),
    };
}
}  // namespace seed
