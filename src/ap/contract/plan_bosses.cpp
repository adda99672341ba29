/*
 * Turns the boss section of a seed into settings and checks each boss opponent against them.
 * `ValidateBosses` comes first: it fixes which members must be present, then reads the race rules
 * and, if the seed has them, the opponent rules. `BossOpponent_Check` takes the resulting
 * `PlanBosses` and tests one record for its seat, its schedule and its weapons. Settings that
 * contradict each other are refused, not corrected, so later code gets only combinations that
 * passed these rules.
 */
#include "ap/contract/plan_bosses.h"

#include "ap/contract/plan_records.h"
#include "core/ids/character.h"
#include "core/ids/kart.h"

#include <algorithm>
#include <set>

namespace {

constexpr char ProfileWords[] = "bosses.zyrox_attack_profile must be retail or all_compatible";
constexpr char AssignmentWords[] = "bosses.track_assignment must be character_home_track or independent_track";

// Holds the words of the kit as plain numbers until `readOpponents` converts them to the types of
// `PlanBosses`.
struct KitRecord {
    i32 independent = 0, intensity = 0;
    bool lossEasing = false;
};
// The position of a word becomes its number, so the intensities must stay in the order of
// `KitIntensity`, and signature_profiles must stay first because `readOpponents` compares with 0.
const PlanField<KitRecord> KitFields[] = {
    {"intensity", rule::word("relaxed", "standard", "intense", "mayhem"), &KitRecord::intensity,
     "bosses.kit.intensity must be relaxed, standard, intense or mayhem"},
    {"assignment", rule::word("signature_profiles", "mixed_loadouts"), &KitRecord::independent,
     "bosses.kit.assignment must be mixed_loadouts or signature_profiles"},
    {"loss_easing", rule::flag, &KitRecord::lossEasing, "bosses.kit.loss_easing must be true or false"},
};

// Turns the list into one flag per garage: [0, 2] sets the first and third. An empty list is
// allowed and sets none.
std::array<bool, PlanBosses::Garages> readCups(const Json& cups) {
    ContentPlan_Require(cups.is_array() && cups.size() <= PlanBosses::Garages, "bosses.cups must list ordinary garages");
    std::array<bool, PlanBosses::Garages> garages{};
    // Starts below the first garage so that 0 passes the test for a rising order. That test also
    // refuses duplicates: [1, 1] fails like [2, 0].
    i32 last = -1;
    for (const Json& cup : cups) {
        const i32 garage = ContentPlan_ReadExactInteger(cup, 0, PlanBosses::Garages - 1);
        ContentPlan_Require(garage > last, "bosses.cups must be distinct and in order");
        garages[static_cast<std::size_t>(last = garage)] = true;
    }
    return garages;
}

// The member must exist, since `operator[]` on a constant record doesn't handle a missing name;
// `ContentPlan_CheckRecordFields` has to run before. The type is tested first so that a wrong one
// gives a Refusal with the member's name instead of the JSON library's own exception.
bool flag(const Json& record, const char* name) {
    if (!record[name].is_boolean()) throw Refusal(std::string("bosses.") + name + " must be true or false");
    return record[name].get<bool>();
}

// Expects `finalChaos` to be set already, because it is checked against the Zyrox goal here.
// `readOpponents` in turn needs the `trackShuffle` read here.
void readRaces(const Json& record, PlanBosses& bosses) {
    bosses.cups = readCups(record["cups"]);
    // The words stand in the order of `BossRequirement`, as the number read is cast to it.
    static constexpr PlanRule levels = rule::word("standard", "high", "very_high", "chaotic");
    bosses.requirementLevel = static_cast<BossRequirement>(
        ContentPlan_ReadByRule(record["requirement_level"], levels, "bosses.requirement_level must be standard, high, very_high or chaotic"));
    // `ZyroxOff` is the highest value, so 0 to 2 are goals with Zyrox's races and 3 is without
    // them.
    bosses.zyroxGoal = ContentPlan_ReadExactInteger(record["zyrox_goal"], 0, PlanBosses::ZyroxOff);
    const bool hasZyrox = bosses.zyroxGoal != PlanBosses::ZyroxOff;
    ContentPlan_Require(hasZyrox || !bosses.finalChaos, "bosses.final_chaos needs Zyrox's races");
    bosses.bossesRequired = ContentPlan_ReadExactInteger(record["bosses_required"], 0, PlanBosses::Garages);

    bosses.zyroxOptional = flag(record, "zyrox_1_optional");
    bosses.trackShuffle = flag(record, "track_shuffle");
    bosses.repeats = flag(record, "repeats");
    ContentPlan_Require(!bosses.zyroxOptional || bosses.zyroxGoal == PlanBosses::ZyroxBoth, "bosses.zyrox_1_optional belongs to zyrox_goal 101_percent only");
    ContentPlan_Require(!bosses.repeats || bosses.trackShuffle, "bosses.repeats belongs to track_shuffle only");
    // Together with the rule above this leaves only false. The rule above merely gives repeats
    // without track_shuffle a message of its own.
    ContentPlan_Require(!bosses.repeats, "bosses.repeats must be false: boss encounters never repeat");

    constexpr i32 AllTiers = 4, UsualCount = 18;
    bosses.zyroxFinalUnlock = ContentPlan_ReadExactInteger(record["zyrox_final_unlock"], 0, AllTiers);
    // The upper limit depends on the unlock read just before: a count of 30 passes with unlock 4
    // and is refused with unlock 3, where 18 is the limit.
    bosses.zyroxFinalCount = ContentPlan_ReadExactInteger(record["zyrox_final_count"], 0, bosses.zyroxFinalUnlock == AllTiers ? 54 : UsualCount);
    // Without Zyrox's races both values must equal the defaults of `PlanBosses`, 0 and 18, so that
    // no setting is silently without effect.
    ContentPlan_Require(hasZyrox || (bosses.zyroxFinalUnlock == 0 && bosses.zyroxFinalCount == UsualCount),
                        "bosses.zyrox_final_unlock and zyrox_final_count keep their defaults when Zyrox is disabled");
}

// Called only if the record has the opponent keys. The flags are read before the rules that
// combine them, and the kit comes last because `kit_shuffle` decides whether it may be there.
void readOpponents(const Json& record, PlanBosses& bosses) {
    bosses.opponentShuffle = flag(record, "opponent_shuffle");
    bosses.zyroxInPool = flag(record, "zyrox_in_pool");
    bosses.kitShuffle = flag(record, "kit_shuffle");
    bosses.gauntlet = flag(record, "gauntlet");
    ContentPlan_Require(!bosses.gauntlet || bosses.kitShuffle, "bosses.gauntlet needs kit_shuffle");
    // The first word gives 0, so only all_compatible sets the flag.
    bosses.allCompatible = ContentPlan_ReadByRule(record["zyrox_attack_profile"], rule::word("retail", "all_compatible"), ProfileWords) != 0;
    bosses.characterHomeTrack =
        ContentPlan_ReadByRule(record["track_assignment"], rule::word("independent_track", "character_home_track"), AssignmentWords) != 0;
    // The keys must change something: at least one of the three switches has to be on, or the seed
    // should have left them all out.
    ContentPlan_Require(bosses.opponentShuffle || bosses.kitShuffle || bosses.allCompatible,
                        "bosses opponent and kit keys without opponent_shuffle, kit_shuffle or zyrox_attack_profile all_compatible");
    ContentPlan_Require(!bosses.zyroxInPool || bosses.opponentShuffle, "bosses.zyrox_in_pool needs opponent_shuffle");
    ContentPlan_Require(!bosses.characterHomeTrack || (bosses.trackShuffle && bosses.opponentShuffle),
                        "bosses.track_assignment character_home_track needs track_shuffle and opponent_shuffle");
    if (!bosses.kitShuffle) {
        ContentPlan_Require(record["kit"].is_null(), "bosses.kit is null without kit_shuffle");
        // Intensity, signature profiles and loss easing keep the defaults of `PlanBosses`.
        return;
    }
    KitRecord kit;
    ContentPlan_ReadRecord(record["kit"], KitFields, kit);
    bosses.intensity = static_cast<KitIntensity>(kit.intensity);
    bosses.signatureProfiles = kit.independent == 0;
    bosses.lossEasing = kit.lossEasing;  // only logged; no attack depends on it
}

// Character id, also the highest one that `BossOpponent_Check` accepts.
constexpr i32 Zyrox = 15;

// For Zyrox's races `zyrox_in_pool` decides alone: with it any racer but Zyrox, without it only
// Zyrox. A garage takes its own boss unless opponents are shuffled, and then Zyrox only if he is
// in the pool.
void checkSeat(i32 character, int garage, const PlanBosses& bosses) {
    if (garage == ZyroxGarage) {
        ContentPlan_Require(!bosses.zyroxInPool || character != Zyrox, "with zyrox_in_pool Zyrox's races seat a drawn racer other than Zyrox");
        ContentPlan_Require(bosses.zyroxInPool || character == Zyrox, "Zyrox's races seat Zyrox without zyrox_in_pool");
        return;
    }
    // Safe as an index only after the branch above, which has already dealt with `ZyroxGarage`.
    const i32 own = num(ids::CharacterOfBoss[static_cast<std::size_t>(garage)]);
    ContentPlan_Require(!bosses.opponentShuffle || character != Zyrox || bosses.zyroxInPool, "a garage seats Zyrox without zyrox_in_pool");
    ContentPlan_Require(bosses.opponentShuffle || character == own, "a garage seats another racer without opponent_shuffle");
}

// Each segment is six integers: four of one byte, then two of 16 bits. The number of segments must
// be exactly `rows`, which also bounds the writes to `kit.rows`.
BossKit readSchedule(const Json& schedule, int rows) {
    constexpr char Wrong[] = "boss kit schedule is not its segment count of six integers each";
    ContentPlan_Require(schedule.is_array() && schedule.size() == static_cast<std::size_t>(rows), Wrong);
    BossKit kit;
    for (const Json& segment : schedule) {
        std::array<i64, 6> values{};
        bool isGood = segment.is_array() && segment.size() == values.size();
        // `isGood` ends the loop at the first wrong value and keeps it from indexing a segment of
        // the wrong shape. The limits 255 and 65535 make the casts below lossless.
        for (std::size_t i = 0; isGood && i < values.size(); ++i) isGood = ContentPlan_ReadIntInRange(segment[i], 0, i < 4 ? 255 : 65535, values[i]);
        ContentPlan_Require(isGood, Wrong);
        const auto byte = [&](std::size_t i) { return static_cast<u8>(values[i]); };
        kit.rows[static_cast<std::size_t>(kit.count++)] = {byte(0), byte(1), byte(2), byte(3), static_cast<u16>(values[4]), static_cast<u16>(values[5])};
    }
    return kit;
}

// Accepts the codes up to `SuperEngine`, the three boss combos and `None`, which stands for a
// segment without attack.
bool isWeapon(const BossKitRow& row) {
    using namespace ids::Weapon;
    return row.weapon <= SuperEngine || row.weapon == None || (row.weapon >= BossCombo0 && row.weapon <= BossCombo2);
}

void checkAttack(std::span<const BossKitRow> rows, bool isZyrox, i32 checkpoints) {
    using ids::Weapon::None, ids::Weapon::SuperEngine;
    // The first segment starts at checkpoint 0 and each later one further on. On a garage venue
    // with 10 checkpoints 0, 4, 9 passes, while 0, 4, 4 and 0, 4, 10 are refused. Zyrox's races
    // skip the upper limit.
    for (std::size_t i = 0; i < rows.size(); ++i)
        ContentPlan_Require((i ? rows[i].checkpoint > rows[i - 1].checkpoint : rows[i].checkpoint == 0) && (isZyrox || rows[i].checkpoint < checkpoints),
                            "boss kit: schedule checkpoints do not fit the venue");
    ContentPlan_Require(std::ranges::all_of(rows, isWeapon), "boss kit: schedule has a code this build cannot race");
    const auto uses = [&](int weapon) { return std::ranges::find(rows, weapon, &BossKitRow::weapon) != rows.end(); };
    ContentPlan_Require(isZyrox || !uses(SuperEngine), "boss kit: super engine is Zyrox's only");
    // Single segments may be without a weapon, but not all of them.
    ContentPlan_Require(!std::ranges::all_of(rows, [](const BossKitRow& row) { return row.weapon == None; }), "boss kit: schedule never attacks");
    // Only the first `FixedZyroxStarts` checkpoints are compared; later ones need only rise.
    // `first` requires at least that many rows, and `readSchedule` has fixed their number at
    // `BossKit::ZyroxRows`.
    if (isZyrox)
        ContentPlan_Require(std::ranges::equal(rows.first(FixedZyroxStarts), std::span(ZyroxStarts).first(FixedZyroxStarts), {}, &BossKitRow::checkpoint),
                            "boss kit: final schedule checkpoints are not the retail Zyrox segments");
}

// Counts different weapon codes, leaving out `None`: codes 2, 2, 5 and `None` make two families.
// That is enough for a garage, which needs two to four; Zyrox may have one to six.
void checkFamilies(std::span<const BossKitRow> rows, bool isZyrox) {
    std::set<u8> families;
    for (const BossKitRow& row : rows)
        if (row.weapon != ids::Weapon::None) families.insert(row.weapon);
    if (isZyrox)
        ContentPlan_Require(!families.empty() && families.size() <= 6, "Zyrox's composed profile uses one to six weapon families");
    else
        ContentPlan_Require(families.size() >= 2 && families.size() <= 4, "a mixed_loadouts boss kit uses two to four weapon families");
}

}  // namespace

