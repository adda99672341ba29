// Tests what the program knows about a seed that was accepted, refused or unloaded.
#include "tests/ap/contract/apply_slot_options.h"

#include "ap/contract/admission.h"
#include "ap/contract/content_plan.h"
#include "ap/contract/hit_character.h"
#include "ap/contract/seed.h"
#include "ap/contract/slot_options.h"
#include "ap/contract/trap_identities.h"
#include "ap/contract/win_logic.h"
#include "game/asks/race_field.h"
#include "game/asks/seed_display.h"
#include "tests/ap/contract/seed_maker.h"

#include <gtest/gtest.h>

namespace {

// The plan lives in global state that outlasts a test: ApplySlotOptions replaces it and the
// ContentPlan functions read it. So the tests all work the same way: apply a seed as JSON, then
// ask about it.
class SlotData : public testing::Test {
protected:
    // Unloads the seed, or the next test would begin with the plan of this one.
    void TearDown() override { ApplySlotOptions(nullptr); }

    // Applies a seed and returns the text of its refusal. The check in between ties two flags
    // together: a seed is either active or rejected. Null leaves the plan neither active nor
    // rejected, so the tests unload with ApplySlotOptions itself and not through here.
    static std::string refusalOf(const Json& slotData) {  // empty: the seed was accepted
        ApplySlotOptions(slotData);
        EXPECT_EQ(ContentPlan_IsActive(), !ContentPlan_IsSeedRejected());
        return ContentPlan_GetRefusalText();
    }
};

// Has some of nearly everything turned on, so that a test can change one member and know that a
// different answer comes from that change.
seed::Switches ofEverythingALittle() {
    seed::Switches s;
    s.tracks = 4, s.customTracks = 2, s.modes = seed::EveryMode, s.gemCups = 5, s.poolCups = 1, s.arenas = 1, s.crystalPickups = true;
    s.bosses = seed::Bosses{.zyroxGoal = 2, .required = 1};
    s.padRules = seed::PadRules::Randomized;
    s.podiumRungs = 1, s.quenna = 2, s.itemsanity = s.hitCharacter = true;
    s.boxes = 4, s.colourBoxes = true;
    s.shopSlots = 1, s.boost = 1, s.characterUnlocks = true, s.startingRacer = 3;
    s.startQuenna = 1, s.spoilerItems = s.padClient = s.roomCompatibility = s.trapIdentities = true;
    return s;
}

// Made once and shared by the tests. It stays const, and changed() works on a copy of it.
const Json& goodSeed() {
    static const Json s_seed = seed::Make(ofEverythingALittle()).slotData;
    return s_seed;
}

// Merging goes down into nested objects: {"win_logic": {"version": 3}} replaces the version and
// keeps the rest of the block. Arrays and plain values are replaced whole.
Json changed(Json slotData, const char* change) {  // change: JSON with new or changed members; null removes a member
    slotData.merge_patch(Json::parse(change));
    return slotData;
}

TEST_F(SlotData, WithoutASeedEveryQuestionHasTheGamesOwnAnswer) {
    // Runs after an unload, after a refused seed and after a refused room. All three must leave
    // nothing of the seed that was joined before.
    const auto expectNoSeed = [] {
        EXPECT_FALSE(ContentPlan_IsSeedLoaded() || ContentPlan_IsActive() || ContentPlan_IsBound());
        EXPECT_EQ(ContentPlan_GetTrackRecord(3), nullptr);
        EXPECT_EQ(ContentPlan_GetTrackRecord(1000), nullptr);
        EXPECT_EQ(ContentPlan_GetEntryRecord(0), nullptr);
        EXPECT_EQ(ContentPlan_GetHitCharacterOptions(), nullptr);
        EXPECT_EQ(ApVersion_CheckSeedPair(), nullptr);
        EXPECT_EQ(ContentPlan_GetFinalRacer(), -1);
        EXPECT_EQ(ContentPlan_GetBindingGeneration() + ContentPlan_GetRoomIdentityHash(), 0u);
        EXPECT_FALSE(ContentPlan_IsGoalCountMet({1, 1, 1, 1, 1}));
        EXPECT_TRUE(ContentPlan_Traps().mayFire(0));
        EXPECT_EQ(ContentPlan_Logic().state, WinLogic::State::Absent);
        EXPECT_EQ(ContentPlan_Options().deathLinkSend, -1);
        EXPECT_FALSE(ContentPlan_Options().spoilerItems);
        EXPECT_TRUE(ContentPlan_Get().quotedText.empty());
        // One comparison covers both directions: a pad that leads to itself both ways gives pad *
        // 1001, such as 27 * 1000 + 27 = 27027.
        for (const i32 pad : {0, 27, 100, 110}) EXPECT_EQ(ContentPlan_MapPad(pad) * 1000 + ContentPlan_UnmapPad(pad), pad * 1001);
    };
    const seed::Made made = seed::Make(ofEverythingALittle());
    const std::vector<i64> locations = made.locations();
    // Joining takes two steps in this order: the seed is accepted, then a room is bound to its
    // plan. A failed ASSERT leaves just this lambda, and the test goes on.
    const auto join = [&] {
        ASSERT_EQ(refusalOf(made.slotData), "");
        ASSERT_TRUE(BindRoomToPlan("SEED", 0, 1, locations));
        EXPECT_TRUE(ContentPlan_IsBound() && ContentPlan_GetEntryRecord(1) && !ContentPlan_GetEntryRecord(2));
        EXPECT_TRUE(ContentPlan_GetHitCharacterOptions() && ContentPlan_Options().spoilerItems);
    };
    join();
    const u64 generation = ContentPlan_GetBindingGeneration();
    join();
    EXPECT_EQ(ContentPlan_GetBindingGeneration(), generation) << "a lost line comes back to the same room";
    ApplySlotOptions(nullptr);
    expectNoSeed();
    EXPECT_FALSE(ContentPlan_IsSeedRejected());
    join();
    // One unknown member at the top level is enough for a refusal, and the seed that was joined
    // before is gone as well.
    EXPECT_NE(refusalOf(changed(made.slotData, R"({"more": 1})")), "");
    expectNoSeed();
    join();
    // The seed was accepted, but this room offers just the first of its locations. Binding fails
    // and turns the accepted seed into a rejected one.
    EXPECT_FALSE(BindRoomToPlan("SEED", 0, 1, std::span(locations).first(1)));
    EXPECT_TRUE(ContentPlan_IsSeedRejected());
    expectNoSeed();
}

TEST_F(SlotData, PadsLeadWhereThePlanSays) {
    ASSERT_EQ(refusalOf(goodSeed()), "");
    for (const PlanPad& pad : ContentPlan_Get().pads) {
        // -1 stands for a pad that keeps its own id, because it has no entry or is a cup without a
        // gem pad. A cup with a gem pad leads there, and another entry leads to its retailId. The
        // way back is checked for real destinations alone.
        const i32 destination = !pad.hasEntry ? -1 : pad.isCup ? pad.gemPad ? pad.gemPad : -1 : pad.retailId;
        EXPECT_EQ(ContentPlan_MapPad(pad.physical), destination < 0 ? pad.physical : destination);
        EXPECT_TRUE(destination < 0 || ContentPlan_UnmapPad(destination) == pad.physical);
    }
}

TEST_F(SlotData, OwnOptionsAreTakenOutOfTheSeedsAndApplied) {
    const Json slotData = changed(goodSeed(), R"({"vek_options": {"reserve_top_up": true, "trap_display": 2, "trap_display_salt": 7, "shop_trap_items": 3,
                                                                  "shop_trap_items_salt": 0, "character_looks": ["a", "b"]}})");
    ASSERT_EQ(refusalOf(slotData), "");
    const SlotOptions& options = ContentPlan_Options();
    EXPECT_TRUE(options.spoilerItems && !options.padApproachHints && options.boxLocations);
    // Checks two values at once: display 2 and salt 7 give 27.
    EXPECT_EQ(options.trapDisplay * 10 + options.trapDisplaySalt, 27);
    EXPECT_EQ(options.shopTrapItems, 3);
    // Without its salt the trap display falls back to 0, and so do 4 shop trap items, though 3
    // were taken above. Neither refuses the seed. The shop's salt of 0 did no harm above, so zero
    // is not the same as missing.
    ASSERT_EQ(refusalOf(changed(slotData, R"({"vek_options": {"trap_display_salt": null, "shop_trap_items": 4}})")), "");
    EXPECT_EQ(ContentPlan_Options().trapDisplay + ContentPlan_Options().shopTrapItems, 0);
}

