/*
 * Reads the item box section of a seed into `PlanItemBoxes`. It checks the set of members first,
 * then reads the single values, and last the three optional lists, each element through the reader
 * named in a table. The box count must be known before the lists, because the number of picked
 * spots is judged by it. Whether the named tracks exist is not decided here: the code only checks
 * shape, ranges, order and duplicates.
 */
#include "ap/contract/plan_boxes.h"

#include "ap/contract/plan_records.h"
#include "ap/contract/plan_texts.h"

#include <algorithm>

namespace {

constexpr i32 MostBoxes = 50, MostSeats = 15, MostCrateOrdinal = 65536;
constexpr std::size_t MostTracks = 132, MostSpotSets = 160, MostCrates = 16;
constexpr const char* OptionalMembers[] = {"spot_sets", "seat_spots", "crate_exclusions", "box_count", "pickup_rules"};

// An empty list is refused too: a section without entries leaves the member out.
bool isListUpTo(const Json& value, std::size_t most) { return value.is_array() && !value.empty() && value.size() <= most; }

// Looks for a neighbouring pair that doesn't rise: 1, 3, 3 fails on its last two numbers. Lists
// with no or one number pass.
bool isStrictlyAscending(const std::vector<i32>& numbers) {
    return std::adjacent_find(numbers.begin(), numbers.end(), std::greater_equal<>()) == numbers.end();
}

// The order is tested after each number, so the first one out of place ends the reading with the
// caller's sentence.
std::vector<i32> readAscending(const Json& list, i32 highest, const char* sentence) {
    std::vector<i32> numbers;
    for (const Json& value : list) {
        numbers.push_back(ContentPlan_ReadExactInteger(value, 1, highest));
        ContentPlan_Require(isStrictlyAscending(numbers), sentence);
    }
    return numbers;
}

void checkMembers(const Json& section) {
    const auto isPresent = [&section](const char* name) { return section.contains(name); };
    const auto optional = static_cast<std::size_t>(std::count_if(std::begin(OptionalMembers), std::end(OptionalMembers), isPresent));
    // The known members are counted and compared with the size, so an unknown one shows as a
    // surplus: `shortcut_knowledge`, `box_count` and a stranger make size 3 against 1 + 1.
    ContentPlan_Require(section.contains("shortcut_knowledge") && section.size() == 1 + optional, "unsupported or incomplete record fields");
}

void checkPickupRules(const Json& tracks) {
    ContentPlan_Require(isListUpTo(tracks, MostTracks), "pickup_rules needs track ids");
    std::set<std::string> seen;
    for (const Json& track : tracks)
        ContentPlan_Require(track.is_string() && seen.insert(track.get<std::string>()).second, "pickup_rules needs unique track ids");
}

i32 readCount(const Json& section) {
    const Json* value = ContentPlan_Member(section, "box_count");
    if (!value) return PlanItemBoxes::UsualCount;
    const i32 count = ContentPlan_ReadExactInteger(*value, 1, MostBoxes);
    // The usual count has only one spelling, leaving the member out.
    ContentPlan_Require(count != PlanItemBoxes::UsualCount, "default box_count must be omitted");
    return count;
}

// Adds one crate to the exclusion. Each successful call adds one ordinal and one position, so both
// lists keep the same length and order.
void readCrate(const Json& crate, PlanCrateExclusion& exclusion) {
    ContentPlan_CheckRecordFields(crate, {"ordinal", "pos"});
    exclusion.ordinals.push_back(ContentPlan_ReadExactInteger(crate["ordinal"], 1, MostCrateOrdinal));
    ContentPlan_Require(isStrictlyAscending(exclusion.ordinals), "excluded crate ordinals must be strictly increasing");
    const Json& place = crate["pos"];
    // The first crate decides for the whole track whether positions are given or null, and the
    // next line refuses a later crate that differs. `positions` is empty only at the first crate,
    // since carried crates get an entry too.
    if (exclusion.positions.empty()) exclusion.carried = place.is_null();
    ContentPlan_Require(exclusion.carried == place.is_null(), "mixed exact and carried crate exclusions");
    std::array<i16, 3>& position = exclusion.positions.emplace_back();
    // The entry just added stays at zero; `carried` tells that it isn't a real position.
    if (exclusion.carried) return;
    ContentPlan_Require(place.is_array() && place.size() == position.size(), "excluded crate needs three coordinates");
    for (std::size_t axis = 0; axis < position.size(); ++axis)
        position[axis] = static_cast<i16>(ContentPlan_ReadExactInteger(place[axis], INT16_MIN, INT16_MAX));
}

void readExclusion(const Json& element, PlanItemBoxes& boxes) {
    ContentPlan_CheckRecordFields(element, {"track_id", "lev_sha256", "crates"});
    const Json &track = element["track_id"], &digest = element["lev_sha256"], &crates = element["crates"];
    ContentPlan_Require(track.is_string() && ContentPlan_IsDigest(digest), "crate exclusions need a track and LEV digest");
    ContentPlan_Require(isListUpTo(crates, MostCrates), "crate exclusions need 1 to 16 crates");
    PlanCrateExclusion exclusion;
    exclusion.levPin = digest;
    for (const Json& crate : crates) readCrate(crate, exclusion);
    // `emplace` doesn't replace an existing entry but reports false, so a second record for the
    // track is refused. The two other lists use the same test.
    ContentPlan_Require(boxes.exclusions.emplace(track, std::move(exclusion)).second, "duplicate excluded track");
}

void readSeats(const Json& element, PlanItemBoxes& boxes) {
    ContentPlan_CheckRecordFields(element, {"track_id", "picked"});
    const Json &track = element["track_id"], &picked = element["picked"];
    ContentPlan_Require(track.is_string() && isListUpTo(picked, MostSeats), "a seat spot set needs a track and picked numbers");
    // Seat numbers run from 1 to 15, so a strictly rising list can't hold more than fifteen.
    PlanSeatSpotSet set{readAscending(picked, MostSeats, "seat spot numbers must be strictly increasing")};
    ContentPlan_Require(boxes.seatSpots.emplace(track, std::move(set)).second, "duplicate fallback seat spot set");
}

// True if the seed has picked a spot for each box, or all spots of a track that has fewer spots than boxes. A seed with more than fifteen boxes may also pick
// only fifteen spots.
bool arePicksRight(PlanBoxSpotSet& set, i32 count) {
    // The rising order also rules out picking one spot twice.
    if (!isStrictlyAscending(set.picked)) return false;
    const i32 picks = static_cast<i32>(set.picked.size());
    // With 30 boxes a pool of 40 needs 30 picks, a pool of 20 needs all 20.
    if (picks == std::min(set.pool, count)) return true;
    // The short form needs both pool and count above the usual number. The mark is kept because
    // `placeOnPad` later demands that all boxes of such a set stand on weapon crates.
    set.fifteenPicks = set.pool > PlanItemBoxes::UsualCount && count > PlanItemBoxes::UsualCount && picks == PlanItemBoxes::UsualCount;
    return set.fifteenPicks;
}

void readSpotSet(const Json& element, PlanItemBoxes& boxes) {
    const Json* levPin = ContentPlan_Member(element, "lev_sha256");
    const bool isWhole = element.contains("track_id") && element.contains("file_sha256") && element.contains("pool") && element.contains("picked");
    // Four members, or five with the optional LEV digest. As the four names are known to be there,
    // the size alone rules out others.
    ContentPlan_Require(isWhole && element.size() == (levPin ? 5u : 4u),
                        "a box spot set holds track_id, file_sha256, pool, picked and a custom track's lev_sha256");
    const Json &track = element["track_id"], &file = element["file_sha256"], &picked = element["picked"];
    ContentPlan_Require(track.is_string() && ContentPlan_IsDigest(file), "a box spot set names its track and spot file digest");
    PlanBoxSpotSet set;
    set.spotFilePin = file;
    // A pool of 0 is allowed and then requires an empty list of picks, which is why `picked` is
    // only tested for being an array.
    set.pool = ContentPlan_ReadExactInteger(element["pool"], 0, MostBoxes);
    ContentPlan_Require(picked.is_array(), "box spot picks must be a list");
    for (const Json& pick : picked) set.picked.push_back(ContentPlan_ReadExactInteger(pick, 1, MostBoxes));
    ContentPlan_Require(arePicksRight(set, boxes.count), "box spot picks disagree with box_count or the pool");
    if (levPin) {
        ContentPlan_Require(ContentPlan_IsDigest(*levPin), "a box spot LEV pin is a SHA-256");
        set.levPin = *levPin;
    }
    ContentPlan_Require(boxes.spotSets.emplace(track, std::move(set)).second, "two box spot sets for one track");
}

// One row per optional list: its name, its greatest length, the sentence for a wrong list and the
// reader for one element.
constexpr struct {
    const char* name;
    std::size_t most;
    const char* sentence;
    void (*read)(const Json& element, PlanItemBoxes& boxes);
} Lists[] = {
    {"crate_exclusions", MostTracks, "crate exclusions must be a nonempty list", readExclusion},
    {"seat_spots", MostTracks, "seat spots must be a nonempty list", readSeats},
    {"spot_sets", MostSpotSets, "item_boxes.spot_sets must be a nonempty list", readSpotSet},
};

}  // namespace

void ContentPlan_ReadItemBoxes(const Json& section, PlanItemBoxes& boxes) {
    checkMembers(section);
    if (const Json* rules = ContentPlan_Member(section, "pickup_rules")) checkPickupRules(*rules);
    boxes.enabled = true;
    // Must come before the loop, because `readSpotSet` compares its picks with `boxes.count`.
    boxes.count = readCount(section);
    boxes.shortcutKnowledge = ContentPlan_ReadExactInteger(section["shortcut_knowledge"], 0, 2);
    // Follows the order of the table, not that of the seed. A missing list is skipped, while a
    // present one must have at least one element.
    for (const auto& list : Lists) {
        const Json* value = ContentPlan_Member(section, list.name);
        if (!value) continue;
        ContentPlan_Require(isListUpTo(*value, list.most), list.sentence);
        for (const Json& element : *value) list.read(element, boxes);
    }
}
