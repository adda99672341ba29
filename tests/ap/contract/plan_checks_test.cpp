// Tests single rules for seeds, for example sizes at their limit.
#include "ap/contract/location_catalogue.h"
#include "ap/contract/plan_bosses.h"
#include "ap/contract/plan_package.h"
#include "ap/contract/plan_pad.h"
#include "ap/contract/sanity.h"
#include "ap/contract/track_origin.h"
#include "core/digest.h"
#include "core/ids/kart.h"
#include "tests/ap/contract/seed_maker.h"

#include <functional>
#include <gtest/gtest.h>

namespace {

// One edit to a good record and the text its refusal must have. An empty refusal means that the
// changed record must still be accepted, which is how a limit is tested from both sides.
struct Change {
    const char* path;
    Json value;
    const char* refusal;
};
constexpr char WrongFields[] = "unsupported or incomplete record fields", NoInteger[] = "expected exact integer",
               OutOfBounds[] = "integer outside supported bounds";

// Turns the outcome of a check into text: what() of the exception, or an empty string when nothing
// is thrown. Exceptions not derived from std::exception pass through to the caller.
std::string refusalOf(const std::function<void()>& check) {
    try {
        check();
    } catch (const std::exception& refusal) { return refusal.what(); }
    return "";
}

// The unchanged record must pass first, or a later refusal couldn't be put down to the change.
// Each change starts from a new copy, so changes don't add up. A failed ASSERT leaves this helper
// only, and the calling test goes on.
template <class Check> void expectRefusals(const Json& good, std::initializer_list<Change> changes, Check check) {
    ASSERT_EQ(refusalOf([&] { check(good); }), "");
    for (const Change& one : changes) {
        Json changed = good;
        changed[Json::json_pointer(one.path)] = one.value;
        EXPECT_EQ(refusalOf([&] { check(changed); }), one.refusal) << one.path << " " << one.value.dump().substr(0, 80);
    }
}

// Makes one custom track more than the package's number, as packages are counted from 0: package 3
// needs four tracks.
Json madePackage(bool filled, int number) {
    seed::Switches s = seed::Smallest();
    s.customTracks = number + 1;
    s.modes = seed::EveryMode;
    s.fills = filled;
    return seed::Make(s).plan()["packages"][std::size_t(number)];
}

}  // namespace

// Sizes are tried in pairs around each limit: 16777216 bytes (16 MiB) pass for the first file and
// one more is refused, and likewise 4194304 (4 MiB) for the second.
TEST(PlanChecks, PinnedFilesUpToTheirSizes) {
    const Json package = madePackage(false, 3);  // a package with separate files for Relic Races
    ASSERT_TRUE(package.contains("relic_files"));
    // 55 characters are under 64, but the limit is on the package id, which holds more than the
    // content id.
    const std::string id(55, 'x');
    expectRefusals(package,
                   {{"/content_id", id, "package id exceeds 64 bytes"},
                    {"/files/0/bytes", 16777216, ""},
                    {"/files/0/bytes", 16777217, OutOfBounds},
                    {"/files/1/bytes", 4194304, ""},
                    {"/files/1/bytes", 4194305, OutOfBounds},
                    {"/files/0/format_version", 1.0, "package file pin role, format or version mismatch"},
                    {"/evidence/0/file_hashes/0", package["relic_files"][1]["sha256"], ""}},
                   [](const Json& record) { ValidatePackageRecord(record); });
}

TEST(PlanChecks, TrackFillsKeepTheirDigest) {
    const Json package = madePackage(true, 0);
    const PlanPackage read = ValidatePackageRecord(package);
    const TrackFillTarget target = {read.files.levSha256, read.files.vrmSha256, read.laps, read.relicTargets};
    const Json& fill = package["fill"];
    EXPECT_EQ(read.fill.weaponCrates.size(), fill["counts"]["weapon_crates"]);
    EXPECT_EQ(read.fill.weaponCrates[1].x, 100);
    ValidateTrackFill(Json::parse(fill.dump(4)), target);  // the digest doesn't depend on the JSON's layout

    Json altered = fill;
    altered["families"]["weapon_crates"][0]["pos"][0] = 7;
    EXPECT_EQ(refusalOf([&] { ValidateTrackFill(altered, target); }), "track fill SHA-256 mismatch");
    // Seals the altered fill again. The digest is over the compact dump of the record without
    // fill_sha256, so that field has to go before the hash is taken.
    Json sealed = altered;
    sealed.erase("fill_sha256");
    sealed["fill_sha256"] = Sha256_Hex(Bytes_Of(sealed.dump()));
    // With a fitting digest the same altered position is accepted, so the refusal above came from
    // the digest and not from the value 7.
    EXPECT_EQ(ValidateTrackFill(sealed, target).weaponCrates[0].x, 7);
}

