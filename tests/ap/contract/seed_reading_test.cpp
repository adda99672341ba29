// Tests how the program reads seeds, for example that it refuses broken ones with the right sentence.
#include "ap/contract/admission.h"
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/contract/trap_identities.h"
#include "ap/contract/win_logic.h"
#include "tests/ap/contract/apply_slot_options.h"
#include "tests/ap/contract/community_rows.h"
#include "tests/ap/contract/seed_faults.h"

#include <algorithm>
#include <bit>
#include <functional>
#include <gtest/gtest.h>
#include <ranges>

using seed::json;

namespace {
class ReadingSeeds : public ::testing::Test {
protected:
    // The seed lives in the program's global state, so it is taken out after each test; otherwise
    // the next test would start with it.
    ~ReadingSeeds() override { ApplySlotOptions(nullptr); }

    static std::string answerTo(const json& slotData) {
        ApplySlotOptions(slotData);
        return ContentPlan_IsSeedRejected() ? ContentPlan_GetRefusalText() : ContentPlan_IsActive() ? "taken" : "no plan";
    }
    // The order matters: the seed must be taken before its logic and traps can be asked for, and
    // the room is bound last. The room gets the locations of `made.checks`, so a test that changes
    // ids in the slot data must change them there, too.
    static void expectBound(const seed::Made& made) {
        ASSERT_EQ(answerTo(made.slotData), "taken");
        EXPECT_EQ(ContentPlan_Logic().state, WinLogic::State::Accepted) << ContentPlan_Logic().refusal;
        EXPECT_TRUE(std::ranges::all_of(std::views::iota(0, int(ids::Trap::Count)), [](int trap) { return ContentPlan_Traps().mayFire(trap); }));
        EXPECT_TRUE(BindRoomToPlan("room", 0, 1, made.locations())) << ContentPlan_GetRefusalText();
        EXPECT_TRUE(ContentPlan_IsBound());
    }
    static void expectRefused(const seed::Fault& fault) {
        // The expected text is cut to 159 characters including the prefix of 14, so only the first
        // 145 characters of a sentence are compared.
        EXPECT_EQ(answerTo(seed::Spoilt(fault)), ("content_plan: " + fault.sentence).substr(0, 159)) << fault.rule;
    }
};

// Sizes as `ContentPlan_CheckJsonBudget` counts them: two bytes for a value, plus the lengths of texts and names.
struct Size {
    int values = 0;
    std::size_t bytes = 0;
};
// The name of a member adds just its length; its value adds its own two bytes in the recursive
// call. {"ab": "xyz"} has 2 values and 2 + 2 + 2 + 3 = 9 bytes.
void measure(const json& value, Size& size) {
    ++size.values, size.bytes += 2;
    if (value.is_string()) size.bytes += value.get_ref<const std::string&>().size();
    if (value.is_object())
        for (const auto& [name, member] : value.items()) size.bytes += name.size();
    if (value.is_structured())
        for (const json& member : value) measure(member, size);
}
json nested(int arrays) {
    json value = 1;
    for (int i = 0; i < arrays; ++i) value = json::array({value});
    return value;
}
// A list of texts with a total size of `bytes`, where a text of 128 letters counts as `each` bytes. The last two texts share the remaining bytes.
json texts(std::size_t bytes, std::size_t each, char letter) {
    // `each - 128` is what a text costs besides its letters. For 300 bytes at 131 each, one full
    // text leaves 169, which become texts of 81 and 82 letters that count as 84 and 85. Splitting
    // the rest in two keeps both texts within 128 letters and avoids a remainder too small for a
    // text. `bytes` must be large enough for two texts, or the subtraction wraps round.
    json list = json::array();
    for (; bytes > 2 * each; bytes -= each) list.push_back(std::string(128, letter));
    list.push_back(std::string(bytes / 2 - (each - 128), letter));
    list.push_back(std::string(bytes - bytes / 2 - (each - 128), letter));
    return list;
}
}  // namespace

