// Derives "required_features" from the plan's contents. The few features that can't be derived stay in the list.
#include "tests/ap/contract/seed_draft.h"
#include <algorithm>
#include <functional>

namespace seed {
namespace {
// `section` must be present: `plan` is const here, and operator[] on a const json can't add a
// missing key. An empty section gives false.
bool any(const json& plan, const char* section, const std::function<bool(const json&)>& test) { return std::ranges::any_of(plan[section], test); }

// Looks at the goal itself and at its direct terms; terms nested deeper aren't searched.
bool asksForQuenna(const json& goal) {
    if (goal["op"] == "quenna_banked") return true;
    return goal.contains("terms") && std::ranges::any_of(goal["terms"], [](const json& term) { return term["op"] == "quenna_banked"; });
}

// True: a Relic Race has no check for one of its tiers.
bool lacksRelics(const json& plan) {
    // `races` counts the track entries with a relic mode, `guarded` those on pad:17 when vanilla
    // pad rules and fixed gems apply together. A relic row covers at most min(base + extra, races
    // - guarded) races. With 5 races and none guarded, a row of 4 + 0 gives 4 < 5, true, and 5 + 0
    // gives false. With one guarded, each relic row gives true, since it can't cover more than 4.
    int races = 0, guarded = 0;
    for (const json& entry : plan["entries"]) races += entry["kind"] == "track" && std::ranges::count(entry["modes"], "relic");
    const bool vanilla = plan.contains("pad_requirements") && plan["pad_requirements"]["mode"] == "vanilla";
    if (vanilla && plan.contains("fixed_items") && plan["fixed_items"].contains("gems"))
        for (const json& pad : plan["pads"])
            for (const json& entry : plan["entries"])
                guarded += pad["id"] == "pad:17" && pad["entry_id"] == entry["id"] && entry["kind"] == "track" && std::ranges::count(entry["modes"], "relic");
    return any(plan["items"], "rows", [&](const json& row) {
        const i64 item = row["item"];
        return item >= ids::Items::id(FirstRelic) && item < ids::Items::id(FirstToken) &&
               std::min(int(row["base"]) + int(row["extra"]), races - guarded) < races;
    });
}
}  // namespace

// Replaces the list as a whole: a name that was in it stays only if its condition holds below or
// `declared` keeps it. Call this after the sections are filled, because many tags test just
// whether a section or key is present.
void RenewFeatures(json& plan) {
    // Copied before the assignment at the end, because `declared` looks names up in the old list.
    const json before = plan["required_features"];
    // Braces around one string make an array of one element, which push_back can extend.
    json tags = {"content_plan_v1"};
    const auto tag = [&](const char* name, bool used) {
        if (used) tags.push_back(name);
    };
    const auto has = [&](const char* section, const char* key = nullptr) { return plan.contains(section) && (!key || plan[section].contains(key)); };
    const auto declared = [&](const char* name) { tag(name, std::ranges::count(before, name) > 0); };
    const auto entry = [&](const std::function<bool(const json&)>& test) { return any(plan, "entries", test); };
    const auto check = [&](const char* kind) { return any(plan, "checks", [&](const json& check) { return check["kind"] == kind; }); };
    // Both ends count, unlike the half-open range in lacksRelics.
    const auto item = [&](i64 first, i64 last) {
        return any(plan["items"], "rows", [&](const json& row) { return row["item"] >= first && row["item"] <= last; });
    };

    tag("manual_pad_requirements_v1", any(plan, "requirements", [](const json& rule) { return std::string(rule["id"]).starts_with("manual:"); }));
    tag("crystal_entries_v1", entry([](const json& e) { return e["kind"] == "crystal"; }));
    tag("crystal_pickups_v1", check("crystal_pickup"));
    // Even arena ids count, except 18: 16 or 20 sets the tag, 17 and 18 don't.
    tag("arcade_crystals_v1", entry([](const json& e) { return e["kind"] == "crystal" && int(e["arena_id"]) % 2 == 0 && e["arena_id"] != 18; }));
    // The right side is an array with the one element trophy, so a track sets the tag as soon as
    // it has another mode, with or without trophy.
    tag("track_modes_v1", entry([](const json& e) { return e["kind"] == "track" && e["modes"] != json{"trophy"}; }));
    tag("podium_rungs_v1", has("track_checks", "podium_rungs"));
    tag("quenna_checks_v1", has("track_checks", "quenna"));
    tag("lettersanity_v1", has("track_checks", "lettersanity"));
    tag("relic_perfect_v1", has("track_checks", "relic_perfect"));
    tag("item_packs_v1", has("item_packs"));
    tag("character_unlocks_v1", has("racers"));
    tag("capability_packs_v1", has("capability"));
    tag("global_checks_v1", has("global_checks"));
    tag("item_boxes_v1", has("item_boxes"));
    tag("box_spots_v1", has("item_boxes", "spot_sets"));
    tag("crate_exclusions_v1", has("item_boxes", "crate_exclusions"));
    tag("box_count_v1", has("item_boxes", "box_count"));
    tag("seat_spots_v2", has("item_boxes", "seat_spots"));
    tag("cup_entries_v1", entry([](const json& e) { return e["kind"] == "cup"; }));
    tag("boss_encounters_v1", has("bosses"));
    tag("gem_cups_v1", entry([](const json& e) { return std::string(e["id"]).starts_with("entry/gem_cup:"); }));
    // The range covers the five items that Draft::ledger adds for `surfaces`.
    tag("surface_items_v1", item(ids::Items::id(ids::Items::Surface0), ids::Items::id(ids::Items::Surface0) + 4));
    tag("relic_tier_checks_v1", lacksRelics(plan));
    tag("pad_requirements_v1", has("pad_requirements"));
    tag("fixed_items_v1", has("fixed_items"));
    tag("vek_first_v1", has("adventure_structure"));
    tag("boss_opponents_v1", has("bosses", "opponent_shuffle"));
    tag("final_chaos_v1", has("bosses", "final_chaos"));
    // The value counts here too: 0 doesn't set the tag. `has` must come first, or the lookup would
    // add a sanity section to the plan.
    tag("itemboxsanity_v1", has("sanity") && plan["sanity"]["itemboxsanity"] != 0);
    tag("quennasanity_v1", has("sanity") && plan["sanity"]["quennasanity"] != 0);
    tag("sanity_exclusions_v2", has("sanity", "exclusion_version"));
    tag("quenna_shop_v1", has("quenna_shop"));
    tag("quenna_shop_key_tiers_v1", has("quenna_shop", "logic_scale"));
    tag("quenna_goal_v1", asksForQuenna(plan["goal"]));
    tag("pad_client_v1", has("pad_client"));
    tag("lap_checks_v1", check("lap"));
    tag("origin_letters_v1", any(plan, "tracks", [](const json& track) { return track.contains("letters"); }));
    tag("placed_track_letters_v1", any(plan, "tracks", [](const json& track) { return track.contains("placed_letters"); }));
    // No content of the plan is tested for this name, so it stays only if the caller has listed
    // it, as Draft::finish does.
    declared("repeatable_pickups_v1");
    tag("velmira_mask_boost_v1", any(plan, "checks", [](const json& check) { return check.contains("boost_with_mask"); }));
    declared("kestra_mask_v1");
    declared("final_only_venue_v1");
    declared("carried_track_rulings_v1");
    tag("track_fill_v1", any(plan, "packages", [](const json& package) { return package.contains("fill"); }));
    plan["required_features"] = tags;
}
}  // namespace seed
