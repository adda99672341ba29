/*
 * Compares the checks that a seed lists with the checks that the program expects from the same
 * plan. PlanSection_Checks first adds the global, shop and sanity checks to those that the races
 * and pads have put in RaceTables, and then tests names and size of the whole registry.
 * CheckReader goes through the listed checks one by one, matches each with the expected one, and
 * files its location under pads, race modes and cup legs. Its finish method sorts these lists and
 * pairs pickups with their ordinals, so it must run after the last check was read.
 */
#include "ap/contract/check_reading.h"
#include "ap/contract/plan_sections.h"
#include "ap/contract/raced_tracks.h"
#include "ap/contract/reviewed_tracks.h"
#include "ap/contract/sanity.h"
#include "core/ids/pad_number.h"

namespace {

// A check has location, owner, kind, display_name and routes, plus those extra fields that it
// uses. A shop check with price and unlock_banked thus needs exactly seven fields.
constexpr std::size_t IdentityFields = 5, RouteFields = 6;
constexpr std::array ExtraFields{"price", "boost", "boost_with_mask", "spot", "stats", "unlock_banked"};
constexpr std::array KindsWithStats{"box", "weapon_crate", "quenna_crate", "quenna_fruit"};

// Lists all races with other karts. In each of them the player can use weapons and hit characters; the seed picks the races that count for these checks.
std::vector<CheckRoute> racesWithOthers(const ReaderTables& tables) {
    std::vector<CheckRoute> races;
    for (const PlanRace& race : tables.races.races)
        if (!race.isRelicRace()) races.push_back(race.route);
    // A boss cup has one route for each leg. This loop adds one more route for the cup as a whole,
    // with the leg's id removed, so four legs give five routes. A single boss race has no leg id
    // and is skipped.
    for (const PlanEncounter& boss : tables.plan.encounters) {
        const auto cup =
            std::find_if(races.begin(), races.end(), [&boss](const CheckRoute& race) { return boss.present && race.encounterId == boss.encounterId; });
        if (cup == races.end() || cup->legId.empty()) continue;
        // Copied before push_back, which can move the vector's contents and leave the iterator
        // dangling. The next boss searches again.
        CheckRoute whole = *cup;
        whole.legId.clear();
        races.push_back(whole);
    }
    return races;
}

// Adds the checks for used weapons or hit characters. The seed may rename them, but must not give one the name of another.
void addCatalogueChecks(ReaderTables& tables, std::span<const GlobalCheck> catalogue, const std::array<const char*, 2>& kinds,
                        const std::array<const char*, 2>& awards, const std::vector<CheckRoute>& races) {
    for (std::size_t i = 0; i < catalogue.size(); ++i) {
        GlobalCheck check = catalogue[i];
        const char* kind = kinds[0];
        if (const Json* planned = PlannedCheck(tables, check.location)) {
            const Json& name = planned->at("display_name");
            // If the seed's name belongs to the catalogue, the check keeps its own name. A name
            // taken from another check then fails the comparison in requireIdentity.
            const bool isTaken = std::ranges::any_of(catalogue, [&name](const GlobalCheck& other) { return name == other.name; });
            if (name.is_string() && !isTaken) check.name = name.get_ref<const std::string&>();
            // The seed may use either of two words for the kind. For example, a hit check starts
            // as "hit" and becomes "hit_character" if the plan calls it that.
            if (planned->at("kind") == kinds[1]) kind = kinds[1];
        }
        // Catalogue rows alternate between the two awards: rows 0, 2 and 4 get the first one, rows
        // 1, 3 and 5 the second. For itemsanity these are "use" and "use_juiced".
        ContentPlan_AddGlobalCheck(tables.races.checks, check, kind, awards[i % 2], races);
    }
}

void addGlobalChecks(ReaderTables& tables) {
    const PlanGlobalChecks& checks = tables.plan.globalChecks;
    if (!checks.itemsanity && !checks.hitCharacter) return;
    const std::vector<CheckRoute> races = racesWithOthers(tables);
    if (checks.itemsanity) addCatalogueChecks(tables, Catalogue_Itemsanity(), {"itemsanity", "itemsanity"}, {"use", "use_juiced"}, races);
    if (checks.hitCharacter) addCatalogueChecks(tables, Catalogue_HitCharacter(), {"hit", "hit_character"}, {"hit", "hit"}, races);
}

// One suitable race is enough. Boss races and relic races don't count.
bool canBankFruit(const ReaderTables& tables) {
    return std::any_of(tables.races.races.begin(), tables.races.races.end(), [&tables](const PlanRace& race) {
        const bool isVortex = race.trackId == VortexId;  // the Quenna Shop and the Quenna goal need a race with fruit on another track than Malgrim Vortex
        return race.kind != PlanRace::AgainstBoss && !race.isRelicRace() && !isVortex && tables.races.tracks.at(race.trackId).countsFruit;
    });
}

void requireWholeRegistry(const ReaderTables& tables, const Json& checks) {
    const PlanQuennaShop& shop = tables.plan.shop;
    std::set<std::string_view> names;
    for (const auto& [location, check] : tables.races.checks) ContentPlan_Require(names.insert(check.displayName).second, "two checks share a display name");
    // A plan with entries needs at least one pad that is open from the start, or the player could
    // never begin.
    ContentPlan_Require(tables.entries.empty() || tables.races.hasOpenPad, "no playable starting pad");
    const auto shopChecks = static_cast<std::size_t>(shop.slots) * PlanQuennaShop::Hubs;
    // Equal sizes matter for the whole comparison. As requireIdentity accepts only known locations
    // and each only once, equal sizes also prove that no expected check is absent from the seed's
    // list.
    ContentPlan_Require(checks.is_array() && checks.size() == tables.races.checks.size() && checks.size() >= shopChecks, "check registry size mismatch");
    RequireShopLast(tables, checks);
}

// Reads the seed's list of checks. Create it after the expected checks are complete and the pads
// are read, call read once for each check, then finish once.
class CheckReader {
public:
    explicit CheckReader(ReaderTables& tables) : m_tables(tables), m_plan(tables.plan), m_capability(tables.plan.capability) {
        // Routes name pads by text. "garage:3" becomes Garage0 + 3, and "pad:12" becomes the
        // physical number 12.
        for (int garage = 0; garage < 5; ++garage) m_pads["garage:" + std::to_string(garage)] = ids::PadNumber::Garage0 + garage;
        for (const PlanPad& pad : m_plan.pads) m_pads["pad:" + std::to_string(pad.physical)] = pad.physical;
    }