PlanBosses ValidateBosses(const Json& record) {
    PlanBosses bosses;
    bosses.present = true;
    // A copy, because `final_chaos` is optional and has to be taken out before the rest is
    // compared with a fixed list of names.
    Json rest = record;
    if (const Json* chaos = ContentPlan_Member(record, "final_chaos")) {
        // False is refused as well; a seed without the challenge leaves the member out.
        ContentPlan_Require(*chaos == true, "bosses.final_chaos is true when present");
        bosses.finalChaos = true;
        rest.erase("final_chaos");
    }
    static constexpr std::array names{"zyrox_goal",
                                      "bosses_required",
                                      "zyrox_1_optional",
                                      "zyrox_final_unlock",
                                      "zyrox_final_count",
                                      "track_shuffle",
                                      "repeats",
                                      "requirement_level",
                                      "cups",
                                      "opponent_shuffle",
                                      "zyrox_in_pool",
                                      "kit_shuffle",
                                      "gauntlet",
                                      "kit",
                                      "zyrox_attack_profile",
                                      "track_assignment"};
    // The first nine names, up to `cups`, are always required. The order of the array matters,
    // because the name check below takes either this front part or all sixteen.
    constexpr std::size_t RaceNames = 9;
    // This one key decides for the whole group: with it all seven opponent names are required,
    // without it none of them is expected.
    bosses.opponentKeys = rest.contains("opponent_shuffle");
    ContentPlan_CheckRecordFields(rest, std::span(names).first(bosses.opponentKeys ? names.size() : RaceNames));
    readRaces(record, bosses);
    if (bosses.opponentKeys) readOpponents(record, bosses);
    return bosses;
}

