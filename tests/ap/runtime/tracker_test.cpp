// Tests the tracker of a seed, for example that the pads and the notices agree with the tracker.
#include "ap/contract/plan_lookups.h"
#include "ap/contract/plan_pad.h"
#include "ap/contract/seed.h"
#include "ap/runtime/ap_feed.h"
#include "ap/runtime/ap_runtime.h"
#include "ap/runtime/goal.h"
#include "ap/runtime/race_entry.h"
#include "ap/runtime/received_items.h"
#include "ap/runtime/requirement_text.h"
#include "ap/runtime/seed_garages.h"
#include "ap/runtime/tracker.h"
#include "ap/session/ap_session.h"
#include "core/ids/item.h"
#include "core/ids/level.h"
#include "core/ids/location.h"
#include "game/asks/seed_races.h"
#include "game/engine/game_state.h"
#include "menu/tracker/tracker_pages.h"
#include "renderer/canvas.h"
#include "tests/ap/contract/seed_room.h"
#include "tests/support/fresh_game.h"
#include "tests/support/wait.h"
#include "tests/support/work_folder.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>
#include <set>

using namespace ids;

using nlohmann::json;

namespace {
// A generated seed is played against a scripted server and the tracker is read after each step.
// seat() makes the seed, remembers which item lies at which check and puts both into the room;
// join() starts the server and connects the session; give() sends single items. Tests change
// room.slot(1) between seat() and join(), because the client takes its slot data and item list
// from the login.
class TrackerOfASeed : public testing::Test {
protected:
    WorkFolder folder;
    FreshGame fresh;
    ScriptedRoom room;
    std::unique_ptr<ScriptedServer> server;
    seed::Made made;
    seed::Placement items;

    // The body runs before the members are destroyed, so the session ends while the server and the
    // room that it talks to still exist.
    ~TrackerOfASeed() override { ApSession_Teardown(); }

    void seat(const seed::Switches& switches) {
        made = seed::Make(switches);
        items = seed::Place(made);
        seed::Seat(room, made, items);
    }
    // Each round ticks the runtime before it asks `done`, so the condition sees what the latest
    // tick has brought in. Without the tick the session's news would not reach the game's state.
    template <class Done> bool until(Done done) {
        return Wait_Until([&] {
            ApRuntime_Tick(Game());
            return done();
        });
    }
    // Waits for the plan and for the items, since a test that counts items too early would see
    // only a part of them. ASSERT_TRUE needs a function that returns void and leaves only this
    // one, not the test that called it.
    void join() {
        server = std::make_unique<ScriptedServer>(room);
        ApSession_Reconnect(server->address(), "Player", "");
        ASSERT_TRUE(until([] { return ContentPlan_IsBound() && ApItems_AreComplete(); })) << WorkFolder::read("vek-ap.log");
    }
    // Compares with the count from before, because tests give the same item several times: with
    // two Trophies held, the wait ends at three. The tick after it gives the runtime one more
    // frame before the caller reads notices or pads.
    void give(i64 item) {
        const i32 before = ApItems_Count(item);
        server->giveItem(1, {.item = item, .location = -1, .player = 1, .flags = 1});
        ASSERT_TRUE(until([&] { return ApItems_Count(item) > before; }));
        ApRuntime_Tick(Game());
    }
    // Called before an action whose notices matter, so that told() doesn't find an older notice
    // with the same words.
    static void forgetTold() {
        for (FeedEntry& entry : ApFeed_Entries()) entry.isDone = true;
        ApFeed_Compact();
    }
    // The line break after each entry keeps a search from matching words that span two notices.
    static std::string told() {
        std::string all;
        for (const FeedEntry& entry : ApFeed_Entries()) all += entry.text + '\n';
        return all;
    }
};
}  // namespace

