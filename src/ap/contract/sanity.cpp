/*
 * Validates the plan's "sanity" object and turns each crate or fruit that it picks into a check in
 * the caller's table. SanityReader reads the settings on construction; read() then gathers the
 * races and the listed locations, since every track record is compared with both. For each record,
 * readTrack() settles the counts and exclusions, and readPicks() matches the picks with the listed
 * checks. The remaining functions tell other code which counts and exclusions apply to a package,
 * from the same community tables.
 */
#include "ap/contract/sanity.h"

#include "ap/contract/plan_features.h"
#include "ap/contract/plan_records.h"

#include <algorithm>

namespace {

constexpr i32 MostCrates = 50, OldExclusions = 1, NewExclusions = 2;

// Looks in sanityCounts first, so its row wins if both tables have the level. `level` is a digest
// for a custom track and the track's id otherwise, as levelOf() returns it.
const PickupCountRow* findCounts(std::string_view level) {
    for (const auto& table : {g_communityTables.sanityCounts, g_communityTables.rulingCounts})
        if (const auto row = std::ranges::find(table, level, &PickupCountRow::track); row != table.end()) return &*row;
    return nullptr;
}

struct Settings {
    i32 crates = 0, quenna = 0;  // crates: how many weapon crates of one track may be checks; quenna: bit 0 Quenna crates, bit 1 loose fruit
    i32 shortcuts = 0, exclusions = OldExclusions;

    // With crates = 10 and 7 available, 7 weapon crates may be picked. With quenna = 2, no Quenna
    // crates may be picked, but all loose fruit may.
    i32 mostOf(PickupFamily family, i32 available) const {
        if (family == PickupFamily::WeaponCrate) return std::min(available, crates);
        return quenna & (family == PickupFamily::QuennaCrate ? 1 : 2) ? available : 0;
    }
};

Settings readSettings(const Json& sanity, const PlanCapability& capability) {
    Settings settings;
    // A copy, because the optional version fields are erased below. The exact field lists then
    // need just two forms, with and without the difficulty.
    Json core = sanity;
    // If the field is given, it must be 2. A seed without it keeps OldExclusions, which matters in
    // excluded().
    if (const Json* version = ContentPlan_Member(sanity, "exclusion_version"))
        settings.exclusions = ContentPlan_ReadExactInteger(*version, NewExclusions, NewExclusions);
    // The number is checked for its range and then dropped; no setting depends on it.
    if (const Json* version = ContentPlan_Member(sanity, "rules_version")) ContentPlan_ReadExactInteger(*version, 1, 7);
    const Json* difficulty = ContentPlan_Member(sanity, "logic_difficulty");
    if (core.is_object()) core.erase("exclusion_version"), core.erase("rules_version");
    if (difficulty)
        ContentPlan_CheckRecordFields(core, {"itemboxsanity", "quennasanity", "shortcut_knowledge", "tracks", "logic_difficulty", "boost_blue_fire"});
    else
        ContentPlan_CheckRecordFields(core, {"itemboxsanity", "quennasanity", "shortcut_knowledge", "tracks"});

    // A seed without "logic_difficulty" has no Blue Fire field of its own, so the capability's
    // value stands.
    bool blueFire = capability.boostBlueFire;
    if (difficulty) {
        ContentPlan_Require(core["boost_blue_fire"].is_boolean(), "sanity Blue Fire setting");
        blueFire = core["boost_blue_fire"].get<bool>();
        const i32 level = ContentPlan_ReadExactInteger(*difficulty, 0, 2);
        // If the plan has a capability, the sanity object must repeat its difficulty and Blue Fire
        // setting exactly. Without one, the object's own values are accepted.
        ContentPlan_Require(!capability.present || (level == capability.logicDifficulty && blueFire == capability.boostBlueFire),
                            "sanity object settings mismatch");
    }
    ContentPlan_Require(!blueFire || capability.boostMode, "sanity Blue Fire needs boost");
    settings.crates = ContentPlan_ReadExactInteger(core["itemboxsanity"], 0, MostCrates);
    settings.quenna = ContentPlan_ReadExactInteger(core["quennasanity"], 0, 3);
    settings.shortcuts = ContentPlan_ReadExactInteger(core["shortcut_knowledge"], 0, 2);
    // An object that selects neither crates nor fruit is refused; a seed without such checks can't
    // express that with zeros here.
    ContentPlan_Require(settings.crates || settings.quenna, "empty sanity feature");
    ContentPlan_Require(!capability.present || settings.shortcuts == capability.shortcutKnowledge, "sanity shortcut tier mismatch");
    return settings;
}

class SanityReader {
public:
    // Members are initialised in the order of their declaration, not of this list. m_sanity must
    // therefore stay declared before m_settings, which is read from it.
    SanityReader(const SanityContext& context, CheckTable& checks)
        : m_context(context), m_checks(checks), m_sanity(context.plan.at("sanity")), m_settings(readSettings(m_sanity, context.capability)),
          m_tracks(ContentPlan_IndexRecordsById(context.plan.at("tracks"), 160)) {}

