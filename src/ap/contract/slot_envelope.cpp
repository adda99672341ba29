/*
 * Checks that the slot data is complete, that its options are well formed, and that they agree
 * with the plan. `readAll` sets the order: the options come first because the plan's reader needs
 * some of them, then the plan is read, then both are compared, and the hit characters follow
 * because they depend on the plan's opponents, locations and cups. All of this works on one
 * `Envelope`, and `handOver` moves its parts into the caller's reading at the end. A requirement
 * that isn't met throws, and `SlotData_Read` turns that into a refusal.
 */
#include "ap/contract/slot_envelope.h"

#include "ap/contract/content_plan_reader.h"
#include "ap/contract/plan_features.h"
#include "ap/contract/plan_records.h"
#include "core/log.h"

#include <algorithm>
#include <memory>

namespace {

// Refers to the caller's slot data and options without copying them, so both must outlive it. Only
// `rest` is a copy.
struct Envelope {
    const Json& slotData;
    const Json &sent, &plan;  // sent: the seed's "vek_options", without those that `SlotData_Read` has removed; plan: the seed's "content_plan"
    Json rest;                // after `readOptions`: the options that every seed has
    SlotOptions options;
    i32 boxCount = PlanItemBoxes::UsualCount;
    ContentPlan read;
    HitCharacterOptions hits;