TEST_F(ReadingSeeds, MadeSeedsAreTaken) {
    expectBound(seed::Make(seed::Smallest()));
    expectBound(seed::Make(seed::Richest()));
    for (u32 random = 1; random <= 30; ++random) {
        SCOPED_TRACE(random);
        expectBound(seed::Make(seed::Random(random)));
    }
}

TEST_F(ReadingSeeds, EveryRuleHasItsSentence) {
    for (const auto& list : {seed::KitFaults(), seed::EnvelopeFaults(), seed::SectionFaults(), seed::PadFaults(), seed::TrackFaults(), seed::BoxFaults(),
                             seed::BossFaults(), seed::ItemFaults(), seed::CheckFaults(), seed::PackageFaults(), seed::HitFaults()})
        for (const seed::Fault& fault : list) expectRefused(fault);
}

TEST_F(ReadingSeeds, TracksThatTheProgramKnows) {
    // `rows` must live until the end of the test. Without it the program's own lists are empty, as
    // in the next test, and the faults below couldn't be found by comparing with them.
    const CommunityRows rows;
    for (const auto& switches : {CommunityRows::named(), CommunityRows::ledges(), CommunityRows::crates()}) expectBound(seed::Make(switches));
    for (const seed::Fault& fault : seed::CommunityFaults()) expectRefused(fault);
}

// The program's own lists are empty here, so the program accepts what the seed says about these tracks.
TEST_F(ReadingSeeds, TracksThatNobodyHereKnows) {
    for (const auto& switches : {CommunityRows::named(), CommunityRows::ledges(), CommunityRows::crates()}) expectBound(seed::Make(switches));
    const seed::Made seats = seed::Make(CommunityRows::named());
    expectBound(seats);
    const auto pad = std::ranges::find_if(ContentPlan_Get().pads, [](const PlanPad& p) { return p.seatMask != 0; });
    ASSERT_NE(pad, ContentPlan_Get().pads.end());
    // The lowest set bit of the mask is the index of the first box that replaces a crate; a mask
    // of 0b100 would give place 2. A mask of 0 would give 32, so the search above accepts only
    // pads with a bit set.
    EXPECT_EQ(pad->boxPlaces[std::size_t(std::countr_zero(u32(pad->seatMask)))], (PlanBoxPlace{{100, 5, -7}, 512}));
}

namespace {
// Reaches integers at any depth, including counts and versions, so `moved` must return a number
// unchanged if it isn't one of the ids to move.
void renumber(json& value, const std::function<i64(i64)>& moved) {
    if (value.is_number_integer()) value = moved(value.get<i64>());
    if (value.is_structured())
        for (json& member : value) renumber(member, moved);
}
void renumber(seed::Made& made, const std::function<i64(i64)>& moved) {
    renumber(made.slotData, moved);
    // The checks move along with the slot data, because `expectBound` takes the room's locations
    // from them.
    for (seed::Check& check : made.checks) check.location = moved(check.location);
}
// Lets rulings about the crates in an earlier version of the first package apply to this package, too.
void carryRulings(json& plan, json record) {
    record["version"] = 1;
    record["packages"] = {{{"package_id", plan["packages"][0]["id"]}, {"reviews", {{{"revision", "0.9"}, {"lev_sha256", seed::Digest("earlier")}}}}}};
    plan["track_ruling_sources"] = record;
    plan["required_features"].push_back("carried_track_rulings_v1");
    // This comes last, since it brings the list of features up to date with the plan as changed
    // above.
    seed::RenewFeatures(plan);
}
// Needs a loaded seed with at least one custom track, because the result of the search is
// dereferenced without a test. A negative `packageIndex` marks a pad that has no package.
const PlanPad& customPad() {
    return *std::ranges::find_if(ContentPlan_Get().pads, [](const PlanPad& p) { return p.packageIndex >= 0; });
}
}  // namespace

