/*
 * Turns two JSON records into plain structs and refuses any record that breaks a rule, so a caller
 * gets either a complete result or none. Each validator checks the member names first, then the
 * single values, and also the rules that tie one value to another. The two don't depend on each
 * other and share no state.
 */
#include "ap/contract/plan_settings.h"

#include "ap/contract/plan_records.h"
#include "ap/contract/podium_rungs.h"

#include <algorithm>

namespace {

constexpr std::size_t MostFinishTracks = 132;

// Returns a mask in which bit i stands for row i of PodiumRungs.
u32 readRungs(const Json& rungs) {
    ContentPlan_Require(rungs.is_array() && !rungs.empty() && rungs.size() <= PodiumRungs.size(), "podium_rungs list bounds");
    u32 mask = 0;
    for (const Json& rung : rungs) {
        const auto* const known = std::ranges::find_if(PodiumRungs, [&](const RaceAward& award) { return rung == award.award; });
        const u32 bit = known == PodiumRungs.end() ? 0 : 1u << (known - PodiumRungs.begin());
        // One comparison refuses unknown, repeated and misplaced rungs. An unknown rung has bit 0,
        // which is never above the mask, and a new bit exceeds the mask only if it is higher than
        // all bits already set. "held_1st" and "finish_podium" give 1, then 8 > 1 and the mask 9;
        // "held_3rd" after them fails, as 2 is below 9.
        ContentPlan_Require(bit > mask, "podium_rungs must list known rungs in slot order");
        mask |= bit;
    }
    return mask;
}

struct FinishList {
    const char *name, *needsIds, *needsOrder, *needsBoost;
};
constexpr FinishList Floors{"finish_floors", "finish_floors needs track ids", "finish_floors needs sorted unique track ids",
                            "finish_floors needs Progressive Boost"};
constexpr FinishList Free{"finish_free", "finish_free needs track ids", "finish_free needs sorted unique track ids", "finish_free needs Progressive Boost"};

// A missing list gives an empty set, but an empty array is refused, so an empty result always
// means that the member is absent.
std::set<std::string, std::less<>> readFinish(const Json& capability, const FinishList& list) {
    const Json* ids = ContentPlan_Member(capability, list.name);
    if (!ids) return {};
    ContentPlan_Require(ids->is_array() && !ids->empty() && ids->size() <= MostFinishTracks, list.needsIds);
    std::set<std::string, std::less<>> tracks;
    for (const Json& id : *ids) {
        // The set's largest id is the one read last, so each id must be strictly greater than its
        // predecessor. This refuses duplicates as well as wrong order.
        ContentPlan_Require(id.is_string() && (tracks.empty() || *tracks.rbegin() < id.get_ref<const std::string&>()), list.needsOrder);
        tracks.insert(id.get<std::string>());
    }
    // `capability` is const, so this lookup requires that the member exists; ValidateCapability
    // makes sure of that before the call.
    ContentPlan_Require(capability["boost_mode"] != 0, list.needsBoost);
    return tracks;
}

const PlanField<PlanCapability> CapabilityFields[] = {
    {"boost_mode", rule::integer(0, 2), &PlanCapability::boostMode},
    {"stats_mode", rule::integer(0, 2), &PlanCapability::statsMode},
    {"logic_difficulty", rule::integer(0, 2), &PlanCapability::logicDifficulty},
    {"shortcut_knowledge", rule::integer(0, 2), &PlanCapability::shortcutKnowledge},
    {"boost_blue_fire", rule::flag, &PlanCapability::boostBlueFire, "capability.boost_blue_fire must be true or false"},
};

}  // namespace

PlanTrackChecks ValidateTrackChecks(const Json& trackChecks) {
    ContentPlan_Require(trackChecks.is_object() && !trackChecks.empty(), "track_checks must be a nonempty record");
    static constexpr std::array<std::string_view, 5> known{"podium_rungs", "quenna", "lettersanity", "letters_per_track", "relic_perfect"};
    // The reads below look only for known names, so without this loop a misspelt field would go
    // unnoticed.
    for (const auto& [name, value] : trackChecks.items()) ContentPlan_Require(std::ranges::find(known, name) != known.end(), "unknown track_checks field");

    PlanTrackChecks checks;
    if (const Json* rungs = ContentPlan_Member(trackChecks, "podium_rungs")) checks.podiumRungs = readRungs(*rungs);
    // The rule gives 0 for "global" and 1 for "per_track"; adding 1 keeps 0 free for a record
    // without this field.
    if (const Json* quenna = ContentPlan_Member(trackChecks, "quenna"))
        checks.quennaMode = ContentPlan_ReadByRule(*quenna, rule::word("global", "per_track"), "track_checks.quenna must be global or per_track") + 1;
    if (const Json* mode = ContentPlan_Member(trackChecks, "lettersanity")) checks.lettersanity = ContentPlan_ReadExactInteger(*mode, 1, 3);
    const Json* letters = ContentPlan_Member(trackChecks, "letters_per_track");
    // Works in both directions: modes 1 and 2 must come with the letter count, while mode 3 or no
    // Lettersanity must not. The mode therefore has to be read first.
    ContentPlan_Require((letters != nullptr) == (checks.lettersanity == 1 || checks.lettersanity == 2),
                        "letters_per_track belongs to Lettersanity modes 1 and 2 only");
    if (letters) checks.lettersPerTrack = ContentPlan_ReadExactInteger(*letters, 1, 3);
    if (const Json* perfect = ContentPlan_Member(trackChecks, "relic_perfect")) {
        ContentPlan_Require(*perfect == true, "track_checks.relic_perfect must be true when present");
        checks.relicPerfect = true;
    }
    return checks;
}

PlanCapability ValidateCapability(const Json& capability) {
    // The two finish lists are optional, but the field check wants an exact set of names. They are
    // removed from a copy, and readFinish takes them from the original. A value that isn't an
    // object skips the removal, which would throw an error of the JSON library, and is refused by
    // the field check.
    Json settings = capability;
    if (settings.is_object()) settings.erase(Floors.name), settings.erase(Free.name);
    ContentPlan_CheckRecordFields(settings, {"boost_mode", "boost_blue_fire", "stats_mode", "logic_difficulty", "shortcut_knowledge"});

    PlanCapability read;
    read.present = true;
    read.finishFloors = readFinish(capability, Floors);
    read.finishFree = readFinish(capability, Free);
    for (const std::string& track : read.finishFree)
        ContentPlan_Require(!read.finishFloors.contains(track), "finish_free and finish_floors name the same track");
    ContentPlan_ReadRecord(settings, CapabilityFields, read);
    // A seed with both modes off must leave out the whole record, so `present` implies that at
    // least one of them is on.
    ContentPlan_Require(read.boostMode || read.statsMode, "capability is present only when Progressive Boost or Progressive Stats is on");
    ContentPlan_Require(read.boostMode || !read.boostBlueFire, "capability.boost_blue_fire needs Progressive Boost");
    return read;
}