    void read(const Json& check) {
        const i64 location = ContentPlan_ReadExactInteger(check.at("location"), 1, INT32_MAX);
        const Json& kind = check.at("kind");
        if (kind == "quenna_shop") ReadShopCheck(m_tables, location, check);
        if (const Json* boost = ContentPlan_Member(check, "boost")) checkBoost(*boost);
        ReadBoxOfCheck(m_tables, location, check);
        if (const Json* stats = ContentPlan_Member(check, "stats")) checkStats(*stats, kind);
        // Comes last, since it files the location in the plan's lists, and a check with bad extra
        // fields should be refused before that.
        requireIdentity(location, check);
    }

    // Sorts the checks of pads and cup legs. Pairs the locations of pickups with their ordinals: the lowest location gets the lowest ordinal.
    void finish() {
        // A check with two routes through the same pad was added twice to that pad's list, so
        // repeated locations are removed here.
        for (auto& [pad, checks] : m_plan.padChecks) sortOnce(checks);
        for (auto& [pad, legs] : m_plan.legChecks) std::ranges::for_each(legs, sortOnce);
        const Json* sanity = ContentPlan_Member(m_tables.root, "sanity");
        if (!sanity) return;
        for (const Json& track : sanity->at("tracks")) {
            const std::string& id = track.at("track_id").get_ref<const std::string&>();
            PlanPickups& pickups = m_plan.pickups[id];
            for (std::size_t family = 0; family < PickupFamilyKeys.size(); ++family) {
                pickups.counts[family] = track.at("counts").at(family).get<i32>();
                std::vector<i64>& locations = m_pickups[id][family];
                std::ranges::sort(locations);
                auto ordinals = track.at(std::string(PickupFamilyKeys[family])).get<std::vector<i32>>();
                std::ranges::sort(ordinals);
                // With locations 905 and 901 and ordinals 4 and 2, both lists are sorted first, so
                // ordinal 2 gets 901 and ordinal 4 gets 905. If one list is longer, its surplus
                // stays without a partner.
                for (std::size_t i = 0; i < std::min(ordinals.size(), locations.size()); ++i) pickups.locations[family][ordinals[i]] = locations[i];
            }
            if (const i32 package = m_tables.races.tracks.at(id).packageIndex; package >= 0)
                pickups.filled = Sanity_FilledCounts(m_plan.packages[static_cast<std::size_t>(package)]);
        }
    }

private:
    void checkBoost(const Json& boost) const {
        ContentPlan_Require(m_capability.boostMode, "a check boost rank needs Progressive Boost (the capability record)");
        // Ranks are 1 and 2, and rank 3 exists only with blue fire.
        ContentPlan_ReadExactInteger(boost, 1, m_capability.boostBlueFire ? 3 : 2);
    }

