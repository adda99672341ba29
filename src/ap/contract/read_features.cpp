// Checks a seed's list of required features against its plan.
#include "ap/contract/location_catalogue.h"
#include "ap/contract/plan_features.h"
#include "ap/contract/plan_sections.h"

#include "core/ids/item.h"

namespace Items = ids::Items;

namespace {

// Works out which features a plan uses and refuses the plan unless its own required_features list
// says the same. PlanSection_Features scans the entries, then the items, then the checks; the
// findings go into Scan or the shared ReaderTables, and the Features table turns them into tags.
// The order matters: the item scan needs the number of relic races that the entry scan counts, and
// the tests in the table need all the scans done. Some tests also read the plan's bosses,
// trackChecks and globalChecks, which must be filled before this runs.
struct Scan {  // which kinds of races and items the plan has
    ReaderTables& tables;
    bool hasArenas = false, hasArcadeArenas = false, hasCups = false, hasGemCups = false, hasFurtherModes = false;
    bool hasSurfaceItems = false, hasFewerRelics = false;  // hasFewerRelics: a relic tier has fewer checks than there are relic races
};

// A value that isn't an array holds nothing, so callers needn't check the type first.
bool holds(const Json& list, const char* text) { return list.is_array() && std::find(list.begin(), list.end(), text) != list.end(); }

// Sorts one entry by its kind. Crystal arenas and cups set their own flags, boss races and boss
// cups set none, and any other kind is taken as a race that must have "modes", since at() throws
// without it.
void scanEntry(const std::string& id, const Json& entry, Scan& scan) {
    const Json& kind = entry.at("kind");
    if (kind == "crystal") {
        const i32 arena = ContentPlan_ReadExactInteger(entry.at("arena_id"), 18, 24);
        scan.hasArenas = true;
        // Of the arena ids 18 to 24, only 20, 22 and 24 count here: arena 20 sets the flag, arena
        // 21 leaves it as it was.
        scan.hasArcadeArenas |= arena == 20 || arena == 22 || arena == 24;
    } else if (kind == "cup") {
        scan.hasCups = true;
        scan.hasGemCups |= id.starts_with("entry/gem_cup:");
    } else if (kind != "boss_race" && kind != "boss_cup") {
        const Json& modes = entry.at("modes");
        // Compares the whole list, so only exactly ["trophy"] leaves the flag alone. ["trophy",
        // "relic"] sets it, and so does an empty list.
        scan.hasFurtherModes |= modes != Json::array({"trophy"});
        // Adds 1 for each race with a Relic Race. scanItems uses the sum, so every entry must be
        // scanned before it.
        scan.tables.relicEntryCount += holds(modes, "relic");
    }
}

// Returns the id of the entry whose Relic Race has no checks for relics; empty: none. Only a seed with the original game's pad requirements, and with the Gems
// in their cups, can have such an entry, on pad 17.
std::string findGuardedRelicEntry(const ReaderTables& tables) {
    const Json* pad = RecordIndex_Find(tables.pads, "pad:17");
    if (tables.padRequirementMode != PadRequirementMode::Vanilla || !tables.fixedItems.gems || !pad) return {};
    const Json* entryId = ContentPlan_Member(*pad, "entry_id");
    // A missing entry_id, or one that isn't a string, leaves entry null, and the pad then counts
    // as having no Relic Race.
    const Json* entry = entryId && entryId->is_string() ? RecordIndex_Find(tables.entries, entryId->get_ref<const std::string&>()) : nullptr;
    const bool isRelicRace = entry && entry->at("kind") == "track" && holds(entry->at("modes"), "relic");
    // entryId can be dereferenced here because isRelicRace is true only if an entry was found
    // through it.
    return isRelicRace ? entryId->get<std::string>() : std::string();
}

// Reads the item ledger for surface items and for the number of relics in each tier. It also
// stores the guarded relic entry in the tables, because the number of open relic races depends on
// it.
void scanItems(Scan& scan) {
    ReaderTables& tables = scan.tables;
    const Json* rows = ContentPlan_Member(tables.root["items"], "rows");
    ContentPlan_Require(rows && rows->is_array(), "item ledger rows");
    tables.guardedRelicEntry = findGuardedRelicEntry(tables);
    // The bool counts as 1 when there is a guarded entry: 16 relic races with one guarded leave 15
    // open.
    const i64 openRaces = tables.relicEntryCount - !tables.guardedRelicEntry.empty();
    for (const Json& row : *rows) {
        const i64 item = ContentPlan_ReadExactInteger(row.at("item"), 1, INT32_MAX);
        // The upper bound is excluded, so the range covers Surface0 and the four items after it.
        scan.hasSurfaceItems |= item >= Items::id(Items::Surface0) && item < Items::id(Items::Surface0 + 5);
        // The three relic items must have consecutive ids starting at SapphireRelic, as the
        // difference is used as an index from 0 to 2. All other items are skipped before their
        // base and extra are read.
        const i64 tier = item - Items::id(Items::SapphireRelic);
        if (tier < 0 || tier > 2) continue;
        const i64 base = ContentPlan_ReadExactInteger(row.at("base"), 0, INT32_MAX), extra = ContentPlan_ReadExactInteger(row.at("extra"), 0, INT32_MAX);
        // Both numbers may go up to INT32_MAX, so the sum is made in i64, where it can't overflow.
        tables.relicTierTotals[static_cast<std::size_t>(tier)] = base + extra;
        // A tier can't have more checks than open races. With 16 relic races, 18 relics give
        // min(18, 16) = 16 and the flag stays off, while 12 relics set it. With a guarded race
        // only 15 are open, so any tier in the ledger sets it.
        scan.hasFewerRelics |= std::min(base + extra, openRaces) < tables.relicEntryCount;
    }
}

// Notes which kinds of checks occur and indexes those that have a location, both by location and
// by owner.
void scanChecks(ReaderTables& tables) {
    const Json& checks = tables.root["checks"];
    ContentPlan_Require(checks.is_array() && checks.size() <= 16384, "check array bounds");
    std::vector<i64>& locations = tables.plan.locations;
    for (const Json& check : checks) {
        const Json& kind = check.at("kind");
        // The kinds are noted before the location is looked at, so a check without a location
        // still makes its feature needed.
        tables.hasCrystalPickups |= kind == "crystal_pickup";
        tables.hasLapChecks |= kind == "lap";
        tables.hasCupSweep |= kind == "cup_sweep";
        const Json* location = ContentPlan_Member(check, "location");
        if (!location || !location->is_number_integer()) continue;
        locations.push_back(location->get<i64>());
        // The indexes keep pointers into the plan's JSON, so the checks array must not be changed
        // or moved while they are in use.
        tables.races.planned.emplace(locations.back(), &check);
        if (const Json* owner = ContentPlan_Member(check, "owner"); owner && owner->is_string())
            tables.races.plannedOf[owner->get_ref<const std::string&>()].push_back(&check);
    }
    // unique only drops equal neighbours, so the sort has to come first: 7, 3, 7 becomes 3, 7, 7
    // and then 3, 7.
    std::sort(locations.begin(), locations.end());
    locations.erase(std::unique(locations.begin(), locations.end()), locations.end());
}

// Looks at the goal itself and at the direct terms of an "all" goal. A Quenna term inside an "any"
// goal, or nested deeper, doesn't count, as the goal could be met without it or isn't searched
// that far.
bool wantsQuenna(const Json& goal) {  // true: the goal requires banked Quenna
    // value() throws on anything but an object, hence the is_object test. Without an "op" it gives
    // null, which equals no name.
    const auto isQuenna = [](const Json& term) { return term.is_object() && term.value("op", Json()) == "quenna_banked"; };
    const Json* terms = ContentPlan_Member(goal, "terms");
    const bool isOneOfAll = terms && terms->is_array() && goal.value("op", Json()) == "all" && std::any_of(terms->begin(), terms->end(), isQuenna);
    return isQuenna(goal) || isOneOfAll;
}

// Gives 0, meaning off, for a plan without the sanity section. If the section is there, it must
// have both settings, even though only one is read.
i32 readSanity(const ReaderTables& tables, const char* name, i32 highest) {
    const Json* sanity = ContentPlan_Member(tables.root, "sanity");
    if (!sanity) return 0;
    ContentPlan_Require(sanity->contains("itemboxsanity") && sanity->contains("quennasanity"), "sanity settings missing");
    // The check above must stay: reading a missing key with [] from a const Json is undefined.
    return ContentPlan_ReadExactInteger((*sanity)[name], 0, highest);
}

bool always(const Scan&) { return true; }
bool hasZyroxRaces(const Scan& scan) { return scan.tables.plan.bosses.present && scan.tables.plan.bosses.zyroxGoal != PlanBosses::ZyroxOff; }
// The sanity section only has to be present here; its settings may both be 0.
bool hasZyroxPickups(const Scan& scan) { return hasZyroxRaces(scan) && (scan.tables.root.contains("sanity") || scan.tables.plan.trackChecks.quennaMode == 2); }
bool hasKestraRaces(const Scan& scan) {
    const bool isKnown = !g_communityTables.kestraPairs.empty();  // if the files of Kestra Madness aren't known, any package may be this track
    return scan.tables.plan.globalChecks.itemsanity && !(isKnown ? KestraTrack_FindTracks(scan.tables.root).empty() : scan.tables.packages.empty());
}

// A plan needs a feature if `test` passes, or, without a test, if the plan has the `section`. If a `member` is named, the section or one of its elements must
// have it. A feature with a `sentence` is optional: a plan that lists the feature is refused with this sentence if the test fails.
struct Feature {
    const char* tag;
    // These two are used only if there is no test. A member without a section would have no
    // effect.
    const char *section = nullptr, *member = nullptr;
    bool (*test)(const Scan& scan) = nullptr;
    const char* sentence = nullptr;
};
// The order of the rows is part of the format. Tags are collected in this order and compared with
// the plan's list as an ordered array, so moving a row would refuse plans that list both tags the
// old way round.
constexpr Feature Features[] = {
    {.tag = "content_plan_v1", .test = always},
    {.tag = "manual_pad_requirements_v1", .test = [](const Scan& scan) { return !scan.tables.manualRequirements.empty(); }},
    {.tag = "crystal_entries_v1", .test = [](const Scan& scan) { return scan.hasArenas; }},
    {.tag = "crystal_pickups_v1", .test = [](const Scan& scan) { return scan.tables.hasCrystalPickups; }},
    {.tag = "arcade_crystals_v1", .test = [](const Scan& scan) { return scan.hasArcadeArenas; }},
    {.tag = "track_modes_v1", .test = [](const Scan& scan) { return scan.hasFurtherModes; }},
    {.tag = "podium_rungs_v1", .test = [](const Scan& scan) { return scan.tables.plan.trackChecks.podiumRungs != 0; }},
    {.tag = "quenna_checks_v1", .test = [](const Scan& scan) { return scan.tables.plan.trackChecks.quennaMode != 0; }},
    {.tag = "lettersanity_v1", .test = [](const Scan& scan) { return scan.tables.plan.trackChecks.lettersanity != 0; }},
    {.tag = "relic_perfect_v1", .test = [](const Scan& scan) { return scan.tables.plan.trackChecks.relicPerfect; }},
    {.tag = "item_packs_v1", .section = "item_packs"},
    {.tag = "character_unlocks_v1", .section = "racers"},
    {.tag = "capability_packs_v1", .section = "capability"},
    {.tag = "global_checks_v1", .section = "global_checks"},
    {.tag = "item_boxes_v1", .section = "item_boxes"},
    {.tag = "box_spots_v1", .section = "item_boxes", .member = "spot_sets"},
    {.tag = "crate_exclusions_v1", .section = "item_boxes", .member = "crate_exclusions"},
    {.tag = "box_count_v1", .section = "item_boxes", .member = "box_count"},
    {.tag = "seat_spots_v2", .section = "item_boxes", .member = "seat_spots"},
    {.tag = "cup_entries_v1", .test = [](const Scan& scan) { return scan.hasCups; }},
    {.tag = "boss_encounters_v1", .section = "bosses"},
    {.tag = "gem_cups_v1", .test = [](const Scan& scan) { return scan.hasGemCups; }},
    {.tag = "surface_items_v1", .test = [](const Scan& scan) { return scan.hasSurfaceItems; }},
    {.tag = "relic_tier_checks_v1", .test = [](const Scan& scan) { return scan.hasFewerRelics; }},
    {.tag = "pad_requirements_v1", .section = "pad_requirements"},
    {.tag = "fixed_items_v1", .section = "fixed_items"},
    {.tag = "vek_first_v1", .section = "adventure_structure"},
    {.tag = "boss_opponents_v1", .section = "bosses", .member = "opponent_shuffle"},
    {.tag = "final_chaos_v1", .section = "bosses", .member = "final_chaos"},
    {.tag = "itemboxsanity_v1", .test = [](const Scan& scan) { return readSanity(scan.tables, "itemboxsanity", 50) != 0; }},
    {.tag = "quennasanity_v1", .test = [](const Scan& scan) { return readSanity(scan.tables, "quennasanity", 3) != 0; }},
    {.tag = "sanity_exclusions_v2", .section = "sanity", .member = "exclusion_version"},
    {.tag = "quenna_shop_v1", .section = "quenna_shop"},
    {.tag = "quenna_shop_key_tiers_v1", .section = "quenna_shop", .member = "logic_scale"},
    {.tag = "quenna_goal_v1", .test = [](const Scan& scan) { return scan.tables.hasQuennaGoal; }},
    {.tag = "pad_client_v1", .section = "pad_client"},
    {.tag = "lap_checks_v1", .test = [](const Scan& scan) { return scan.tables.hasLapChecks; }},
    {.tag = "origin_letters_v1", .section = "tracks", .member = "letters"},
    {.tag = "placed_track_letters_v1", .section = "tracks", .member = "placed_letters"},
    {.tag = "repeatable_pickups_v1", .test = hasZyroxPickups, .sentence = "repeatable pickup feature without Zyrox pickup families"},
    {.tag = "velmira_mask_boost_v1", .section = "checks", .member = "boost_with_mask"},
    {.tag = "kestra_mask_v1", .test = hasKestraRaces, .sentence = "Kestra Mask feature without a raced Kestra track and Itemsanity"},
    {.tag = "final_only_venue_v1", .test = hasZyroxRaces, .sentence = "final-only venue feature without Zyrox's races"},
    {.tag = "carried_track_rulings_v1", .section = "track_ruling_sources"},
    {.tag = "track_fill_v1", .section = "packages", .member = "fill"},
};

// Decides whether a feature's tag goes into the list that the plan must match.
bool isNeeded(const Feature& feature, const Scan& scan) {
    const Json& root = scan.tables.root;
    if (feature.sentence) {
        const bool isListed = Plan_RequiresFeature(root, feature.tag);
        ContentPlan_Require(!isListed || feature.test(scan), feature.sentence);
        // Returns the plan's own choice rather than the test's result. A plan that passes the test
        // but doesn't list the feature is therefore accepted too.
        return isListed;
    }
    if (feature.test) return feature.test(scan);
    const Json* section = ContentPlan_Member(root, feature.section);
    // Without a member the section's presence is enough, even if it is empty.
    if (!section || !feature.member) return section != nullptr;
    const auto hasMember = [&feature](const Json& record) { return record.contains(feature.member); };
    // In an array one element with the member is enough, for example a single track with
    // "letters". An empty array has none, so the feature isn't needed.
    return section->is_array() ? std::any_of(section->begin(), section->end(), hasMember) : hasMember(*section);
}

}  // namespace

void PlanSection_Features(ReaderTables& tables) {
    Scan scan{tables};
    // Must be set before the loop over Features, because the test of quenna_goal_v1 reads it.
    tables.hasQuennaGoal = wantsQuenna(tables.root["goal"]);
    for (const auto& [id, entry] : tables.entries) scanEntry(id, *entry, scan);
    scanItems(scan);
    scanChecks(tables);
    for (const Feature& feature : Features)
        if (isNeeded(feature, scan)) tables.featureTags.emplace_back(feature.tag);
    // An exact comparison: a missing tag, an extra one, a duplicate or a different order refuses
    // the plan.
    ContentPlan_Require(tables.root["required_features"] == tables.featureTags, "unsupported or inconsistent required content-plan features");
}