    void read() {
        collectRaces();
        collectLocations();
        const Json& records = m_sanity.at("tracks");
        // A quick upper bound: each record needs a track of its own in m_races. The loop and the
        // test after it settle which tracks these are.
        ContentPlan_Require(records.is_array() && records.size() <= m_races.size(), "sanity track count mismatch");
        std::set<std::string> seen;
        for (const Json& record : records) {
            // Must come before the lookups below: `record` is const, and operator[] on a const
            // Json needs the key to exist.
            ContentPlan_CheckRecordFields(record, {"track_id", "lev_sha256", "counts", "weapon_crate", "quenna_crate", "quenna_fruit"});
            const std::string& id = ContentPlan_CheckIdentityText(record["track_id"]);
            ContentPlan_Require(m_races.contains(id) && seen.insert(id).second, "unknown or duplicate sanity track");
            readTrack(record, id);
        }
        // The seed may leave out tracks whose counts the program doesn't know.
        const auto isMissing = [&](const auto& race) { return !seen.contains(race.first) && findCounts(levelOf(race.first)); };
        // A raced track without a record is an error if its level has a row in the count tables.
        // If there is no row, the seed may omit it.
        ContentPlan_Require(std::ranges::none_of(m_races, isMissing), "sanity track count mismatch");
    }

private:
    // Collects by track id the races in which crates and fruit can be checks. Relic Races and arenas are left out.
    void collectRaces() {
        const Json& plan = m_context.plan;
        std::map<std::string, const Json*> entries = Plan_ReachableEntries(plan);
        for (const Json& pad : plan.at("pads")) {
            const auto entry = pad.at("entry_id").is_null() ? entries.end() : entries.find(pad["entry_id"].get<std::string>());
            if (entry == entries.end()) continue;
            // Each gate gives a route of its own, so a pad with "trophy" and "vek" gates adds two
            // races for the same track.
            for (const Json& gate : pad.at("mode_gates"))
                if (gate.at("mode") != "relic") addRaces(*entry->second, gate["mode"], pad["id"], "");
        }
        for (const Json& encounter : plan.at("encounters"))
            if (Encounter_IsKept(plan, encounter)) {
                // Unlike a pad's entry, which is skipped if it can't be reached, the entry of a
                // kept encounter must be among the reachable ones: at() throws otherwise.
                const Json& entry = *entries.at(encounter.at("entry_id").get<std::string>());
                addRaces(entry, entry.at("kind"), encounter.at("pad_id"), encounter["id"]);
            }
    }
    // An entry with legs gives each leg's track a route with that leg's id; `race` is reused and
    // only legId changes. An entry with neither legs nor a track adds nothing.
    void addRaces(const Json& entry, const std::string& mode, const std::string& pad, const std::string& encounter) {
        CheckRoute race = {.entryId = entry.at("id"), .mode = mode, .legId = {}, .encounterId = encounter, .ownPadId = pad, .award = "pickup"};
        if (const Json* legs = ContentPlan_Member(entry, "legs"))
            for (const Json& leg : *legs) {
                race.legId = leg.at("id").get<std::string>();
                m_races[leg.at("track_id")].push_back(race);
            }
        else if (entry.contains("track_id"))
            m_races[entry["track_id"]].push_back(race);
    }

    // Collects the checks for crates and fruit, with the locations and names that the seed gives them.
    void collectLocations() {
        for (const Json& check : m_context.plan.at("checks"))
            for (std::size_t family = 0; family < PickupFamilyKeys.size(); ++family)
                if (check.at("kind") == PickupFamilyKeys[family])
                    m_listed[{check.at("owner"), family}][check.at("location").get<i64>()] = check.at("display_name").get<std::string>();
    }

    // Null for a track that isn't custom, and for a custom one whose package isn't in the context.
    // Callers then fall back to the track's id.
    const PlanPackage* packageOf(const std::string& track) const {
        const Json* record = RecordIndex_Find(m_tracks, track);
        if (!record || record->at("origin") != "custom") return nullptr;
        const auto package = std::ranges::find(m_context.packages, record->at("package_id").get_ref<const std::string&>(), &PlanPackage::id);
        return package == m_context.packages.end() ? nullptr : &*package;
    }
    std::string levelOf(const std::string& track) const {
        const PlanPackage* package = packageOf(track);
        return package ? package->files.levSha256 : track;
    }

    void readTrack(const Json& record, const std::string& track) {
        const PlanPackage* package = packageOf(track);
        const PickupCountRow* known = findCounts(levelOf(track));
        const Json& counts = record["counts"];
        // If the program knows the level, the seed's three counts must equal the known row
        // exactly, not just stay below it. The digest is compared only for tracks with a package.
        ContentPlan_Require(counts.is_array() && counts.size() == PickupFamilyKeys.size() && (!known || counts == Json(known->counts)) &&
                                (!package || record["lev_sha256"] == package->files.levSha256),
                            "sanity revision/count mismatch");
        const std::array<i32, 3> filled = package ? Sanity_FilledCounts(*package) : std::array<i32, 3>{};
        const std::string exclusionKey = package ? ContentPlan_ReviewedExclusionKey(m_context.rulings, *package) : track;
        for (std::size_t family = 0; family < PickupFamilyKeys.size(); ++family) {
            // an upper limit, because `counts` may already include the pickups of the fill
            const i32 count = ContentPlan_ReadExactInteger(counts[family], 0, 65536) + filled[family];
            readPicks(record[std::string(PickupFamilyKeys[family])], track, static_cast<PickupFamily>(family), count, excluded(exclusionKey, family));
        }
    }