TEST(RequirementText, NamesSets) {
    // Each set is a mask with one bit per kind of item: bit 0 is the Trophy, 0xE covers the three
    // bits 1 to 3, 0x1F0 the five bits 4 to 8, 0x3E00 the five bits 9 to 13, and the Key is bit
    // 14.
    constexpr u32 Relics = 0xE, Tokens = 0x1F0, Gems = 0x3E00, Key = 1 << 14;
    EXPECT_EQ(Requirement_NameSet(1, 1, false), "1 Trophy");
    EXPECT_EQ(Requirement_NameSet(1, 5, false), "5 Trophies");
    EXPECT_EQ(Requirement_NameSet(Key, 2, false), "2 Keys");
    EXPECT_EQ(Requirement_NameSet(Relics, 3, false), "3 Any Relic");
    EXPECT_EQ(Requirement_NameSet(Tokens, 3, true), "3 Any VEK Token, DIFFERENT COLOURS");
    EXPECT_EQ(Requirement_NameSet(Gems, 1, false), "1 Any Gem");
    // A mask that mixes kinds has no name of its own and falls back to the plain word for items.
    EXPECT_EQ(Requirement_NameSet(Relics | Key, 4, false), "4 Items");
}

// Plays the whole seed in the order of its checks. Before each check the tracker is compared with
// the pads and with the logic; then the check is sent and the item that was placed there is given,
// which may open more places for the next round.
TEST_F(TrackerOfASeed, PadMapAndListAgreeFromTheFirstCheckToTheLast) {
    seat({.tracks = 12, .modes = seed::EveryMode, .arenas = 2, .bosses = seed::Bosses{.zyroxGoal = 2, .required = 2}, .padRules = seed::PadRules::Randomized});
    join();
    std::size_t inLogicBefore = 0;
    std::string notices;
    for (const seed::Check& check : made.checks) {
        std::size_t inLogic = 0;
        for (const TrackerPlace& place : ApTracker_Places()) {
            // Garages are left out because they have no SeedPad to compare with here; other tests
            // hold them against GarageSign_Find instead.
            if (!place.isGarage() && place.state != TrackerState::Closed) {
                const SeedPad* const pad = SeedPad_Find(place.entry.pad);
                ASSERT_TRUE(pad);
                EXPECT_EQ(place.isOpen(), pad->choices.races[0] != HubRace::None) << place.name;
                EXPECT_EQ(place.state == TrackerState::Done, pad->isDone) << place.name;
                EXPECT_EQ(place.state == TrackerState::OutOfLogic, pad->isBeyondLogic) << place.name;
            }
            EXPECT_TRUE(!place.isOpen() || ApTracker_FillEntryLocations(place.entry)) << place.name;
            // A place that is neither open nor Closed must tell the player what it asks for.
            EXPECT_TRUE(place.isOpen() || place.state == TrackerState::Closed || !place.wants.empty()) << place.name;
            for (const TrackerCheck& one : place.checks) {
                // This holds in both directions: a check in logic has nothing missing, and any
                // other check must name something.
                EXPECT_EQ(ApLogic_DescribeMissing(one.location).empty(), ApLogic_LocationStatus(one.location) == LogicStatus::InLogic) << one.name;
                // Done checks count, too. If seven checks are in logic and one of them is sent,
                // six remain in logic and one is done, so the sum stays seven and the comparison
                // below still holds.
                inLogic += one.state == CheckState::InLogic || one.state == CheckState::Done;
            }
        }
        EXPECT_GE(inLogic, inLogicBefore) << "an item closes nothing";
        inLogicBefore = inLogic;
        ApSession_SendCheck(check.location);
        ASSERT_TRUE(until([&] { return ApSession_IsLocationChecked(check.location); }));
        // A checked location alone doesn't count as a beaten boss for the goal, so the win is
        // recorded separately. Each boss has one bit, for example boss 2 has 1u << 2 = 4, and the
        // final win has a flag of its own.
        for (int boss = 0; boss < 5; ++boss)
            if (check.location == Loc::boss(boss)) ApBoss_RecordWin(1u << boss);
        if (check.location == Loc::boss(PlanEncounter::ZyroxFinal)) ApBoss_RecordWin(ApGoal_FinalBeaten);
        give(items.at(check.location));
        notices += told();
        forgetTold();
    }
    // The notices of all rounds were collected before they were forgotten, so it doesn't matter at
    // which check each kind of notice came. The leading space requires a name in front of it.
    for (const char* const notice : {" GARAGE OPEN", " DOOR OPEN", " STAGE 2 OPEN", "ZYROX FINAL CHALLENGE IS OPEN"})
        EXPECT_NE(notices.find(notice), notices.npos) << notice << " in\n" << notices;
    EXPECT_TRUE(std::ranges::all_of(ApTracker_Places(), [](const TrackerPlace& place) { return !place.counts.left(); }));
    // With no check left, there is no place to lead to, and the index is -1.
    EXPECT_EQ(ApTracker_NextPlace(1), -1);
}