namespace {

// With zyrox_in_pool false, character 15 is kept to Zyrox's own races: the test below expects it
// refused in a garage, and character 3 refused in Zyrox's races.
const Json Bosses = {{"zyrox_goal", 2},
                     {"bosses_required", 4},
                     {"zyrox_1_optional", true},
                     {"zyrox_final_unlock", 4},
                     {"zyrox_final_count", 54},
                     {"track_shuffle", true},
                     {"repeats", false},
                     {"requirement_level", "chaotic"},
                     {"cups", {0, 3}},
                     {"opponent_shuffle", true},
                     {"zyrox_in_pool", false},
                     {"kit_shuffle", true},
                     {"gauntlet", true},
                     {"zyrox_attack_profile", "all_compatible"},
                     {"track_assignment", "independent_track"},
                     {"final_chaos", true},
                     {"kit", {{"assignment", "mixed_loadouts"}, {"intensity", "intense"}, {"loss_easing", false}}}};

// Builds rows of six integers, the first being the checkpoint that start gives for the row. Even
// rows use Potion and odd rows Tnt.
Json schedule(int rows, const std::function<i32(std::size_t)>& start) {
    Json segments = Json::array();
    for (int i = 0; i < rows; ++i) segments.push_back({start(std::size_t(i)), int(i % 2 ? ids::Weapon::Tnt : ids::Weapon::Potion), 0, 0, 60, 2});
    return segments;
}
Json opponent(int character, Json attack) {
    return {{"role", "opponent"},           {"slot", 1}, {"character_id", character}, {"driving_profile", "retail"}, {"attack_profile", "composed"},
            {"schedule", std::move(attack)}};
}

}  // namespace

TEST(PlanChecks, OpponentsOfGaragesAndTheirKits) {
    constexpr int Garage = 1, Venue = 103;
    const PlanBosses bosses = ValidateBosses(Bosses);
    // The starts of garage 1 mapped onto venue 103. The garage's kit must use exactly these, which
    // is why starts[1] + 1 is refused below.
    const auto starts = BossKit_Starts(Garage, Venue);
    const Json kit = schedule(BossKit::GarageRows, [&](std::size_t i) { return starts[i]; });
    expectRefusals(opponent(3, kit),
                   {{"/slot", 2, "boss opponent record is not slot 1, the retail driving profile and the switch's attack profile"},
                    {"/character_id", 15, "a garage seats Zyrox without zyrox_in_pool"},
                    {"/schedule/5", 1, "boss kit schedule is not its segment count of six integers each"},
                    {"/schedule/0/0", 1, "boss kit: schedule checkpoints do not fit the venue"},
                    {"/schedule/1/1", 99, "boss kit: schedule has a code this build cannot race"},
                    {"/schedule/1/0", starts[1] + 1, "boss kit checkpoints are not the garage's segment starts mapped onto its venue"}},
                   [&](const Json& record) { EXPECT_EQ(BossOpponent_Check(record, Garage, Venue, bosses).character, 3); });
    // The comparison adds 0 or 1: starts before FixedZyroxStarts stay as they are, later ones move
    // by one checkpoint and must still be accepted.
    expectRefusals(opponent(15, schedule(BossKit::ZyroxRows, [](std::size_t i) { return ZyroxStarts[i] + (i >= FixedZyroxStarts); })),
                   {{"/character_id", 3, "Zyrox's races seat Zyrox without zyrox_in_pool"},
                    {"/schedule/3/0", 48, "boss kit: final schedule checkpoints are not the retail Zyrox segments"}},
                   [&](const Json& record) { BossOpponent_Check(record, ZyroxGarage, 0, bosses); });

    // A boss's weapons and pauses may differ from the usual ones, with `signatureProfiles` and without.
    PlanBosses signature = bosses;
    signature.signatureProfiles = true;
    Json own = kit;
    // Row 1 keeps its start, which the garage and venue fix, and changes its other five values.
    own[1] = {starts[1], int(ids::Weapon::WarpBall), 7, 1, 1234, 9};
    for (const PlanBosses& kind : {bosses, signature})
        EXPECT_EQ(BossOpponent_Check(opponent(3, own), Garage, Venue, kind).kit.rows[1], (BossKitRow{u8(starts[1]), ids::Weapon::WarpBall, 7, 1, 1234, 9}));
    EXPECT_FALSE(ContentPlan_CanCarryBossAttack(0, 5));
    EXPECT_TRUE(ContentPlan_CanCarryBossAttack(0, 78));
}

// The expected numbers are written out, so a change of the numbering shows here. Named blocks lie
// 200 apart: block 9999 has its trophy at 35200000 + 9999 * 200 = 37199800.
TEST(PlanChecks, EveryTrackHasItsLocations) {
    const auto at = [](Json track) { return Track_Locations(track); };
    EXPECT_EQ(at({{"origin", "retail"}, {"retail_id", 0}}).trophy, 35011007);
    EXPECT_EQ(at({{"origin", "retail"}, {"retail_id", 16}}).token, 35016210);
    EXPECT_EQ(at({{"origin", "malgrim_vortex"}}).cupLeg, 35027027);
    EXPECT_EQ(at({{"origin", "custom"}, {"custom_slot", 132}}).lap, 35028231);
    EXPECT_EQ(at({{"origin", "custom"}, {"named_block", 0}}).lap, 35200016);
    EXPECT_EQ(at({{"origin", "custom"}, {"named_block", 9999}}).trophy, 37199800);
    // Letters count from A to Z and then the digits, so A is 0 and 7 is 26 + 7 = 33: the items are
    // 38500000 and 38500033, and the locations are 33 apart too. K gets its item from another
    // range.
    const TrackLocations named = at({{"origin", "custom"}, {"named_block", 0}, {"letters", "A7K"}});
    EXPECT_EQ(named.letters, (std::array<i64, 3>{35200141, 35200174, 35200013}));
    EXPECT_EQ(named.letterItems, (std::array<i64, 3>{38500000, 38500033, 35100002}));
    for (const int slot : {0, 133}) EXPECT_EQ(refusalOf([&] { at({{"origin", "custom"}, {"custom_slot", slot}}); }), OutOfBounds);
}
