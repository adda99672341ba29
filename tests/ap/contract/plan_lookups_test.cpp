/*
 * Applies made seeds and checks what the program then answers about pads, tracks and box spots.
 * Switches become a made seed, its slot data is applied, and the tests read the one active plan
 * directly or through lookups. That plan, the seed status and the table of reviewed tracks are
 * shared by the whole program, so what one test leaves there the next can see. The lookups by pad
 * and track also need the seed status to say that the room is bound.
 */
#include "ap/contract/plan_lookups.h"
#include "ap/contract/reviewed_tracks.h"
#include "ap/contract/seed.h"
#include "ap/contract/seed_state.h"
#include "ap/contract/velmira.h"
#include "core/ids/location.h"
#include "tests/ap/contract/apply_slot_options.h"
#include "tests/ap/contract/seed_maker.h"
#include <algorithm>
#include <gtest/gtest.h>

namespace {

class PlanLookups : public testing::Test {
protected:
    // GoogleTest makes a fixture for each test, so this runs after each, also when an assertion
    // failed.
    ~PlanLookups() override { ApplySlotOptions(nullptr); }

    static void play(const seed::Switches& switches) {
        seed::Made made = seed::Make(switches);
        ApplySlotOptions(made.slotData);
        // A failed ASSERT ends play but not the test that called it.
        ASSERT_TRUE(ContentPlan_IsActive()) << ContentPlan_GetRefusalText();
    }
};

}  // namespace

TEST_F(PlanLookups, AnswerNothingBeforeTheRoomIsBound) {
    seed::Switches s;
    s.tracks = 2, s.crateSanity = 50, s.boost = 1, s.boxes = 15;
    play(s);
    const std::string track = ContentPlan_Get().pads[3].ownerId;
    EXPECT_TRUE(ContentPlan_GetLocationList(3).empty());
    EXPECT_EQ(ContentPlan_FindTrackByKey(track), nullptr);

    // This flag is all that changes between the empty answers above and the full ones below.
    g_seedStatus.isBound = true;
    const std::span<const i64> checks = ContentPlan_GetLocationList(3);
    EXPECT_TRUE(std::ranges::is_sorted(checks) && checks.size() > 15);
    const PlanPickups* pickups = ContentPlan_FindTrackByKey(track);
    ASSERT_NE(pickups, nullptr);
    EXPECT_EQ(pickups->counts[0], 6);
    EXPECT_EQ(pickups->locations[0].size(), 6u);
    EXPECT_EQ(ContentPlan_FindTrackByIndex(6), nullptr);
}

TEST_F(PlanLookups, PadsKnowTheirRaces) {
    seed::Switches s;
    s.tracks = 3, s.modes = seed::EveryMode, s.gemCups = 1, s.shortCups = s.laps = true, s.boxes = 20, s.boxSpots = true;
    s.shopSlots = 5, s.arenas = 1, s.crystalPickups = true;
    play(s);
    const ContentPlan& plan = ContentPlan_Get();
    const PlanPad& marlin = *std::ranges::find(plan.pads, 3, &PlanPad::retailId);
    EXPECT_EQ(marlin.checkName, "Marlin Bay");
    EXPECT_EQ(marlin.modes, (std::array<i32, 3>{0, 1, 2}));
    EXPECT_EQ(marlin.winLocation, 35011000);
    EXPECT_EQ(marlin.relicTiers, (std::array<i64, 3>{35012000, 35012100, 35012200}));
    EXPECT_EQ(marlin.boxCount, 20);
    // Made spots have x = 100 times their number and a turn of 64 times it: spot 5 is at 500,
    // turned by 320. A place stored with the wrong number would show.
    EXPECT_EQ(marlin.boxPlaces[0].pos[0], 100 * marlin.boxSpotNumbers[0]);
    EXPECT_EQ(marlin.boxPlaces[19].rotY, 64 * marlin.boxSpotNumbers[19]);

    const PlanPad& cup = *std::ranges::find(plan.pads, true, &PlanPad::isCup);
    EXPECT_EQ(cup.gemPad, 100);
    const PlanCupLeg& leg = cup.legs[1];
    EXPECT_EQ(leg.laps, 1);
    EXPECT_EQ(std::ranges::find(plan.pads, leg.standalonePad, &PlanPad::physical)->ownerId, leg.trackId);
    EXPECT_EQ(plan.shop.hubs[4][2].location, ids::Loc::shop(4, 2));
    EXPECT_EQ(plan.shop.hubs[4][4].unlockBanked, 100);
    const PlanPad& arena = *std::ranges::find(plan.pads, 18, &PlanPad::retailId);
    EXPECT_EQ(arena.crystalLocations[19], 35028479);
}

TEST_F(PlanLookups, SpotsOfVelmiraHeights) {
    static constexpr std::array<std::string_view, 1> always{"a"}, newest{"b"}, lacking{"c"};
    // The answer for b depends on the second argument: c gives 39 spots, as for c itself, an
    // unknown text gives none, and null throws.
    g_reviewedTracks.velmira.levels = {always, newest, lacking};
    const std::string earlier = "c", unknown = "x";
    EXPECT_EQ(ContentPlan_GetVelmiraBoxSpots("a", nullptr, false, true).size(), 48u);
    EXPECT_EQ(ContentPlan_GetVelmiraBoxSpots("c", nullptr, true, false).size(), 26u);
    EXPECT_EQ(ContentPlan_GetVelmiraBoxSpots("c", nullptr, true, true).size(), 39u);
    EXPECT_EQ(ContentPlan_GetVelmiraBoxSpots("b", &earlier, true, true).size(), 39u);
    EXPECT_TRUE(ContentPlan_GetVelmiraBoxSpots("b", &unknown, true, true).empty());
    EXPECT_ANY_THROW(ContentPlan_GetVelmiraBoxSpots("b", nullptr, false, true));
    // The fixture's destructor only applies null slot data, so the table is emptied here.
    g_reviewedTracks = {};
}