TEST_F(TrackerOfASeed, LeadsToWhatIsOpenAlsoWhenNothingIsInLogic) {
    seat({.tracks = 5, .modes = seed::Trophy | seed::Relic, .podiumRungs = 31});
    // A rule of `false` can't be met with any items, so no check is ever in logic. The change must
    // come before join(), which hands the slot data to the client.
    for (json& check : room.slot(1).data["win_logic"]["checks"]) check["rule"] = false;
    join();
    for (int key = 0; key < 4; ++key) give(Items::id(Items::Key));  // gives the player all Keys, so that every hub is open from the start
    std::set<i32> led;
    // Each round finishes the activity that the tracker proposes, so the next proposal must be
    // another one. If the tracker proposed a finished race again, the check for a replay would end
    // the loop.
    for (i32 next = ApTracker_NextPlace(1); next >= 0; next = ApTracker_NextPlace(1)) {
        const TrackerPlace& place = ApTracker_Places()[std::size_t(next)];
        const TrackerActivity activity = ApTracker_BestActivity(place);
        ASSERT_FALSE(activity.isReplay()) << place.name;
        led.insert(place.entry.pad);
        const auto checks = ContentPlan_GetRaceChecks(place.entry.pad, activity.mode);
        for (const i64 location : std::vector<i64>(checks.begin(), checks.end())) ApSession_SendCheck(location);
        ApRuntime_Tick(Game());
    }
    // The set holds each pad once, although a pad can be proposed for its Trophy race and again
    // for its Relic race. Five tracks therefore give five entries.
    EXPECT_EQ(led.size(), 5u);
    EXPECT_TRUE(std::ranges::all_of(ApTracker_Places(), [](const TrackerPlace& place) { return !place.counts.left(); }));
}

// Boxes that the player can't reach stay unchecked, however often the race is won. So the tracker first leads to a race that isn't won yet.
TEST_F(TrackerOfASeed, LeadsToAnOpenRaceBeforeTheBoxesOfAFinishedOne) {
    seat({.tracks = 5, .modes = seed::Trophy | seed::Relic, .boxes = 13});
    ScriptedSlot& slot = room.slot(1);
    for (json& check : slot.data["win_logic"]["checks"]) check["rule"] = false;
    // The first relic check of the seed is the one race that this test leaves unfinished.
    const i64 relic = made.checks[std::size_t(std::ranges::find(made.checks, "relic", &seed::Check::kind) - made.checks.begin())].location;
    // Moves everything except the boxes and that one relic from missing to checked before the
    // login, so the session starts with these checks already done.
    for (const seed::Check& check : made.checks)
        if (check.kind != "box" && check.location != relic) slot.missing.erase(check.location), slot.checked.insert(check.location);
    join();
    const i32 next = ApTracker_NextPlace(1);
    ASSERT_GE(next, 0);
    EXPECT_EQ(ApTracker_BestActivity(ApTracker_Places()[std::size_t(next)]).mode, TrackMode::Relic);
    ApSession_SendCheck(relic);
    ApRuntime_Tick(Game());
    // Now only boxes are left. They still count as something to do, so the proposal must not be a
    // mere replay.
    EXPECT_FALSE(ApTracker_BestActivity(ApTracker_Places()[std::size_t(ApTracker_NextPlace(1))]).isReplay()) << "the boxes are still there";
}