BossOpponent BossOpponent_Check(const Json& record, int garage, i32 checkpoints, const PlanBosses& bosses) {
    // The switch for a composed attack differs by race: `allCompatible` for Zyrox's races,
    // `kitShuffle` for the garages.
    const bool isZyrox = garage == ZyroxGarage, hasKit = isZyrox ? bosses.allCompatible : bosses.kitShuffle;
    static constexpr std::array names{"role", "slot", "character_id", "driving_profile", "attack_profile", "schedule"};
    // `schedule` stands last in `names`, so that taking five names instead of six leaves just it
    // out.
    ContentPlan_CheckRecordFields(record, std::span(names).first(hasKit ? 6 : 5));
    ContentPlan_Require(record["role"] == "opponent" && record["slot"] == 1 && record["driving_profile"] == "retail" &&
                            record["attack_profile"] == (hasKit ? "composed" : "inherited"),
                        "boss opponent record is not slot 1, the retail driving profile and the switch's attack profile");
    BossOpponent opponent = {.character = ContentPlan_ReadExactInteger(record["character_id"], 0, 15), .kit = {}};
    checkSeat(opponent.character, garage, bosses);
    // The kit stays empty, as the record has no schedule to read.
    if (!hasKit) return opponent;

    opponent.kit = readSchedule(record["schedule"], isZyrox ? BossKit::ZyroxRows : BossKit::GarageRows);
    // Covers only the rows that were filled. It points into `opponent`, so it must not be used
    // beyond this function.
    const std::span rows = std::span(std::as_const(opponent.kit.rows)).first(static_cast<std::size_t>(opponent.kit.count));
    checkAttack(rows, isZyrox, checkpoints);
    // A garage's segments must start exactly where `BossKit_Starts` puts them for this venue;
    // `checkAttack` has only tested that they rise and fit.
    ContentPlan_Require(isZyrox || std::ranges::equal(rows, BossKit_Starts(garage, checkpoints), {}, &BossKitRow::checkpoint),
                        "boss kit checkpoints are not the garage's segment starts mapped onto its venue");
    // Signature profiles free a garage from the limits on weapon families, but never Zyrox's
    // races.
    if (isZyrox || !bosses.signatureProfiles) checkFamilies(rows, isZyrox);
    return opponent;
}