    // `[]` on a constant Json needs an existing key, so `checkTopLevel` must have run before this.
    // `rest` can copy `sent` because it is declared after it.
    Envelope(const Json& data, const Json& seedOptions) : slotData(data), sent(seedOptions), plan(data["content_plan"]), rest(sent) {
        // The value for a seed that leaves the option out; `readOptions` overwrites it if the
        // option was sent.
        options.apItemTypeColors = true;
    }
    bool asksFor(const char* feature) const { return Plan_RequiresFeature(plan, feature); }
};

using Field = PlanField<SlotOptions>;
// A row gives the option's name, the rule for its value, the member that receives it and, for
// some, the text of the refusal.
constexpr Field DisplayFields[] = {
    {"death_link_send", rule::integer(0, 7), &SlotOptions::deathLinkSend},
    {"warp_pad_item_display", rule::integer(0, 1), &SlotOptions::warpPadItemDisplay},
    {"ap_item_type_colors", rule::flag, &SlotOptions::apItemTypeColors, "ap_item_type_colors must be true or false"},
};
// Two rows have no target and only check the value. `readSeed` sets `boxLocations` later, and
// `readOptions` reads the count into `boxCount`. A seed without boxes leaves "box_locations" out;
// false is refused.
constexpr Field BoxFields[] = {
    {"box_locations", rule::onlyTrue, {}, "box_locations must be true when present"},
    {"color_boxes_by_item", rule::flag, &SlotOptions::colorBoxesByItem, "color_boxes_by_item must be true or false"},
    {"item_box_count", rule::integer(1, 50)},
};
constexpr Field ProgressFields[] = {
    {"progressive_boost", rule::integer(0, 2), &SlotOptions::progressiveBoost},
    {"progressive_stats", rule::integer(0, 2), &SlotOptions::progressiveStats},
};
constexpr Field GoalFields[] = {
    {"goal_gems", rule::integer(0, 5), &SlotOptions::goalGems},
    {"goal_zyrox", rule::integer(0, 3), &SlotOptions::goalZyrox},
    {"goal_bosses", rule::integer(0, 4), &SlotOptions::goalBosses},
};
// Read after the comparisons with the plan. `compareAbilities` therefore takes the starting
// character from the JSON, not from `options`.
constexpr Field PlayFields[] = {
    {"starting_character", rule::integer(0, 15), &SlotOptions::startingCharacter},
    {"death_link", rule::integer(0, 4), &SlotOptions::deathLink},
    {"deathlink_amnesty", rule::integer(1, 30), &SlotOptions::deathLinkAmnesty},
    {"world_version", rule::identity, &SlotOptions::worldVersion},
};
// After the optional groups are erased, exactly the names in `BaseOptions` must be left. An option
// that some seeds lack belongs in a group of its own that `readOptions` erases; in this list it
// would become mandatory.
constexpr const char *BaseOptions[] = {"schema_version",    "world_version",     "content_plan",      "goal",
                                       "goal_zyrox",        "goal_bosses",       "goal_gems",         "starting_character",
                                       "character_unlocks", "progressive_boost", "progressive_stats", "hit_character",
                                       "death_link",        "deathlink_amnesty"},
                     *StatOptions[] = {"starting_stat_class", "pip_stats", "stat_source", "stat_owner", "stat_editing_allowed"},
                     *ArenaOptions[] = {"include_battle_arenas", "include_arcade_arenas", "crystalsanity"},
                     *RelicTiers[] = {"Sapphire Relic", "Gold Relic", "Platinum Relic"};
constexpr std::size_t LongestVersion = 31;

// A missing option is skipped and keeps its default. Whether it may be missing is decided
// elsewhere, by `ContentPlan_CheckRecordFields` or by the comparisons.
template <std::size_t N> void readPresent(const Json& options, const Field (&fields)[N], SlotOptions& into) {
    for (const Field& field : fields)
        if (const Json* value = ContentPlan_Member(options, field.name)) ContentPlan_ReadField(*value, field, into);
}

template <std::size_t N> std::size_t countPresent(const Json& record, const char* const (&names)[N]) {
    return static_cast<std::size_t>(std::count_if(std::begin(names), std::end(names), [&record](const char* name) { return record.contains(name); }));
}

void checkTopLevel(const Json& slotData) {
    static constexpr const char *Needed[] = {"schema_version", "content_plan", "vek_options"},
                                *Others[] = {"hit_character_encounters", "trap_identities", "win_logic"};
    // The comparison of sizes finds unknown members without listing them. The three needed ones
    // with "win_logic" and one unknown member make 5, but only 3 + 1 are expected, so the record
    // is refused.
    const bool isWhole = countPresent(slotData, Needed) == std::size(Needed) && slotData.size() == std::size(Needed) + countPresent(slotData, Others);
    ContentPlan_Require(isWhole, "unsupported or incomplete record fields");
    // Called only for its check; the number itself is stored in `handOver`.
    ContentPlan_ReadExactInteger(slotData["schema_version"], SeedStatus::OldestSchema, SeedStatus::NewestSchema);
    ContentPlan_Require(slotData["vek_options"].is_object(), "content-plan envelope must be an object");
}

void readStats(const Json& sent, SlotOptions& options) {
    const Json *statClass = ContentPlan_Member(sent, "starting_stat_class"), *pips = ContentPlan_Member(sent, "pip_stats");
    if (statClass) options.startingStatClass = ContentPlan_ReadExactInteger(*statClass, 1, 4);
    // Only the presence of "pip_stats" carries meaning, so any value other than 1 is refused.
    ContentPlan_Require(!pips || (pips->is_number_integer() && *pips == 1), "pip_stats must be 1 when present");
    options.pipStats = pips != nullptr;
    const Json *source = ContentPlan_Member(sent, "stat_source"), *owner = ContentPlan_Member(sent, "stat_owner"),
               *editing = ContentPlan_Member(sent, "stat_editing_allowed");
    // `!` turns the pointers into present or missing, so this demands all three options or none.
    // Thanks to that, `owner` and `editing` can be used below once `source` is known to be there.
    ContentPlan_Require(!source == !owner && !source == !editing, "stat_source, stat_owner and stat_editing_allowed must be sent together");
    if (!source) return;
    options.statSource = ContentPlan_ReadExactInteger(*source, 1, 2);
    options.statEditing = options.statSource == SlotOptions::EditableStats;
    // "stat_editing_allowed" adds nothing new: it must equal what follows from the source. If the
    // stats are items, it must be false, and `statEditingOwner` becomes 0.
    ContentPlan_Require(*editing == options.statEditing,
                        "stat_source, stat_owner and stat_editing_allowed must be editable stats or Progressive Stats together");
    options.statOwner = ContentPlan_ReadExactInteger(*owner, 1, 2);
    options.statEditingOwner = options.statEditing ? options.statOwner : 0;
}

void checkRelics(const Json& sent) {
    const Json* relics = ContentPlan_Member(sent, "relic_progression");
    if (!relics) return;
    const auto isFlag = [relics](const char* tier) { return relics->contains(tier) && (*relics)[tier].is_boolean(); };
    // Three entries with all three tiers among them leave no room for an unknown name. The values
    // are only checked here, not stored.
    ContentPlan_Require(relics->size() == std::size(RelicTiers) && std::all_of(std::begin(RelicTiers), std::end(RelicTiers), isFlag),
                        "relic_progression must name the three relic tiers with boolean values");
}

// A seed may leave out some options. The rest must be exactly the options that every seed has.
void readOptions(Envelope& it) {
    readPresent(it.sent, DisplayFields, it.options);
    readStats(it.sent, it.options);
    readPresent(it.sent, BoxFields, it.options);
    // Read apart from the table, because the count has no member in `SlotOptions`. A missing
    // option gives the usual count.
    it.boxCount = ContentPlan_ReadIntOr(it.sent, "item_box_count", PlanItemBoxes::UsualCount);
    checkRelics(it.sent);

    // Only `rest` loses these options. `sent` must keep them, since the comparisons with the plan
    // look there.
    for (const Field& field : DisplayFields) it.rest.erase(field.name);
    for (const Field& field : BoxFields) it.rest.erase(field.name);
    for (const char* name : StatOptions) it.rest.erase(name);
    for (const char* name : ArenaOptions) it.rest.erase(name);
    it.rest.erase("relic_progression");
    // Also makes sure that the base options exist, which the uses of `sent[...]` below and in the
    // comparisons rely on.
    ContentPlan_CheckRecordFields(it.rest, BaseOptions);

    const Json& sent = it.sent;
    // The type is tested as well, because JSON numbers compare by value and 18.0 would otherwise
    // equal 18.
    ContentPlan_Require(sent["schema_version"].is_number_integer() && sent["schema_version"] == it.slotData["schema_version"] && sent["content_plan"] == true,
                        "inconsistent content-plan envelope");
    ContentPlan_Require(sent["goal"].is_number_integer() && sent["goal"] == -1 && sent["character_unlocks"].is_boolean() && sent["hit_character"].is_boolean(),
                        "unsupported content-plan options");
    readPresent(sent, ProgressFields, it.options);
    ContentPlan_CheckJsonBudget(sent);
}

void compareAbilities(const Envelope& it) {
    const ContentPlan& plan = it.read;
    const Json& sent = it.sent;
    // Works in both directions: the newest schema without the feature is refused, and so is an
    // older schema with it.
    ContentPlan_Require(it.asksFor("track_fill_v1") == (it.slotData["schema_version"] == SeedStatus::NewestSchema),
                        "track fill required feature and room schema disagree");
    // The starting character is compared only if the plan has a record of racers, as there is
    // nothing to compare it with otherwise.
    ContentPlan_Require(sent["character_unlocks"] == plan.racers.present && (!plan.racers.present || sent["starting_character"] == plan.racers.startingRacer),
                        "character envelope disagrees with the plan's racers record");
    ContentPlan_Require(it.options.progressiveBoost == plan.capability.boostMode && it.options.progressiveStats == plan.capability.statsMode,
                        "capability envelope disagrees with the plan's capability record");
    // The option, the extra block and the plan must all say the same. `readHits` relies on this
    // when it looks at the plan alone.
    ContentPlan_Require(sent["hit_character"] == plan.globalChecks.hitCharacter &&
                            it.slotData.contains("hit_character_encounters") == plan.globalChecks.hitCharacter,
                        "Hit Character envelope or block disagrees with the plan's global_checks record");
    const bool areStatsItems = plan.capability.statsMode != 0, isToldSo = it.options.statSource == SlotOptions::StatsAreItems;
    // With a `statsMode` of 2, for example, the source must be `StatsAreItems` and the owner 2.
    // With mode 0, that source is refused.
    ContentPlan_Require(areStatsItems == isToldSo && (!isToldSo || it.options.statOwner == plan.capability.statsMode),
                        "a Progressive Stats plan must send stat_source 1 with its mode as stat_owner");
}

void compareBoxes(const Envelope& it) {
    const PlanItemBoxes& boxes = it.read.boxes;
    // The count may be sent only if it differs from the usual one. A plan with the usual count is
    // refused if "item_box_count" is present, even with the right number.
    const bool areSent = it.sent.contains("box_locations"), hasOwnCount = boxes.enabled && boxes.count != PlanItemBoxes::UsualCount;
    ContentPlan_Require(areSent == boxes.enabled && it.sent.contains("color_boxes_by_item") == areSent,
                        "box envelope disagrees with the plan's item_boxes record");
    ContentPlan_Require(it.sent.contains("item_box_count") == hasOwnCount && (!hasOwnCount || it.boxCount == boxes.count),
                        "item_box_count envelope disagrees with plan");
}

void compareArenas(const Envelope& it) {
    const std::size_t count = countPresent(it.sent, ArenaOptions);
    // Without arena entries in the plan, none of the three options may appear, not even as false.
    if (!it.asksFor("crystal_entries_v1")) return ContentPlan_Require(count == 0, "arena options without arena entries");
    // All three must be present before `[]` is used on them. Battle arenas must be on, while the
    // other two follow the features that the plan requires.
    const bool isSame = count == std::size(ArenaOptions) && it.sent["include_battle_arenas"] == true &&
                        it.sent["include_arcade_arenas"] == it.asksFor("arcade_crystals_v1") && it.sent["crystalsanity"] == it.asksFor("crystal_pickups_v1");
    ContentPlan_Require(isSame, "arena options disagree with plan");
}

// The options are read here and compared at once. Gems are held against the plan's goal, but Zyrox
// and the bosses against its record of bosses.
void compareGoal(Envelope& it) {
    readPresent(it.sent, GoalFields, it.options);
    const SlotOptions& options = it.options;
    ContentPlan_Require(options.goalGems == it.read.goal.gemCount && options.goalZyrox == it.read.bosses.zyroxGoal &&
                            options.goalBosses == it.read.bosses.bossesRequired,
                        "goal envelope disagrees with plan");
}

void logBosses(const ContentPlan& plan) {
    const PlanBosses& bosses = plan.bosses;
    if (!bosses.present) return;
    const auto seat = [&plan](std::size_t encounter) { return plan.encounters[encounter].seat; };
    ApLog_Print("[AP CFG] content_plan bosses: opponents=%d,%d,%d,%d final=%d kit=%d easing=%d%s\n", seat(0), seat(1), seat(2), seat(3),
                seat(PlanEncounter::ZyroxFinal), bosses.kitShuffle, bosses.lossEasing, bosses.allCompatible ? " zyrox composed" : "");
}

// Without shuffled opponents this is the retail roster. Otherwise the encounters in the plan
// replace their own places, and the others keep the retail character.
HitRoster rosterOf(const ContentPlan& plan) {
    if (!plan.bosses.opponentShuffle) return RetailRoster;
    HitRoster roster = RetailRoster;
    for (std::size_t i = 0; i < plan.encounters.size(); ++i)
        if (plan.encounters[i].present) roster.characters[i] = plan.encounters[i].seat;
    // Set by comparison and not by the option, so a shuffle that happens to give the retail order
    // doesn't count as drawn.
    roster.isDrawn = roster.characters != RetailRoster.characters;
    return roster;
}

// Wins unlock the guests (characters 8 to 15), or a number of Keys if the seed has none of these wins. A guest for whom no wins are listed needs neither.
// Schema 2 of "hit_character_encounters" lacks the number of Keys, so there is nothing to check.
void checkFallbacks(const HitCharacterOptions& hits, const std::vector<i64>& locations) {
    // The binary search needs `locations` in ascending order; otherwise it could miss wins that
    // are in the plan.
    const auto isInPlan = [&locations](i64 location) { return std::binary_search(locations.begin(), locations.end(), location); };
    for (const HitCharacterOptions::Unlock& unlock : hits.unlocks) {
        // If a guest lists wins 500 and 501 and the plan has neither, a number of Keys above 0 is
        // required. If the plan has 500, or the guest lists no wins, such a number is refused.
        const bool hasRace = std::any_of(unlock.wins.begin(), unlock.wins.end(), isInPlan), needsKeys = !hasRace && !unlock.wins.empty();
        ContentPlan_Require(hits.schema == 2 || needsKeys == (unlock.fallbackKeys > 0),
                            "hit_character_encounters fallback disagrees with the plan's unlock wins");
    }
}

void readHits(Envelope& it) {
    // Nothing is skipped unnoticed here, since `compareAbilities` has already refused a block that
    // the plan doesn't ask for.
    if (!it.read.globalChecks.hitCharacter) return;
    it.hits = ContentPlan_ReadHitCharacterBlock(it.slotData, rosterOf(it.read));
    checkFallbacks(it.hits, it.read.locations);
    // Sets make the comparison independent of order and repetition: several pads with the same cup
    // count once. Cups with a negative index are left out.
    std::set<i32> cups, ordered;
    for (const PlanPad& pad : it.read.pads)
        if (pad.isCup && pad.cupIndex >= 0) cups.insert(pad.cupIndex);
    for (const auto& [cup, order] : it.hits.poolCups) ordered.insert(cup);
    ContentPlan_Require(cups == ordered, "hit_character_encounters content_cups disagrees with the plan's cups");
}

void logShop(const ContentPlan& plan) {
    if (plan.shop.slots) ApLog_Print("[AP QUENNA SHOP] content_plan slots=%d goal=%d hints=%d\n", plan.shop.slots, plan.goal.quennaCount, plan.shop.hints);
}

void readAll(Envelope& it, bool spoilerItems) {
    readOptions(it);
    // Creating the reader is enough to fill `it.read`. It needs the colour option, which is why
    // `readOptions` must come first.
    ContentPlanReader(it.plan, it.read, {.spoilerItems = spoilerItems, .colouredBoxes = it.options.colorBoxesByItem});
    compareAbilities(it);
    compareBoxes(it);
    compareArenas(it);
    compareGoal(it);
    readPresent(it.sent, PlayFields, it.options);
    ContentPlan_Require(it.options.worldVersion.size() <= LongestVersion, "runtime text buffer exceeded");
    logBosses(it.read);
    readHits(it);
    logShop(it.read);
}

// Missing members become 0 or an empty text. The plan must have been accepted before, because
// `plan["checks"]` has to exist.
void readNames(const Json& plan, IdTable<CheckLabel>& names) {
    for (const Json& check : plan["checks"])
        names[check.value("location", i64(0))] = {check.value("display_name", std::string()), check.value("kind", std::string())};
}

void handOver(Envelope& it, SeedReading& seed) {
    // The schema makes the seed count as loaded once the reading is applied; until here it is 0.
    seed.schema = it.slotData["schema_version"];
    // Moves the parts out, so the envelope's options, plan and hit characters must not be used
    // afterwards.
    seed.options = std::move(it.options);
    seed.plan = std::move(it.read);
    seed.hits = std::move(it.hits);
    if (const Json* traps = ContentPlan_Member(it.slotData, "trap_identities")) seed.traps = TrapIdentities_Read(*traps);
}

}  // namespace

bool SlotDataEnvelope(const Json& slotData, const Json& options, bool spoilerItems, SeedReading& seed) {
    // Slot data without any sign of a plan is no error. If only one of the two places has
    // "content_plan", reading goes on and the checks refuse the seed.
    if (!slotData.contains("content_plan") && !options.contains("content_plan")) return false;
    checkTopLevel(slotData);
    const auto envelope = std::make_unique<Envelope>(slotData, options);
    readAll(*envelope, spoilerItems);
    // Must come before `handOver`, which moves the plan together with these names.
    readNames(envelope->plan, envelope->read.checkNames);
    handOver(*envelope, seed);
    return true;
}