TEST_F(TrackerOfASeed, GaragesAskInWordsAndNoticesTellWhatHasOpened) {
    seat({.tracks = 18, .modes = seed::Trophy, .gemCups = 5, .bosses = seed::Bosses{.zyroxGoal = 1, .required = 2}});
    // Without the items that the seed starts with, the counts in the texts below begin at 0.
    room.slot(1).items.clear();
    join();
    EXPECT_EQ(ApBoss_RequirementText(0, Wording::Sentence), "Requires: 4 Trophies (have 0)");
    EXPECT_EQ(ApBoss_RequirementText(0, Wording::Count), "0 OF 4 Trophies");
    EXPECT_FALSE(GarageSign_Find(0)->isOpen);
    // The carriage return separates two lines of one text. The 2 of the bosses is the `required`
    // of the seat above.
    EXPECT_TRUE(ApBoss_RequirementText(4, Wording::Count).starts_with("KEYS 0/4\rBOSSES 0/2")) << ApBoss_RequirementText(4, Wording::Count);
    forgetTold();
    for (int i = 0; i < 4; ++i) give(Items::id(Items::Trophy));
    EXPECT_TRUE(GarageSign_Find(0)->isOpen);
    EXPECT_NE(told().find("LOONY LOPE GARAGE OPEN"), std::string::npos) << told();
    forgetTold();
    // Looks the garage up by its pad number on each call, so the answer is the tracker's current
    // state. The garage must be in the list, because the result of the search is used directly.
    const auto isOpenInTracker = [](i32 garage) {
        return std::ranges::find(ApTracker_Places(), PadNumber::Garage0 + garage, [](const TrackerPlace& place) { return place.entry.pad; })->isOpen();
    };
    EXPECT_TRUE(isOpenInTracker(0));
    EXPECT_FALSE(isOpenInTracker(1)) << "the way to the next hub is still closed";
    // One Key opens the door to the next hub, and with it garage 1, which the four Trophies alone
    // left closed.
    give(Items::id(Items::Key));
    EXPECT_NE(told().find("THE SUNKEN VAULTS DOOR OPEN +4 PADS"), std::string::npos) << told();
    EXPECT_TRUE(isOpenInTracker(1));
}

// Another player's finish can check a boss's location, but the goal counts only bosses whom the player has beaten.
TEST_F(TrackerOfASeed, ABossWhomTheGoalStillNeedsIsNotShownAsBeaten) {
    seat({.tracks = 18, .modes = seed::Trophy, .bosses = seed::Bosses{.zyroxGoal = 0, .required = 1}});
    ScriptedSlot& slot = room.slot(1);
    // The room reports boss 0's location as checked from the login on, while no win has been
    // recorded for this player.
    slot.missing.erase(Loc::boss(0)), slot.checked.insert(Loc::boss(0));
    join();
    for (int i = 0; i < 4; ++i) give(Items::id(Items::Trophy));
    // Returns a copy of the place as it is at the moment of the call, so the same lambda serves
    // before and after the win.
    const auto garage = [] { return *std::ranges::find(ApTracker_Places(), PadNumber::Garage0, [](const TrackerPlace& place) { return place.entry.pad; }); };
    // No check is left at this garage, yet its state must be InLogic and not Done, because the
    // goal still waits for the win.
    ASSERT_FALSE(garage().counts.left());
    EXPECT_EQ(garage().state, TrackerState::InLogic);
    EXPECT_FALSE(GarageSign_Find(0)->isDone) << "the small map agrees";
    ApBoss_RecordWin(1);
    EXPECT_EQ(garage().state, TrackerState::Done);
    EXPECT_TRUE(GarageSign_Find(0)->isDone);
}

