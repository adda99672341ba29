/*
 * Supplies the valid seeds that the fault tables start from, and turns a fault into the slot data
 * that a test passes on. The functions that return `Switches` only describe a seed; `Spoilt` has
 * it made, copies it, applies the fault's change and, if asked, renews the plan's feature list.
 * `InPlan` lets a change work on the plan alone, and the search functions lead the change to the
 * record it is to spoil. The seeds once made are shared between calls, so changes are made to
 * copies only.
 */
#include "tests/ap/contract/seed_faults.h"
#include <algorithm>
#include <stdexcept>

namespace seed {
Switches Races() {
    return {.tracks = 6, .modes = EveryMode, .podiumRungs = 31, .quenna = 2, .letters = 2, .lettersPerTrack = 2, .perfect = true, .laps = true};
}
Switches Cups() { return {.tracks = 4, .customTracks = 2, .gemCups = 5, .poolCups = 1, .cupSweeps = true, .legRungs = true, .podiumRungs = 1, .laps = true}; }
Switches Arenas() { return {.arenas = 7, .crystalPickups = true}; }
Switches Garages() {
    return {.tracks = 8, .modes = EveryMode, .bosses = Bosses{.zyroxGoal = 1, .required = 4, .finalUnlock = 0, .finalCount = 3}, .quenna = 2, .laps = true};
}
Switches Shuffled() {
    return {.tracks = 4,
            .customTracks = 2,
            .modes = Trophy | Relic,
            .bosses = Bosses{.zyroxGoal = 2, .finalOnVortex = true, .trackShuffle = true, .cups = {0}, .opponentShuffle = true}};
}
Switches Boxes() { return {.tracks = 5, .boxes = 20, .boxSpots = true, .colourBoxes = true}; }
Switches Crates() { return {.tracks = 2, .customTracks = 2, .boxes = 15, .crateExclusions = true}; }
Switches Drawn() { return {.tracks = 12, .modes = EveryMode, .padRules = PadRules::Randomized, .boxes = 15, .characterUnlocks = true, .racerLocks = 3}; }
Switches Vanilla() { return {.tracks = 18, .modes = EveryMode, .padRules = PadRules::Vanilla, .characterUnlocks = true}; }
Switches Stocked() {
    return {.tracks = 16,
            .modes = EveryMode,
            .bosses = Bosses{.zyroxGoal = 2, .zyroxOptional = true},
            .letters = 2,
            .laps = true,
            .itemsanity = true,
            .boxes = 15,
            .colourBoxes = true,
            .boost = 1,
            .stats = 1,
            .blueFire = true,
            .characterUnlocks = true,
            .startQuenna = 3,
            .turboGrant = true,
            .kestraHelper = true,
            .spoilerItems = true,
            .surfaces = true,
            .fixedKeys = true,
            .fixedGems = true,
            .fixedZyrox = true};
}
Switches Shop() { return {.tracks = 4, .shopSlots = 5, .shopLogicScale = 100, .shopExcluded = true, .goalQuenna = 100}; }
Switches Pickups() { return {.tracks = 3, .customTracks = 1, .crateSanity = 4, .quennaSanity = 3}; }
Switches Filled() { return {.tracks = 1, .customTracks = 2, .modes = Trophy | Relic, .fills = true}; }
Switches Hits() { return {.tracks = 4, .gemCups = 5, .poolCups = 2, .hitCharacter = true}; }

json& Record(json& records, const std::string& id) {
    // The result refers to the element itself, so that a fault can change it in place. It becomes
    // invalid when the array grows or loses an element before it.
    for (json& record : records)
        if (record["id"] == id) return record;
    throw std::logic_error("the made seed has no " + id);
}
static json& findCheck(json& plan, const std::function<bool(const json&)>& test) {
    // Returns the first match in the plan's order, which matters for `CheckOf`, because a plan can
    // have many checks of one kind.
    for (json& check : plan["checks"])
        if (test(check)) return check;
    throw std::logic_error("the made seed lacks a check");
}
json& CheckAt(json& plan, i64 location) {
    return findCheck(plan, [&](const json& check) { return check["location"] == location; });
}
json& CheckOf(json& plan, const std::string& kind) {
    return findCheck(plan, [&](const json& check) { return check["kind"] == kind; });
}

Fault InPlan(const char* rule, Switches (*base)(), std::function<void(json&)> spoil, std::string sentence, bool renew) {
    // The fault keeps its own copy of `spoil`, which runs only when `Spoilt` is called, long after
    // the tables were built.
    return {rule, base, [spoil = std::move(spoil)](json& data) { spoil(data["content_plan"]); }, std::move(sentence), renew};
}

json Spoilt(const Fault& fault) {
    // The key is the address of the function, so two faults share a seed only if they name the
    // same function; a lambda in a table gets a seed of its own.
    static std::map<Switches (*)(), json> made;  // keeps the valid seeds, since most faults use the same few
    const auto [base, fresh] = made.try_emplace(fault.base);
    // `fresh` is true only for the first fault with this base; later ones find the finished slot
    // data.
    if (fresh) base->second = Make(fault.base()).slotData;
    json data = base->second;
    fault.spoil(data);
    // This has to come after `spoil`, since the list must fit the changed plan.
    if (fault.renew) RenewFeatures(data["content_plan"]);
    return data;
}
}  // namespace seed