    std::set<i32> excluded(const std::string& key, std::size_t family) const {
        std::set<i32> ordinals;
        for (const PickupExclusionRow& row : g_communityTables.exclusions) {
            if (row.track != key) continue;
            // With crates enabled, a row newer than the seed's exclusion version refuses the seed,
            // whatever the row's family. With crates at 0, such a row is passed over.
            ContentPlan_Require(row.since <= m_settings.exclusions || !m_settings.crates, "fallback exclusions require the updated sanity catalog");
            if (row.family == static_cast<PickupFamily>(family) && row.since <= m_settings.exclusions) ordinals.insert(row.ordinal);
        }
        return ordinals;
    }

    void readPicks(const Json& picks, const std::string& track, PickupFamily family, i32 count, std::set<i32> unusable) {
        const auto number = static_cast<std::size_t>(family);
        // With 8 crates, 2 of them excluded, a setting of 10 allows 6 picks and a setting of 5
        // allows 5. The max() keeps the result from going negative if more are excluded than
        // counted.
        const i32 most = m_settings.mostOf(family, std::max(count - static_cast<i32>(unusable.size()), 0));
        // operator[] makes an empty map if the seed lists no checks for this track and family, and
        // the size test below then demands an empty pick list.
        const std::map<i64, std::string>& listed = m_listed[{track, number}];
        ContentPlan_Require(picks.is_array() && picks.size() <= static_cast<std::size_t>(most) && picks.size() == listed.size(), "sanity pick count mismatch");
        auto check = listed.begin();
        for (const Json& pick : picks) {
            i64 ordinal = 0;
            // `unusable` is this call's own copy, starting with the excluded ordinals. Inserting
            // each pick lets one test refuse both excluded and repeated ordinals.
            ContentPlan_Require(ContentPlan_ReadIntInRange(pick, 1, count, ordinal) && unusable.insert(static_cast<i32>(ordinal)).second,
                                "invalid sanity ordinal");
            // Picks take the listed locations in ascending order. `check` can't pass the end,
            // because both sizes were found equal. The ordinal is only validated; the check
            // doesn't store it.
            const auto& [location, name] = *check++;
            PlanCheck identity = {.location = location, .owner = track, .kind = std::string(PickupFamilyKeys[number]), .displayName = name};
            // Any collected race on the track can earn the pickup. at() finds the track because
            // read() has tested that m_races contains it.
            identity.mayAlso = m_races.at(track);
            ContentPlan_Require(m_checks.emplace(location, std::move(identity)).second, "duplicate sanity identity");
        }
    }

    const SanityContext& m_context;
    CheckTable& m_checks;
    const Json& m_sanity;
    const Settings m_settings;
    const RecordIndex m_tracks;
    std::map<std::string, std::vector<CheckRoute>> m_races;
    // names of the seed's checks for crates and fruit, by track and PickupFamily, then by location
    std::map<std::pair<std::string, std::size_t>, std::map<i64, std::string>> m_listed;
};

}  // namespace

std::array<i32, 3> Sanity_FilledCounts(const PlanPackage& package) {
    // The order is that of PickupFamilyKeys. The last number is 0 because loose fruit is never
    // counted as filled.
    return {static_cast<i32>(package.fill.weaponCrates.size()), static_cast<i32>(package.fill.fruitCrates.size()), 0};
}

void ValidateSanityCatalogue(const SanityContext& context, CheckTable& checks) { SanityReader(context, checks).read(); }

const std::array<int, 3>* ContentPlan_GetSanityCounts(const TrackRulings& rulings, const PlanPackage& package) {
    if (!rulings.pickupLimits) return nullptr;
    const PickupCountRow* row = findCounts(package.files.levSha256);
    // The package's own level comes first. Only if that is unknown are its pins tried, in order,
    // and the first with a row decides. If none has one, `row` stays null.
    if (const auto pins = rulings.pins.find(package.id); !row && pins != rulings.pins.end())
        for (const LevelPin& pin : pins->second)
            if ((row = findCounts(pin.levSha256))) break;
    return row ? &row->counts : nullptr;
}

std::string ContentPlan_ReviewedExclusionKey(const TrackRulings& rulings, const PlanPackage& package) {
    return LevPins_ChooseBy(rulings, package, [](std::string_view level) {
        // Accepts a level with at least one exclusion row of any family, so a level with excluded
        // fruit alone qualifies too.
        return std::ranges::find(g_communityTables.exclusions, level, &PickupExclusionRow::track) != g_communityTables.exclusions.end();
    });
}