TEST_F(TrackerOfASeed, SaysInWordsWhatACheckLacks) {
    // Builds a list of ids for `count` neighbouring items, for example five gems from RedGem on.
    // Inside this test the name hides the fixture's placement of the same name.
    const auto items = [](int first, int count) {
        json ids = json::array();
        for (int i = 0; i < count; ++i) ids.push_back(Items::id(first + i));
        return ids;
    };
    constexpr int Dax = 0, Malgrim = 1, Any = -1;
    // Each rule is given to one check of the seed, and the text is what the logic must say while
    // the player has no items. With "any", only the first of the routes is described; "distinct"
    // adds the words about colours, which "sum" doesn't.
    const struct {
        json rule;
        const char* text;
    } cases[] = {{{"req", 1, 5, 0}, "0 OF 5 Trophies"},
                 {{"req", 4, 1, 1}, "0 OF 1 Gold Relic"},
                 {{"req", 6, 3, 0}, "0 OF 3 Any VEK Token"},
                 {{"tokens_no_purple", 4}, "NEEDS 4 VEK TOKENS, EXCLUDING PURPLE"},
                 {{"bosses", 1}, "NEEDS 1 BOSS WIN"},
                 {{"bosses", 2}, "NEEDS 2 BOSS WINS"},
                 {{"families", 2}, "NEEDS 2 USEFUL WEAPON TYPES"},
                 {{"items", "distinct", 2, items(Items::RedGem, 5)}, "0 OF 2 Any Gem, DIFFERENT COLOURS"},
                 {{"items", "sum", 3, items(Items::Letter0, 3)}, "0 OF 3 VEK LETTER ITEMS"},
                 {{"items", "sum", 1, {Items::weapon(Weapon::Mask)}}, "NEEDS MASK"},
                 {{"items", "sum", 1, {Items::racer(RosterSlot(Malgrim))}}, "UNLOCK MIRREN"},
                 {{"cap", 1, Any}, "NEEDS A DRIVEABLE RACER WITH 1 BOOST"},
                 {{"cap", 2, Dax}, "DAX NEEDS 2 BOOSTS"},
                 {{"cap", 0, Dax, 2}, "DAX NEEDS SPEED AND TURNING UPGRADE"},
                 {{"any", {"bosses", 2}, {"req", 1, 5, 0}}, "ONE ROUTE: NEEDS 2 BOSS WINS"},
                 {false, "NO ROUTE IN LOGIC"}};
    seat({.tracks = 18, .modes = seed::Trophy, .bosses = seed::Bosses{}, .boost = 2, .stats = 2, .characterUnlocks = true});
    ScriptedSlot& slot = room.slot(1);
    slot.items.clear();
    json& logic = slot.data["win_logic"];
    logic["version"] = 2;
    // nlohmann turns this nested list into an object with the item's id as its key and 1 as its
    // value. Dax thus starts with one acceleration upgrade, which is why the case with speed and
    // turning doesn't ask for acceleration.
    logic["start"] = {{std::to_string(Items::capability(RosterSlot(Dax), CapabilityChain::Acceleration)), 1}};
    logic["families"] = {items(1, 1), items(2, 1)};
    // Every region is open, so that nothing but the check's own rule can be missing.
    for (json& region : logic["regions"]) region = true;
    // Case i uses check i, so the seed must have at least as many checks as there are cases, which
    // is 16.
    ASSERT_GE(made.checks.size(), std::size(cases));
    for (std::size_t i = 0; i < std::size(cases); ++i) logic["checks"][std::to_string(made.checks[i].location)]["rule"] = cases[i].rule;
    join();
    for (std::size_t i = 0; i < std::size(cases); ++i) EXPECT_EQ(ApLogic_DescribeMissing(made.checks[i].location), cases[i].text) << cases[i].rule;
}

TEST_F(TrackerOfASeed, AsksForAMissingTrackBeforeItsRacesAskForOneAnother) {
    seat({.tracks = 1, .customTracks = 1, .modes = seed::EveryMode});
    join();
    int missing = 0;
    for (const TrackerPlace& place : ApTracker_Places()) {
        const PlanPad* const pad = ContentPlan_GetTrackRecord(place.entry.pad);
        // Keeps only pads that have an entry but lack a track, which here is the custom track.
        if (!pad || !pad->hasEntry || RaceEntry_HasTracks(*pad)) continue;
        ++missing;
        EXPECT_EQ(place.wants, "INSTALL CONTENT IN OPTIONS");
        EXPECT_EQ(SeedPad_Find(place.entry.pad)->wants, place.wants) << "the pad itself says the same";
    }
    // Also keeps the test from passing when the loop has skipped every place.
    EXPECT_EQ(missing, 1);
}

TEST_F(TrackerOfASeed, TellsByWhichCupASharedCheckCanBeHad) {
    seat({.tracks = 18, .modes = seed::Trophy, .gemCups = 5, .cupLegsEverywhere = true, .podiumRungs = 31});
    join();
    int shared = 0;
    for (const TrackerPlace& place : ApTracker_Places())
        for (const TrackerCheck& check : place.checks)
            if (const std::string way = ApTracker_SharedVia(place, check.location); !way.empty()) {
                ++shared;
                EXPECT_TRUE(check.isShared && way.starts_with("VIA ") && way.find(" Gem Cup, LEG ") != way.npos) << way;
            }
    // Without this count the test would pass if no check had a text about another way.
    EXPECT_GT(shared, 0);
}