// Other programs that make seeds write some values differently. These seeds must be accepted, too.
TEST_F(ReadingSeeds, SeedsOfOtherMakers) {
    // returns a function that moves ids; each range: first id, last id, amount to add
    const auto shifted = [](std::initializer_list<std::array<i64, 3>> ranges) {
        // The ranges are copied into a vector because the array behind an initializer list is gone
        // by the time the function is called. Both ends belong to a range, and a number is moved
        // once at most: with {35015000, 35015209, 35}, 35015209 becomes 35015244 and 35015210
        // stays.
        return [list = std::vector(ranges)](i64 number) {
            const auto range = std::ranges::find_if(list, [number](const auto& r) { return number >= r[0] && number <= r[1]; });
            return range == list.end() ? number : number + (*range)[2];
        };
    };
    const struct {
        const char* what;
        seed::Switches switches;
        std::function<void(seed::Made&)> change;
    } Cases[] = {
        {"other numbers of podiums and late wins",
         {.tracks = 18, .customTracks = 3, .podiumRungs = 31},
         [&](seed::Made& made) {
             renumber(made, shifted({{35015000, 35015209, 35}, {35030000, 35030090, 1}, {35031000, 35031450, 5}}));
         }},
        {"other blocks of boxes",
         {.tracks = 4, .boxes = 15},
         [&](seed::Made& made) {
             renumber(made, shifted({{35014000, 35014254, 15}}));
         }},
        {"other blocks of spots",
         {.tracks = 4, .boxes = 30, .boxSpots = true},
         [&](seed::Made& made) {
             renumber(made, shifted({{35014000, 35014254, 15}, {35014300, 35014894, 35}}));
         }},
        {"a crate of another name",
         {.tracks = 2, .crateSanity = 4},
         [](seed::Made& made) { seed::CheckOf(made.plan(), "weapon_crate")["display_name"] = "Crate No. 1"; }},
        {"crates from the last to the first",
         {.tracks = 1, .crateSanity = 4},
         [](seed::Made& made) {
             // The seed keeps the same crates and ids, and only their order in the list changes.
             // The test for sorted crates after `expectBound` depends on this case.
             json& crates = made.plan()["sanity"]["tracks"][0]["weapon_crate"];
             std::reverse(crates.begin(), crates.end());
         }},
        {"crates of a fill", {.tracks = 1, .customTracks = 1, .crateSanity = 5, .fills = true}, [](seed::Made&) {}},
        {"crates of a fill that are counted already",
         {.tracks = 1, .customTracks = 1, .crateSanity = 5, .fills = true},
         [](seed::Made& made) { made.plan()["sanity"]["tracks"].back()["counts"][0] = 12; }},
        {"crates that a review has excluded", CommunityRows::crates(),
         [](seed::Made& made) {
             for (json& crate : made.plan()["item_boxes"]["crate_exclusions"][0]["crates"]) crate["pos"] = nullptr;
             carryRulings(made.plan(), json::object());
         }},
        {"boxes on the crates that a ruling leaves",
         {.tracks = 1, .customTracks = 1, .boxes = 10},
         [](seed::Made& made) {
             // The number of boxes is removed from both places that state it, so that it has to
             // follow from the ruling on pickups.
             made.plan()["item_boxes"].erase("box_count"), made.options().erase("item_box_count");
             carryRulings(made.plan(), {{"pickup_limits", true}});
         }},
    };
    for (const auto& [what, switches, change] : Cases) {
        SCOPED_TRACE(what);
        seed::Made made = seed::Make(switches);
        change(made);
        expectBound(made);
        // Without custom tracks, the first entry of `pickups` must belong to a track of the disc.
        // Its crates have to be in ascending order of their second member, even if the seed lists
        // them backwards.
        if (switches.crateSanity && !switches.customTracks) {
            const auto& crates = ContentPlan_Get().pickups.begin()->second.locations[0];
            EXPECT_TRUE(std::ranges::is_sorted(crates, {}, [](const auto& crate) { return crate.second; })) << "crate 7 is not checked by crate 2";
        }
    }
    // These lines look at the seed of the last case, which is still loaded after the loop. A case
    // added behind it would change what they see.
    EXPECT_EQ(customPad().boxCount, 10);
    EXPECT_EQ(customPad().crateLimit, 10);
}