    // The message speaks of Item Box checks, but crates and fruit from KindsWithStats may have the
    // term too.
    void checkStats(const Json& stats, const Json& kind) const {
        const bool canHave = std::find(KindsWithStats.begin(), KindsWithStats.end(), kind) != KindsWithStats.end();
        ContentPlan_Require(stats == true && m_capability.statsMode && canHave,
                            "a check stat term must be true, on an Item Box check, with Progressive Stats on");
    }

    // Matches one listed check with the expected check at its location, then files the location
    // everywhere it can be earned.
    void requireIdentity(i64 location, const Json& json) {
        const auto known = m_tables.races.checks.find(location);
        // Nothing may read `known` before this test, because an unknown location leaves it at the
        // end of the map.
        ContentPlan_Require(m_seen.insert(location).second && known != m_tables.races.checks.end(), WrongIdentity);
        const PlanCheck& check = known->second;
        const auto extra = std::count_if(ExtraFields.begin(), ExtraFields.end(), [&json](const char* name) { return json.contains(name); });
        const bool isShop = check.kind == "quenna_shop";
        const Json& routes = json.at("routes");
        // The field count refuses fields that aren't in ExtraFields. Shop checks must have both
        // price and unlock_banked, and other checks must have neither.
        ContentPlan_Require(json.size() == IdentityFields + static_cast<std::size_t>(extra) && isShop == json.contains("price") &&
                                isShop == json.contains("unlock_banked") && json.at("owner") == check.owner && json.at("kind") == check.kind &&
                                json.at("display_name") == check.displayName && routes.is_array(),
                            WrongIdentity);
        std::vector<CheckRoute> listed;
        for (const Json& route : routes) {
            ContentPlan_Require(route.size() == RouteFields, WrongIdentity);
            listed.push_back(CheckRoute_Of(route));
        }
        ContentPlan_Require(PlanCheck_HasRoutes(check, listed), WrongIdentity);
        for (std::size_t race = 0; race < m_plan.zyroxChecks.size(); ++race) {
            const auto isIt = [id = "encounter/garage:4/" + std::to_string(race)](const CheckRoute& route) { return route.encounterId == id; };
            // A check belongs to one of Zyrox's races only if that race is the sole way to earn
            // it. The test for an empty list is needed because all_of is true for no routes.
            if (!listed.empty() && std::ranges::all_of(listed, isIt)) m_plan.zyroxChecks[race].push_back(location);
        }
        // For a kind that is no pickup, the search ends at the array's size, and the next line
        // skips it.
        const auto family = static_cast<std::size_t>(std::ranges::find(PickupFamilyKeys, check.kind) - PickupFamilyKeys.begin());
        if (family < PickupFamilyKeys.size()) m_pickups[check.owner][family].push_back(location);
        for (const CheckRoute& route : listed) {
            // A route that names an unknown pad makes at() throw.
            const i32 pad = m_pads.at(route.ownPadId);
            m_plan.padChecks[pad].push_back(location);
            const auto mode = static_cast<std::size_t>(std::ranges::find(TrackModeNames, route.mode) - TrackModeNames.begin());
            if (mode < TrackModeNames.size()) m_plan.raceChecks[mode][pad].push_back(location);
            // "entry/cup:12/leg:3" goes to list 3. One digit is enough because a cup has four
            // legs, 0 to 3.
            if (!route.legId.empty()) m_plan.legChecks[pad][std::size_t(route.legId.back() - '0')].push_back(location);  // a legId ends with the leg's number
        }
    }