TEST_F(TrackerOfASeed, EachCheckOfACupStandsWithItsRace) {
    seat({.tracks = 2, .modes = seed::Trophy, .gemCups = 5, .cupLegsEverywhere = true, .quenna = 2, .laps = true});
    join();
    int cups = 0;
    for (const TrackerPlace& place : ApTracker_Places()) {
        if (StagePad_TrackCount(place) != PlanPad::CupLegs) continue;
        ++cups;
        // A check may stand with more than one leg, and the set counts it once. Its size must
        // equal the place's total, so no check is missing from the legs and none is foreign.
        std::set<i64> listed;
        for (i32 leg = 0; leg < PlanPad::CupLegs; ++leg) {
            const std::vector<TrackerCheck> checks = StagePad_Checks(place, leg);
            EXPECT_EQ(std::ranges::count(checks, "REACH 10 QUENNA", &TrackerCheck::name), 1) << place.name << leg;
            EXPECT_EQ(std::ranges::count(checks, "COMPLETE ONE LAP", &TrackerCheck::name), 1) << place.name << leg;
            for (const TrackerCheck& check : checks) listed.insert(check.location);
        }
        EXPECT_EQ(i32(listed.size()), place.counts.total()) << place.name;
    }
    EXPECT_EQ(cups, 5);
}

TEST_F(TrackerOfASeed, EveryPageIsDrawn) {
    seat(seed::Richest());
    join();
    const auto& cup = *std::ranges::find(ApTracker_Places(), PadNumber::Garage0, [](const TrackerPlace& place) { return place.entry.pad; });
    // A place with several races has to say in the name of the check which race it means, so the
    // bare text isn't enough in this list.
    for (const TrackerCheck& check : cup.checks) EXPECT_NE(check.name, "COMPLETE ONE LAP") << "in which of its races?";
    for (i32 tab = 0; tab < i32(Tracker_Tabs().size()); ++tab)
        for (const TrackerView view : {TrackerView::Map, TrackerView::Activities, TrackerView::Checks, TrackerView::Shop}) {
            const auto& places = ApTracker_Places();
            // Takes the first place of this hub. A tab without places gets -1 further down instead
            // of an index.
            const auto place = std::ranges::find(places, tab, &TrackerPlace::hub);
            // Tabs from TrackerHubTabs on belong to no hub and are drawn only as Map.
            if (tab >= TrackerHubTabs && view != TrackerView::Map) continue;
            if (view == TrackerView::Shop && !Tracker_HasShop(tab)) continue;
            Canvas_Show(nullptr);
            Tracker_DrawPages({.tab = tab, .view = view, .place = place == places.end() ? -1 : i32(place - places.begin())});
            const auto isWhite = [](u32 pixel) { return pixel == 0xFFF5F5F5; };
            // The colour stands for drawn text, and the limit of 500 pixels tells a filled page
            // from one that shows next to nothing.
            EXPECT_GT(std::ranges::count_if(g_canvas.pixels, isWhite), 500) << tab << ' ' << int(view);
        }
    Canvas_Hide();
}

TEST_F(TrackerOfASeed, WhatAPadsChecksLackStaysInItsPanel) {
    constexpr i32 PanelEnd = 1200, RowsOnPage = 8;
    seat(seed::Richest());
    join();
    // The pixels lie row after row, so the remainder by the width is the column. Any pixel that
    // isn't zero from column 1200 on counts as ink.
    const auto isInkBesidePanel = [] {
        for (int at = 0; at < kCanvasWidth * kCanvasHeight; ++at)
            if (at % kCanvasWidth >= PanelEnd && g_canvas.pixels[at]) return true;
        return false;
    };
    const auto& places = ApTracker_Places();
    // Goes through the list page by page: a place with ten checks is drawn from row 1 and from row
    // 9, and a place without checks isn't drawn.
    for (i32 place = 0; place < i32(places.size()); ++place)
        for (i32 row = 1; row <= i32(places[std::size_t(place)].checks.size()); row += RowsOnPage) {
            Canvas_Show(nullptr);
            StagePad_DrawPanel({.view = TrackerView::Checks, .place = place, .row = row});
            ASSERT_FALSE(isInkBesidePanel()) << places[std::size_t(place)].name << ' ' << row;
        }
    Canvas_Hide();
}