// A plan that fills a limit exactly is refused later, for its unknown member "x".
TEST_F(ReadingSeeds, BudgetsHoldExactly) {
    constexpr int mostValues = 500000;
    constexpr std::size_t mostBytes = 16 << 20;
    seed::Made made = seed::Make(seed::Smallest());
    json& plan = made.plan();
    // Replaces "x", so the values tried don't add up. Cutting 14 characters removes "content_plan:
    // "; this works for refusals only, since "taken" is shorter and `substr` would throw.
    const auto with = [&](json value) {
        plan["x"] = std::move(value);
        return answerTo(made.slotData).substr(14);
    };
    const std::string fits = "unsupported or incomplete record fields";
    // Together with the plan's own object, 31 arrays make 32 containers inside one another, which
    // is still allowed.
    EXPECT_EQ(with(nested(31)), fits);
    EXPECT_EQ(with(nested(32)), "nesting/node budget exceeded");
    EXPECT_EQ(with(std::string(128, 'a')), fits);
    EXPECT_EQ(with(std::string(129, 'a')), "UTF-8 string budget exceeded");
    EXPECT_EQ(with({{std::string(64, 'a'), 1}}), fits);
    EXPECT_EQ(with({{std::string(65, 'a'), 1}}), "field name too long");

    // "x" is already there as an empty list when the plan is measured, so its name and the list
    // itself are counted. If the plan then had 2000 values, exactly 498000 ones would fit.
    plan["x"] = json::array();
    Size size;
    measure(plan, size);
    const std::size_t written = plan.dump().size();
    EXPECT_EQ(with(json(std::size_t(mostValues - size.values), 1)), fits);
    EXPECT_EQ(with(json(std::size_t(mostValues - size.values + 1), 1)), "nesting/node budget exceeded");
    // The last text has no comma after it, so the written list is one byte shorter than `texts` counts.
    EXPECT_EQ(with(texts(mostBytes - written + 1, 131, 'a')), fits);
    // In the written form, a text of 128 letters takes 131 bytes: two quotation marks and a comma
    // are added.
    EXPECT_EQ(with(texts(mostBytes - written + 2, 131, 'a')), "serialized byte budget exceeded");
    // By the reader's count a text costs just two bytes more than its letters, hence 130. A list
    // that fills this count exactly is already too long in writing, so the sentence about the
    // serialized form comes. One byte more exceeds both limits, and the sentence about the count
    // takes precedence.
    EXPECT_EQ(with(texts(mostBytes - size.bytes, 130, 'a')), "serialized byte budget exceeded");
    EXPECT_EQ(with(texts(mostBytes - size.bytes + 1, 130, 'a')), "content-plan byte budget exceeded");
}

TEST_F(ReadingSeeds, ARefusedSeedLeavesNothing) {
    const seed::Made made = seed::Make(seed::Richest());
    for (const bool refused : {true, false}) {
        // Each round has to load and bind the seed again, because the round before has cleared it.
        // Otherwise the checks below would pass without anything having been removed.
        expectBound(made);
        json next = nullptr;
        // The copy is spoilt, not `made`, which the second round still needs. In that round `next`
        // stays null, which means no seed at all and isn't a refusal.
        if (refused) next = made.slotData, next["content_plan"]["version"] = 2;
        ApplySlotOptions(next);
        EXPECT_EQ(ContentPlan_IsSeedRejected(), refused);
        EXPECT_FALSE(ContentPlan_IsSeedLoaded() || ContentPlan_IsActive() || ContentPlan_IsBound());
        EXPECT_EQ(ContentPlan_GetTrackRecord(3), nullptr);
        EXPECT_EQ(ContentPlan_GetEntryRecord(0), nullptr);
        EXPECT_EQ(ContentPlan_GetBindingGeneration(), 0u);
        EXPECT_EQ(ContentPlan_GetRoomIdentityHash(), 0u);
    }
}
