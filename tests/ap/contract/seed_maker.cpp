/*
 * Turns a set of switches into a complete test seed. Make first has `coherent` adjust choices that
 * contradict each other, then runs the steps of a Draft, which share its pads, checks, rules and
 * rows and so depend on their order. `finish` writes this collected state as the content plan and
 * has the feature list derived from it. The switches can come from a small fixed set, a rich one,
 * or a repeatable draw from a number.
 */
#include "tests/ap/contract/seed_draft.h"
#include <algorithm>

namespace seed {
using namespace ids;

namespace {
// Adjusts switches that no valid seed can have together, for example a shop without a race in which fruit can be banked.
Switches coherent(Switches s) {
    // Later rules read what earlier ones set, so their order matters. The number of Gem Cups, for
    // example, must be settled before the pads are shared out.
    if (s.poolCups || s.fixedGems) s.gemCups = 5;
    if (s.fixedGems) s.gemColours = 5;
    // Clearing fixedZyrox here keeps the next line from using s.bosses when it's empty.
    if (!s.bosses) s.fixedKeys = s.fixedZyrox = s.declaredVenue = false;
    if (s.fixedZyrox) s.bosses->zyroxGoal = 2, s.bosses->zyroxOptional = true;
    if (!s.boost) s.blueFire = false;
    if (!s.characterUnlocks) s.removeZyrox = false, s.startingRacer = s.racerLocks = 0;
    // The player can't start as a racer who is removed.
    if (s.startingRacer == 15) s.removeZyrox = false;
    if (s.tracks < 4) s.racerLocks = 0;  // with so few tracks, the first races may have too few checks for the items that open the next ones
    if (s.letters > 1) s.modes |= Trophy;
    if (!(s.modes & Vek)) s.vekFirst = false, s.letters = 0;
    if (!(s.modes & Relic)) s.perfect = false;
    const bool nothing = !s.tracks && !s.customTracks && !s.vortex && !s.arenas && !s.gemCups;
    if ((s.bosses && nothing) || s.padRules == PadRules::Vanilla) s.tracks = std::max(s.tracks, 1);  // such seeds need a race that is open from the start
    const int pads = 27;
    // Shares out 27 pads: arenas, custom tracks and pool cups, in this order, get what Gem Cups,
    // tracks and vortex leave. With 20 tracks and 5 Gem Cups, 2 pads remain, so 7 arenas become 2
    // and the other two counts 0. Tracks aren't limited here, so the caller must keep them within
    // the pads.
    s.arenas = std::min({s.arenas, 7, pads - s.gemCups - s.tracks - s.vortex});
    s.customTracks = std::min(s.customTracks, pads - s.gemCups - s.tracks - s.vortex - s.arenas);
    s.poolCups = std::min(s.poolCups, pads - s.gemCups - s.tracks - s.vortex - s.arenas - s.customTracks);
    const bool pads_race = (s.tracks || s.customTracks || s.vortex) && (s.modes & (Trophy | Vek)), races = pads_race || s.gemCups || s.bosses;
    if (!races) s.itemsanity = s.hitCharacter = false, s.crateSanity = s.quennaSanity = 0;
    // The shop and a Quenna goal need a race in which fruit can certainly be banked: a Gem Cup, or a Trophy Race or VEK Challenge on a track of the disc.
    if (!s.gemCups && !(s.tracks && (s.modes & (Trophy | Vek)))) s.shopSlots = s.goalQuenna = 0;
    if (!s.shopSlots) s.shopLogicScale = 0, s.shopExcluded = false;
    s.goalGems = std::min(s.goalGems, s.gemColours);
    if (s.bosses) {
        Bosses& b = *s.bosses;
        if (b.zyroxGoal != 2) b.zyroxOptional = false;
        if (b.zyroxGoal == 3) b.finalUnlock = 0, b.finalCount = 18, b.finalChaos = b.composedZyrox = s.declaredVenue = s.declaredPickups = false;
        if (!b.opponentShuffle) b.zyroxInPool = b.homeTracks = false;
        if (b.homeTracks) b.trackShuffle = true;
    }
    // Keeps a seed from having no goal. The rules above may have removed the last one, such as a
    // Quenna goal without a suitable race; then one gem becomes the goal, with at least one colour
    // to match.
    const bool more = s.goalQuenna || (s.bosses && (s.bosses->required || s.bosses->zyroxGoal == 1 || s.bosses->zyroxGoal == 2));
    if (!s.goalGems && !more) s.goalGems = 1, s.gemColours = std::max(s.gemColours, 1);
    if (!s.bosses || (!s.crateSanity && !s.quennaSanity && s.quenna != 2)) s.declaredPickups = false;
    return s;
}

// Returns the names whose bits are set, in the order of `names`: podium rungs of 5 = 1 + 4 give
// held_1st and held_5th.
json list(std::initializer_list<std::pair<u32, const char*>> names, u32 bits) {
    json found = json::array();
    for (const auto& [bit, name] : names)
        if (bits & bit) found.push_back(name);
    return found;
}
}  // namespace

Draft::Draft(const Switches& switches) : s(switches) {}

// Writes the plan from what the earlier steps collected. An optional section that isn't used is
// left out rather than written empty, because RenewFeatures takes its presence as use.
void Draft::finish() {
    json& plan = m_plan;
    plan["version"] = 1;
    // Sorting by id makes a package's index, which UseFiles takes, independent of the order in
    // which packages were added.
    std::ranges::sort(m_packages, {}, [](const json& package) { return std::string(package["id"]); });
    plan["packages"] = m_packages;
    plan["tracks"] = json::array();
    for (const Track& track : m_tracks) plan["tracks"].push_back(trackRecord(track));
    plan["entries"] = m_entries, plan["encounters"] = m_encounters, plan["checks"] = m_checks;
    plan["requirements"] = json::array();
    for (const auto& [id, predicate] : m_rules) plan["requirements"].push_back({{"id", id}, {"predicate", predicate}});
    plan["pads"] = json::array();
    const auto gate = [](int keys) { return keys ? "keys:" + std::to_string(keys) : std::string("free"); };
    // A negative lock means none and becomes null; 0 is a real racer number.
    for (const Pad& pad : m_pads) {
        json gates = json::array();
        for (std::size_t i = 0; i < pad.modes.size(); ++i) {
            // The first mode stays at stage 1. Without a stage 2 rule, the later modes share its
            // gate.
            const bool second = i && !pad.stage2.empty();
            gates.push_back({{"mode", pad.modes[i]},
                             {"stage", second ? 2 : 1},
                             {"requirement_id", second               ? pad.stage2
                                                : pad.stage1.empty() ? "free"
                                                                     : pad.stage1}});
        }
        plan["pads"].push_back({{"id", pad.id},
                                {"hub_id", "hub:" + std::to_string(pad.hub)},
                                {"kind", "normal"},
                                {"entry_id", pad.entry},
                                {"entrance_req", gate(pad.keys)},
                                {"mode_gates", gates},
                                {"racer_lock", pad.lock < 0 ? json(nullptr) : json(pad.lock)}});
    }
    // Garages 0 to 3 belong to hubs 26 to 29, garage 4 to hub 25.
    for (int garage = 0; garage < 5; ++garage)
        plan["pads"].push_back({{"id", "garage:" + std::to_string(garage)},
                                {"hub_id", "hub:" + std::to_string(garage == 4 ? 25 : 26 + garage)},
                                {"kind", "garage"},
                                {"entry_id", nullptr},
                                {"entrance_req", gate(garageKeys(garage))},
                                {"mode_gates", json::array()},
                                {"racer_lock", nullptr}});

    json trackChecks = json::object();
    if (s.podiumRungs)
        trackChecks["podium_rungs"] = list({{1, "held_1st"}, {2, "held_3rd"}, {4, "held_5th"}, {8, "finish_podium"}, {16, "finish_any"}}, s.podiumRungs);
    if (s.quenna) trackChecks["quenna"] = s.quenna == 1 ? "global" : "per_track";
    if (s.letters) trackChecks["lettersanity"] = s.letters;
    if (s.letters == 1 || s.letters == 2) trackChecks["letters_per_track"] = s.lettersPerTrack;
    if (s.perfect) trackChecks["relic_perfect"] = true;
    if (!trackChecks.empty()) plan["track_checks"] = trackChecks;

    // These conditions must match the ones in Draft::ledger, or the plan would name a pack whose
    // item has no row.
    json packs = json::object();
    if (s.startQuenna) packs["progressive_starting_quenna"] = s.startQuenna;
    if (s.turboGrant) packs["turbo_grant"] = true;
    if (s.kestraHelper) packs["kestra_helper"] = true;
    if (s.spoilerItems) packs["warp_pad_preview"] = true;
    if (s.spoilerItems && s.boxes && s.colourBoxes) packs["ap_box_colours"] = true;
    if (!packs.empty()) plan["item_packs"] = packs;

    if (s.characterUnlocks)
        plan["racers"] = {{"starting_character", s.startingRacer}, {"remove_playable_zyrox", s.removeZyrox}, {"requested_locks", s.racerLocks}};
    if (s.boost || s.stats)
        plan["capability"] = {{"boost_mode", s.boost},
                              {"boost_blue_fire", s.blueFire},
                              {"stats_mode", s.stats},
                              {"logic_difficulty", int(s.random % 3)},
                              {"shortcut_knowledge", s.shortcuts}};
    // Indexing creates global_checks on the first write, so the section is missing if both
    // switches are off. fixed_items below works the same way.
    if (s.itemsanity) plan["global_checks"]["itemsanity"] = true;
    if (s.hitCharacter) plan["global_checks"]["hit_character"] = true;
    if (s.boxes) {
        plan["item_boxes"]["shortcut_knowledge"] = s.shortcuts;
        // A count of 15 isn't written, so box_count_v1 isn't set for it either.
        if (s.boxes != 15) plan["item_boxes"]["box_count"] = s.boxes;
    }
    if (s.padClient) plan["pad_client"] = {{"race_type_selector", s.random % 2 ? "always" : "productive"}, {"tracker_pad_launch", true}};
    if (s.vekFirst) plan["adventure_structure"] = "vek_first";
    if (s.roomCompatibility) plan["room_compatibility"] = 1;
    if (s.padRules == PadRules::Vanilla) plan["pad_requirements"] = {{"mode", "vanilla"}};
    if (s.padRules == PadRules::Randomized) plan["pad_requirements"] = {{"mode", "randomized"}};
    if (s.padRules == PadRules::NoFourKeys) plan["pad_requirements"] = {{"mode", "random_without_4_keys"}};
    if (s.fixedKeys) plan["fixed_items"]["keys"] = true;
    if (s.fixedGems) plan["fixed_items"]["gems"] = true;
    if (s.fixedZyrox) plan["fixed_items"]["zyrox_1_filler"] = true;

    // RenewFeatures can't derive these three names and keeps them only if they are listed before
    // the call.
    plan["required_features"] = json::array();
    if (s.declaredPickups) plan["required_features"].push_back("repeatable_pickups_v1");
    if (s.declaredVenue) plan["required_features"].push_back("final_only_venue_v1");
    if (s.kestraMask) plan["required_features"].push_back("kestra_mask_v1");
    RenewFeatures(plan);
    // This is a copy, so changes to m_plan after this point don't reach slotData.
    made.slotData["content_plan"] = plan;
}

// addItems needs the checks, pads and rules of the steps before it, and `finish` needs the items,
// since it writes the racer locks that addItems hands out.
Made Make(const Switches& switches) {
    const Switches s = coherent(switches);
    Draft draft(s);
    draft.addPads();
    draft.addBosses();
    draft.addChecks();
    draft.addGoal();
    draft.addRules();
    draft.addItems();
    draft.addBoosts();
    draft.finish();
    draft.addOptions();
    if (s.winLogic) draft.addLogic();
    // A member isn't moved on return by itself; without std::move the whole seed would be copied.
    return std::move(draft.made);
}

std::vector<i64> Made::locations() const {
    std::vector<i64> all;
    for (const Check& check : checks) all.push_back(check.location);
    std::ranges::sort(all);
    return all;
}

Switches Smallest() { return {}; }

Switches Richest() {
    Switches s;
    // The counts fill the 27 pads exactly, 5 + 14 + 1 + 2 + 3 + 2, so `coherent` trims none of
    // them.
    s.tracks = 14, s.customTracks = 3, s.vortex = true, s.modes = EveryMode, s.gemCups = 5, s.poolCups = 2, s.arenas = 2;
    s.shortCups = s.cupSweeps = s.cupLegsEverywhere = s.legRungs = s.crystalPickups = true;
    s.bosses = Bosses{.zyroxGoal = 2,
                      .required = 3,
                      .zyroxOptional = true,
                      .finalUnlock = 4,
                      .finalCount = 10,
                      .finalOnVortex = true,
                      .trackShuffle = true,
                      .finalChaos = true,
                      .requirementLevel = "very_high",
                      .cups = {0, 2},
                      .opponentShuffle = true,
                      .zyroxInPool = true,
                      .mixedGates = true,
                      .kits = Bosses::Mixed,
                      .composedZyrox = true};
    s.padRules = PadRules::Randomized;
    s.podiumRungs = 31, s.quenna = 2, s.letters = 2, s.perfect = s.laps = s.itemsanity = s.hitCharacter = true;
    s.boxes = 50, s.boxSpots = s.crateExclusions = s.colourBoxes = true;
    s.crateSanity = 50, s.quennaSanity = 3, s.shopSlots = 25, s.shopLogicScale = 100;
    s.boost = s.stats = 2, s.blueFire = true, s.shortcuts = 2, s.characterUnlocks = true, s.startingRacer = 3, s.racerLocks = 8;
    s.startQuenna = 10, s.turboGrant = s.kestraHelper = s.spoilerItems = s.surfaces = true, s.fills = true, s.traps = 40;
    s.gemColours = 5, s.goalGems = 5, s.goalQuenna = 500;
    s.padClient = s.declaredPickups = s.declaredVenue = s.roomCompatibility = s.trapIdentities = true;
    return s;
}

namespace {
// The unsigned state wraps around by definition, so a seed gives the same numbers on each
// platform.
class Dice {
public:
    explicit Dice(u32 seed) : m_state(seed * 2654435761u + 1) {}
    // Gives 0 to end - 1, so `end` must be above 0. The shift drops the lowest bits, which repeat
    // after short cycles in a generator of this kind.
    int below(int end) {
        m_state = m_state * 1664525u + 1013904223u;
        return int((m_state >> 8) % u32(end));
    }
    bool rarely() { return below(4) == 0; }
    bool toss() { return below(2) == 0; }

private:
    u32 m_state;
};
}  // namespace

// The same number gives the same switches, and the order of the draws is part of that: adding,
// dropping or moving one changes what later switches get. The values may contradict each other,
// since Make passes them through `coherent`.
Switches Random(u32 random) {
    Dice dice(random);
    Switches s;
    s.random = random;
    // `modes` is 1 to 7, so at least one mode bit is set. customTracks uses a second draw only if
    // the first one hits, as do similar switches below.
    s.tracks = dice.below(8), s.customTracks = dice.rarely() ? dice.below(6) : 0, s.vortex = dice.rarely(), s.modes = u32(1 + dice.below(7)),
    s.vekFirst = dice.rarely();
    s.gemCups = dice.toss() ? dice.below(6) : 0, s.poolCups = dice.rarely() ? dice.below(3) : 0, s.arenas = dice.toss() ? dice.below(8) : 0;
    s.shortCups = dice.toss(), s.cupSweeps = dice.toss(), s.cupLegsEverywhere = dice.toss(), s.legRungs = dice.toss(), s.crystalPickups = dice.toss();
    if (dice.toss()) {
        Bosses b{.zyroxGoal = dice.below(4), .required = dice.below(5)};
        b.zyroxOptional = dice.toss(), b.trackShuffle = dice.toss(), b.finalChaos = dice.toss(), b.finalOnVortex = dice.toss(), b.opponentShuffle = dice.toss(),
        b.zyroxInPool = dice.toss();
        b.homeTracks = dice.rarely(), b.mixedGates = dice.toss(),
        b.requirementLevel = std::array{"standard", "high", "very_high", "chaotic"}[std::size_t(dice.below(4))];
        for (int garage = 0; garage < 4; ++garage)
            if (dice.rarely()) b.cups.push_back(garage);
        s.bosses = b;
    }
    // Casts 0 to 4, so PadRules needs a value for each of these numbers.
    s.padRules = PadRules(dice.below(5));
    s.podiumRungs = dice.toss() ? u32(dice.below(32)) : 0, s.quenna = dice.below(3), s.letters = dice.below(4), s.lettersPerTrack = 1 + dice.below(3);
    s.perfect = dice.toss(), s.laps = dice.toss(), s.itemsanity = dice.rarely(), s.hitCharacter = dice.rarely();
    s.boxes = dice.toss() ? 1 + dice.below(50) : 0, s.boxSpots = dice.toss(), s.crateExclusions = dice.toss(), s.colourBoxes = dice.toss();
    s.crateSanity = dice.rarely() ? dice.below(51) : 0, s.quennaSanity = dice.rarely() ? dice.below(4) : 0;
    // Prices, and the logic scale if it's used, run from 25 to 25 + 375 = 400.
    s.shopSlots = dice.rarely() ? dice.below(26) : 0, s.shopPrices = 25 + dice.below(376), s.shopLogicScale = dice.toss() ? 25 + dice.below(376) : 0,
    s.shopExcluded = dice.toss();
    s.boost = dice.below(3), s.stats = dice.below(3), s.blueFire = dice.toss(), s.shortcuts = dice.below(3);
    s.characterUnlocks = dice.toss(), s.removeZyrox = dice.toss(), s.startingRacer = dice.below(16), s.racerLocks = dice.below(28);
    s.startQuenna = dice.below(11), s.turboGrant = dice.toss(), s.kestraHelper = dice.toss(), s.spoilerItems = dice.toss(), s.surfaces = dice.rarely();
    s.fixedKeys = dice.rarely(), s.fixedGems = dice.rarely(), s.fixedZyrox = dice.rarely(), s.fills = dice.rarely(), s.traps = dice.below(101);
    s.gemColours = dice.below(6), s.goalGems = dice.below(6), s.goalQuenna = dice.rarely() ? 1 + dice.below(5000) : 0,
    s.relicsPerTier = dice.rarely() ? dice.below(10) : -1;
    s.padClient = dice.toss(), s.declaredPickups = dice.toss(), s.declaredVenue = dice.toss(), s.roomCompatibility = dice.toss(),
    s.trapIdentities = dice.toss();
    // Drawn only with bosses, after the other switches. Moving these two draws into the block for
    // bosses would shift the draws in between.
    if (s.bosses) s.bosses->kits = Bosses::Kits(dice.below(3)), s.bosses->composedZyrox = dice.toss();
    return s;
}
}  // namespace seed
