/*
 * Checks when a room may be bound to the loaded content plan, and how lap counts are read from a
 * track. `takeSeed` puts a plan straight into the global seed state, `bind` offers a room to it,
 * and the tests then read the binding or the text of the refusal. A refusal drops the plan, so a
 * new attempt needs `takeSeed` first.
 */
#include "ap/contract/admission.h"
#include "ap/contract/seed_state.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

namespace {

// The plan in these tests has three locations. It is filled in here, without the seed reader.
class Admission : public testing::Test {
protected:
    Admission() { takeSeed(); }
    ~Admission() override {
        ContentPlan_Clear();
        g_seedStatus = {};
        g_seed = {};
    }
    static void takeSeed() {
        // The plan's text as a quoted JSON string. It goes unchanged into the binding's identity,
        // a JSON array of seed, team, slot and this text; the nested quotes would show a wrong or
        // doubled escape.
        g_seed.plan.quotedText = R"("{\"a\":\"\\\"b\\\"\"}")";
        g_seed.plan.locations = {10, 20, 30};
        g_seedStatus = {.schema = SeedStatus::NewestSchema, .hasPlan = true};
    }
    static int bind(const std::string& seed = "room", i32 team = 0, i32 slot = 1, std::vector<i64> locations = {10, 20, 30}) {
        return BindRoomToPlan(seed.c_str(), team, slot, locations);
    }
};

}  // namespace

TEST_F(Admission, RoomsAreToldApart) {
    EXPECT_EQ(ContentPlan_GetBindingGeneration(), 0u);
    ASSERT_TRUE(bind());
    EXPECT_EQ(g_seed.binding.identity, R"(["room",0,1,"{\"a\":\"\\\"b\\\"\"}"])");
    const u64 hash = ContentPlan_GetRoomIdentityHash();
    u64 generation = ContentPlan_GetBindingGeneration();
    ASSERT_TRUE(bind());  // the same room after a lost connection
    EXPECT_EQ(ContentPlan_GetBindingGeneration(), generation);
    EXPECT_EQ(ContentPlan_GetRoomIdentityHash(), hash);
    // Each room differs from the one bound before it in a single value: the seed, then the team,
    // then the slot. Each change has to raise the generation by exactly one.
    for (const auto& [seed, team, slot] : {std::tuple("other", 0, 1), {"other", 1, 1}, {"other", 1, 2}}) {
        ASSERT_TRUE(bind(seed, team, slot));
        EXPECT_EQ(ContentPlan_GetBindingGeneration(), ++generation);
        EXPECT_NE(ContentPlan_GetRoomIdentityHash(), hash);
    }
}

TEST_F(Admission, AWrongRoomRefusesTheSeed) {
    const struct {
        std::string seed;
        i32 team, slot;
        std::vector<i64> locations;
        const char* refusal;
    } cases[] = {
        {"", 0, 1, {10, 20, 30}, "missing room/slot identity"},
        {std::string(1025, 'x'), 0, 1, {10, 20, 30}, "missing room/slot identity"},
        {"room", -1, 1, {10, 20, 30}, "missing room/slot identity"},
        {"room", 0, 0, {10, 20, 30}, "missing room/slot identity"},
        {"room", 0, 1, {10, 20}, "room location count differs from content plan"},
        {"room", 0, 1, {10, 20, 20}, "duplicate room location"},
        {"room", 0, 1, {10, 20, 31}, "room locations differ from content plan"},
    };
    // The last two lists have the right length, so they get past the count and reach the checks
    // for duplicates and for unknown locations.
    for (const auto& one : cases) {
        takeSeed();
        EXPECT_FALSE(bind(one.seed, one.team, one.slot, one.locations));
        EXPECT_EQ(ContentPlan_GetRefusalText(), one.refusal);
        EXPECT_FALSE(ContentPlan_IsSeedLoaded() || ContentPlan_IsBound());
    }
    // The last refusal has dropped the plan, so even the right room can't be bound now.
    EXPECT_FALSE(bind());
    EXPECT_EQ(ContentPlan_GetRefusalText(), "no parsed content plan to bind");
    takeSeed();
    // 1024 characters is the longest seed name accepted; the table above has one of 1025.
    EXPECT_TRUE(bind(std::string(1024, 'x')));
    ContentPlan_RefuseSeed(nullptr);
    EXPECT_EQ(ContentPlan_GetRefusalText(), "seed refused at admission");
}

TEST_F(Admission, LapsOfTheExtraVenue) {
    i32 standalone = 0, relic = 0;
    Json track = {{"id", "x"}, {"standalone_laps", 2}, {"relic_laps", 3}};
    ContentPlan_ReadVortexLaps(track, standalone, relic);
    EXPECT_EQ(track, Json({{"id", "x"}}));
    EXPECT_EQ(standalone, 2);
    EXPECT_EQ(relic, 3);
    // The first call took both fields out of the track. Now that they are missing, the old 2 and 3
    // must not stay in the results.
    ContentPlan_ReadVortexLaps(track, standalone, relic);
    EXPECT_EQ(standalone + relic, -2);
    // `relic_laps` 3 was fine beside `standalone_laps` but is refused alone. 2.0 is a
    // floating-point number in JSON, not an integer.
    for (const Json& wrong : {Json{{"relic_laps", 3}}, Json{{"standalone_laps", 3}}, Json{{"standalone_laps", 2.0}}}) {
        Json changed = wrong;
        EXPECT_ANY_THROW(ContentPlan_ReadVortexLaps(changed, standalone, relic)) << wrong;
    }
}