TEST_F(SlotData, ASeedIsPlayedWithoutALogicThatNobodyUnderstands) {
    using State = WinLogic::State;
    static constexpr struct {
        const char* change;
        State state;
        const char* refusal;
    } Cases[] = {{"{}", State::Accepted, ""},
                 {R"({"win_logic": null})", State::Absent, ""},
                 {R"({"win_logic": {"version": 3}})", State::Newer, ""},
                 {R"({"win_logic": {"version": 0}})", State::Refused, "version is missing or not 1..2"},
                 {R"({"win_logic": {"version": null}})", State::Refused, "version is missing or not 1..2"}};
    // The seed is accepted in each case, whatever becomes of its logic. Just the state and the
    // text of the logic tell the cases apart.
    for (const auto& one : Cases) {
        ASSERT_EQ(refusalOf(changed(goodSeed(), one.change)), "");
        EXPECT_EQ(ContentPlan_Logic().state, one.state) << one.change;
        EXPECT_EQ(ContentPlan_Logic().refusal, one.refusal);
    }
    ASSERT_EQ(refusalOf(changed(goodSeed(), R"({"win_logic": 5})")), "");
    EXPECT_EQ(ContentPlan_Logic().state, State::Refused);
}

TEST_F(SlotData, OnlyTrapsThatBothSidesKnowMayFire) {
    // The patch is merged into the generated list: some entries get another text, null drops one,
    // and "x" is no item number. The seed is still accepted; effects 1, 2 and 4 are held back
    // while 0 and 3 may fire.
    ASSERT_EQ(refusalOf(changed(goodSeed(), R"({"trap_identities": {"items": {"35010017": "icy", "35010018": "new", "x": "fp", "35010020": null}}})")), "");
    for (const auto& [effect, mayFire] : {std::pair{0, true}, {1, false}, {2, false}, {3, true}, {4, false}})
        EXPECT_EQ(ContentPlan_Traps().mayFire(effect), mayFire) << effect;
    // Another version of the block stops even effect 0, which could fire with the changed list
    // above. With no block at all it may fire again, as it does without a seed.
    ASSERT_EQ(refusalOf(changed(goodSeed(), R"({"trap_identities": {"version": 2}})")), "");
    EXPECT_FALSE(ContentPlan_Traps().mayFire(0));
    ASSERT_EQ(refusalOf(changed(goodSeed(), R"({"trap_identities": null})")), "");
    EXPECT_TRUE(ContentPlan_Traps().mayFire(0));
}

TEST_F(SlotData, ANewerSeedIsAnnounced) {
    // A line is expected for a higher version alone. The "v" in front is optional, and a version
    // that isn't three numbers is passed over in silence: "1.0" would be higher than 0.3.0 but
    // gives no line.
    static constexpr struct {
        const char *version, *line;
    } Cases[] = {{"0.3.0", ""}, {"v0.3.0", ""}, {"0.2.9", ""}, {"1.0", ""}, {"0.3.x", ""}, {"v0.3.1", "THIS SEED WAS BUILT WITH VEK-AP v0.3.1"}};
    const Json small = seed::Make(seed::Smallest()).slotData;
    for (const auto& one : Cases) {
        Json slotData = small;
        slotData["vek_options"]["world_version"] = one.version;
        ASSERT_EQ(refusalOf(slotData), "");
        const SeedVersionLines* lines = ApVersion_CheckSeedPair();
        EXPECT_EQ(lines ? lines->seed : "", one.line) << one.version;
    }
}

}  // namespace