    static void sortOnce(std::vector<i64>& locations) {
        std::ranges::sort(locations);
        // unique only removes neighbours, so the sort must come first.
        locations.erase(std::unique(locations.begin(), locations.end()), locations.end());
    }

    ReaderTables& m_tables;
    ContentPlan& m_plan;
    const PlanCapability& m_capability;
    std::map<std::string, i32, std::less<>> m_pads;
    std::set<i64> m_seen;
    std::map<std::string, std::array<std::vector<i64>, 3>, std::less<>> m_pickups;  // locations of crates and fruit that are checks, by track and family
};

// `named` must contain exactly the tracks to which the rulings of the level `digest` apply.
void requireReviewed(const ReaderTables& tables, std::string_view digest, const std::set<std::string, std::less<>>& named, const char* sentence) {
    if (digest.empty()) return;  // without a reviewed level there is nothing to compare
    std::set<std::string, std::less<>> reviewed;
    for (const auto& [id, track] : tables.races.tracks) {
        if (track.packageIndex < 0) continue;
        const PlanPackage& package = tables.plan.packages[static_cast<std::size_t>(track.packageIndex)];
        if (LevPins_ChooseFixed(tables.plan.rulings, package, digest) == digest) reviewed.insert(id);
    }
    // Both directions count: a reviewed track that isn't named fails just like a named track that
    // wasn't reviewed.
    ContentPlan_Require(named == reviewed, sentence);
}

void checkReviewedFinishes(const ReaderTables& tables) {
    const PlanCapability& capability = tables.plan.capability;
    // An empty list of finish floors is still compared if the rulings have a version and boost
    // mode is on. A seed can't avoid the comparison by leaving the list empty in that case.
    if (!capability.present || (capability.finishFloors.empty() && !(tables.plan.rulings.version && capability.boostMode))) return;
    requireReviewed(tables, g_reviewedTracks.finishFloor, capability.finishFloors, "capability.finish_floors does not name exactly the reviewed tracks");
    requireReviewed(tables, g_reviewedTracks.finishFree, capability.finishFree, "capability.finish_free does not name exactly the reviewed tracks");
}

}  // namespace

// Run this after the sections that read pads, cups and encounters, since it uses their races and
// expected checks.
void PlanSection_Checks(ReaderTables& tables) {
    const Json& checks = tables.root.at("checks");
    // These steps extend the expected checks, so they must precede the size test in
    // requireWholeRegistry.
    addGlobalChecks(tables);
    AddShopChecks(tables);
    ContentPlan_Require((!tables.plan.shop.slots && !tables.hasQuennaGoal) || canBankFruit(tables),
                        "the Quenna Shop and the Quenna goal need a retail or Quenna-capable custom race or cup leg to bank fruit");
    if (tables.root.contains("sanity"))
        ValidateSanityCatalogue({.plan = tables.root, .capability = tables.plan.capability, .rulings = tables.plan.rulings, .packages = tables.plan.packages},
                                tables.races.checks);
    requireWholeRegistry(tables, checks);
    CheckReader reader(tables);
    for (const Json& check : checks) reader.read(check);
    reader.finish();
    RequireSpotSetsUsed(tables);
    checkReviewedFinishes(tables);
    CheckPickupRules(tables);
    PlaceBoxes(tables);
}
