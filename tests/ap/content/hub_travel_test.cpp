/*
 * Drives trips between hubs and the tracker's destinations frame by frame, without a running game.
 * A test starts a trip from a menu row or writes a destination's state directly, then changes the
 * hub, the keys or the readiness in `frame` and pumps. The trip, the destination and the requested
 * hub are globals, so the fixture resets them before and after each test. The frame counts in the
 * tests are exact limits: one frame more or less makes them fail.
 */
#include "ap/content/hub_travel.h"
#include "ap/runtime/features.h"
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "tests/support/fresh_game.h"

#include <gtest/gtest.h>

using namespace ids;

extern const ApFeature ApHubTravel;

namespace {
struct HubTravel : testing::Test {
    FreshGame fresh;
    // The player stands on hub 1 with one key, and the game is ready to load. Tests change these
    // values between pumps to act out what happens to him.
    HubTravelFrame frame{{.seedLoaded = true, .trackerEnabled = true, .keys = 1}, 1, true};

    HubTravel() {
        g_hubTrip = {};
        g_trackerDestination = {};
        requestedTripHub = -1;
    }
    ~HubTravel() override {
        g_hubTrip = {};
        g_trackerDestination = {};
        requestedTripHub = -1;
    }
    void pump(int frames) {
        while (frames-- > 0) ApTravel_PumpHubTrip(frame);
    }
};
}  // namespace

TEST_F(HubTravel, ATripNeedsASeedAndItsKeys) {
    EXPECT_FALSE(ApTravel_StartFromMenu(frame, 3));  // the hub in this row needs two keys, and the player has one
    EXPECT_FALSE(ApTravel_StartFromMenu(frame, 5));
    EXPECT_FALSE(ApTravel_StartFromMenu(frame, -1));
    frame.access.seedLoaded = false;
    EXPECT_FALSE(ApTravel_StartFromMenu(frame, 0));
    frame.access = {.seedLoaded = true, .keys = 0};
    EXPECT_TRUE(ApTravel_StartFromMenu(frame, 0));  // the first row is hub 1, which needs no key
    EXPECT_EQ(g_hubTrip.hub, 1);
    EXPECT_FALSE(ApTravel_StartFromMenu(frame, 0)) << "one at a time";
}

TEST_F(HubTravel, ATripLoadsItsHubOnceAndEndsOnArrival) {
    // Row 2 leads to hub 2, although row 0 leads to hub 1, so a row can't be turned into a hub by
    // adding one.
    ASSERT_TRUE(ApTravel_StartFromMenu(frame, 2));
    frame.ready = false;
    pump(20);
    EXPECT_FALSE(g_hubTrip.loadRequested);
    frame.ready = true;
    pump(1);
    EXPECT_EQ(Globals().pendingModeArg, Level::SunkenVaults);
    EXPECT_EQ(requestedTripHub, 2);
    // Cleared by hand, so that a second load request would show up as a value other than 0.
    Globals().pendingModeArg = 0;
    pump(200);  // while the player is still on the old hub, the trip must not load the new hub a second time
    EXPECT_EQ(Globals().pendingModeArg, 0);
    frame.hub = 2;
    g_hubTrip.arrived = true;
    pump(1);
    EXPECT_FALSE(g_hubTrip.active);
}

TEST_F(HubTravel, ATripEndsByItself) {
    // Each case spoils `frame`, so it is built anew. The single pump lets the trip request its
    // load before the case begins.
    const auto start = [&] {
        frame = {{.seedLoaded = true, .keys = 1}, 1, true};
        ASSERT_TRUE(ApTravel_StartFromMenu(frame, 2));
        pump(1);
    };
    start();
    frame.hub = 2;
    // On the right hub, but without `arrived`, the trip survives 90 frames and ends on the 91st.
    pump(90);
    EXPECT_TRUE(g_hubTrip.active);
    pump(1);
    EXPECT_FALSE(g_hubTrip.active) << "nobody was placed";
    EXPECT_EQ(requestedTripHub, -1);

    start();
    frame.access.keys = 0;
    pump(1);
    EXPECT_FALSE(g_hubTrip.active) << "keys lost";

    start();
    frame.ready = false;
    // A trip that waits for the game to become ready survives 1799 frames of waiting and ends on
    // the 1800th.
    pump(1799);
    EXPECT_TRUE(g_hubTrip.active);
    pump(1);
    EXPECT_FALSE(g_hubTrip.active) << "timeout";

    frame.ready = true;
    ASSERT_TRUE(ApTravel_StartFromMenu(frame, 2));
    // No pump follows, so the hook itself has to end the trip.
    ApHubTravel.raceLeft(Game());
    EXPECT_FALSE(g_hubTrip.active) << "no hub follows, and another adventure must not go on with the trip";
}

// No seed's pads are loaded here, so every gate counts as closed.
TEST_F(HubTravel, ADestinationIsGivenUpForAReason) {
    EXPECT_FALSE(ApTracker_StartDestination(frame, {2, 3, 9}, 0, -1));
    const struct {
        TrackerStage::Type stage;
        i32 hub;
        bool ready;
        int lasts;
        TrackerDrop::Type reason;
    } cases[] = {{TrackerStage::Started, 1, true, 0, TrackerDrop::GateClosed}, {TrackerStage::Started, 1, false, 1800, TrackerDrop::LeftHub},
                 {TrackerStage::OnHub, 1, true, 0, TrackerDrop::LeftHub},      {TrackerStage::OnHub, 2, false, 1800, TrackerDrop::Timeout},
                 {TrackerStage::OnPad, 2, false, 240, TrackerDrop::Timeout},   {TrackerStage::OnPad, -1, false, 0, TrackerDrop::LeftHub}};
    for (const auto& c : cases) {
        g_trackerDestination = {};
        g_trackerDestination.state = c.stage;
        g_trackerDestination.place = {2, 3, 9};
        g_trackerDestination.loadRequested = c.reason == TrackerDrop::Timeout;
        frame.hub = c.hub;
        frame.ready = c.ready;
        // The limit of 2000 lies above the longest case, 1801 frames, so a destination that never
        // ends fails the test and doesn't hang it.
        int frames = 0;
        while (g_trackerDestination.state != TrackerStage::Idle && frames < 2000) ApTracker_PumpDestination(frame), ++frames;
        EXPECT_EQ(g_trackerDestination.lastDropReason, c.reason) << c.stage << ' ' << c.hub;
        // The frame that drops the destination is counted too: a pad's limit of 240 gives 241.
        EXPECT_EQ(frames, c.reason == TrackerDrop::LeftHub ? 1 : c.lasts + 1) << c.stage << ' ' << c.hub;
    }
}

TEST_F(HubTravel, AHubThatIsLoadedInBetweenDoesNotEndTheTrip) {
    ASSERT_TRUE(ApTravel_StartFromMenu(frame, 2));
    pump(1);
    HubLanding landing;
    // The trip goes to Sunken Vaults. Another hub's level neither places the player nor ends the
    // trip, even when its entry is kept; the same call for Sunken Vaults ends it on the next pump.
    EXPECT_FALSE(ApTravel_PlaceAtSaveScreen(Level::DriftwoodShore, landing));
    ApTravel_KeepEntry(Level::DriftwoodShore);
    pump(1);
    EXPECT_TRUE(g_hubTrip.active);
    EXPECT_EQ(requestedTripHub, 2);
    ApTravel_KeepEntry(Level::SunkenVaults);
    pump(1);
    EXPECT_FALSE(g_hubTrip.active) << "the boss or the door of that hub kept him";
}
