/*
 * Gives hand-made pads, items and seeds to the functions that judge a player's progress, and
 * compares the answers with fixed values. The entry tests use a `PlanPad` and a `Player` whose
 * `source` answers from two plain containers, so a test moves the player on by changing these and
 * asking again. The tests of item numbers and weapon draws pass in what they need. The last test
 * writes straight into the globals `g_seed` and `g_seedStatus` and clears both at its end, because
 * tests in one process share them.
 */
#include "ap/contract/entry_progress.h"
#include "ap/contract/plan_pad.h"
#include "ap/contract/seed_progress.h"
#include "ap/contract/seed_state.h"
#include "core/ids/item.h"
#include "core/ids/location.h"
#include "core/ids/model.h"

#include <gtest/gtest.h>
#include <map>
#include <set>

using namespace ids;

namespace {

struct Player {
    std::map<i64, i32> items;
    std::set<i64> checked;
    // Both functions hold a pointer to this player and look things up at the time of the call.
    // Later changes are therefore seen at once, but a copied `Player` would still answer from the
    // first one's containers.
    ProgressSource source{[this](i64 item) { return items.contains(item) ? items.at(item) : 0; }, [this](i64 location) { return checked.contains(location); }};
};

PlanPad pad() {  // a Trophy Race that requires one Key and two Tokens, then a Relic Race that requires Gems of two colours
    PlanPad pad;
    pad.hasEntry = true;
    pad.keys = 1;
    pad.modeCount = 2;
    pad.modes = {TrackMode::Trophy, TrackMode::Relic};
    // Stage 2 waits for the checks of stage 1, so the Relic Race needs the win at location 10
    // besides its Gems.
    pad.modeStage = {1, 2};
    pad.winLocation = 10;
    pad.podiumLocations = {11, 12};
    // A 0 means that this tier has no check, so only 20 and 22 count towards finishing the Relic
    // Race.
    pad.relicTiers = {20, 0, 22};
    // Each bit of `families` admits one item. Since `distinct` is false, copies are added up, and
    // one red and one purple Token make the 2.
    pad.rule = {.present = true, .distinct = false, .count = 2, .families = 1u << Items::RedToken | 1u << Items::PurpleToken};
    pad.secondStageRule = {.present = true, .distinct = true, .count = 2, .families = 0x1Fu << Items::RedGem};
    return pad;
}

}  // namespace

TEST(EntryProgress, RacesOpenOneAfterTheOther) {
    const PlanPad entry = pad();
    Player player;
    const auto open = [&](i32 mode) { return ApEntry_IsModeAccessible(entry, mode, player.source); };
    // The Tokens are enough now, so only the missing Key keeps the race closed.
    player.items[Items::id(Items::RedToken)] = player.items[Items::id(Items::PurpleToken)] = 1;
    EXPECT_FALSE(open(TrackMode::Trophy));
    player.items[Items::id(Items::Key)] = 1;
    EXPECT_TRUE(open(TrackMode::Trophy));
    EXPECT_FALSE(open(TrackMode::Token));  // the pad has no such race

    player.items[Items::id(Items::RedGem)] = 2;
    player.checked = {10};
    const RequirementRows rows = ApTracker_RequirementRows(entry, TrackMode::Relic, player.source);
    ASSERT_EQ(rows.count, 3);
    EXPECT_EQ(rows.rows[1].icon, Model::Token);
    EXPECT_TRUE(rows.rows[1].isMet());
    EXPECT_EQ(rows.rows[2].held, 1);  // two red Gems count as one colour
    EXPECT_FALSE(open(TrackMode::Relic));
    player.items[Items::id(Items::BlueGem)] = 1;
    EXPECT_TRUE(open(TrackMode::Relic));
    // The Gems are still held, but without the win at location 10 the second stage closes again.
    player.checked = {};
    EXPECT_FALSE(open(TrackMode::Relic));

    // One podium check, 12, and one relic, 22, are still missing, so neither race counts as done.
    player.checked = {10, 11, 20};
    EXPECT_FALSE(ApEntry_ModeDone(entry, TrackMode::Trophy, player.source));
    EXPECT_FALSE(ApEntry_ModeDone(entry, TrackMode::Relic, player.source));
    player.checked = {10, 11, 12, 20, 22};
    EXPECT_TRUE(ApEntry_ModeDone(entry, TrackMode::Trophy, player.source));
    EXPECT_TRUE(ApEntry_ModeDone(entry, TrackMode::Relic, player.source));
    // The player holds two red Gems and one blue. A single colour gives its own copies, while
    // `AllGems` adds up copies and not colours: 2 + 1 = 3.
    EXPECT_EQ(ApProgress_CountForRequirement(RequirementKind::GemColour, 2, player.source), 1);
    EXPECT_EQ(ApProgress_CountForRequirement(RequirementKind::AllGems, 0, player.source), 3);
}

// Both races have stage 1 here, so it is their order in `modes` that makes the Trophy Race wait.
// It waits only while the Relic Race has an unchecked location; with no relic locations there is
// nothing to wait for.
TEST(EntryProgress, ARelicRaceWithoutChecksHoldsNobodyUp) {
    PlanPad entry;
    entry.hasEntry = true;
    entry.modeCount = 2, entry.modes = {TrackMode::Relic, TrackMode::Trophy}, entry.modeStage = {1, 1};
    entry.winLocation = 10;
    Player player;
    EXPECT_TRUE(ApEntry_IsModeAccessible(entry, TrackMode::Trophy, player.source));
    entry.relicTiers = {0, 21, 0};
    EXPECT_FALSE(ApEntry_IsModeAccessible(entry, TrackMode::Trophy, player.source));
    player.checked = {21};
    EXPECT_TRUE(ApEntry_IsModeAccessible(entry, TrackMode::Trophy, player.source));
}

TEST(SeedProgress, ItemsAreToldApartByTheirNumbers) {
    // Neighbours such as 35010202 and 35010203 fix the exact number at which one kind ends and the
    // next begins.
    const std::pair<i64, int> cases[] = {{35010000, 0},  {35010003, 3},  {35010008, 4},  {35010013, 5},  {35010014, 6}, {35010015, 8},
                                         {35010016, 10}, {35010027, 9},  {35010105, 9},  {35010106, 10}, {35010120, 8}, {35010122, 9},
                                         {35010188, 10}, {35010202, 9},  {35010203, 10}, {35021395, 9},  {35100002, 9}, {35100003, 10},
                                         {38500000, 9},  {38500004, 10}, {38500010, 10}, {38500021, 10}, {38500035, 9}, {38860000, 10}};
    for (const auto& [item, kind] : cases) EXPECT_EQ(int(ApItem_IdKind(item)), kind) << item;
}

TEST(SeedProgress, WeaponsAreDrawnAmongThoseThatMayCome) {
    std::array<bool, 11> allowed{};
    EXPECT_EQ(ItemSanity_PickWeapon(0, 0, allowed), Weapon::None);
    allowed[0] = allowed[5] = allowed[10] = true;  // turbo, shield, three missiles
    // The draw goes round the permitted weapons in ascending order: with three of them, 1 gives
    // the second and 5 gives the third, as 5 % 3 = 2. Masking out the shield leaves two, and then
    // 1 gives the three missiles.
    EXPECT_EQ(ItemSanity_PickWeapon(1, 0, allowed), Weapon::Shield);
    EXPECT_EQ(ItemSanity_PickWeapon(5, 0, allowed), Weapon::Missile3);
    EXPECT_EQ(ItemSanity_PickWeapon(1, 1u << Weapon::Shield, allowed), Weapon::Missile3);
}

TEST(SeedProgress, WhatTheSeedSaysOfItself) {
    g_seed = {};
    EXPECT_EQ(ApVortex_LocationId(0), -1);
    EXPECT_EQ(ApCharacter_OrderSlotValue(0, 1), -1);
    g_seedStatus.schema = SeedStatus::NewestSchema;
    PlanPad& venue = g_seed.plan.pads[3];
    venue.vortex = true;
    venue.winLocation = Loc::Vortex::Trophy;
    venue.podiumLocations[4] = Loc::Vortex::Podium0 + 4;
    g_seed.plan.capability.statsMode = 2;
    g_seed.plan.globalChecks.itemsanity = true;
    g_seed.options.goalBosses = 3;
    g_seed.plan.goal.quennaCount = 100;
    g_seed.plan.packageTexts = {R"({"capabilities":{"quenna":false}})"};

    EXPECT_EQ(ApVortex_LocationId(0), 35026000);
    EXPECT_EQ(ApVortex_LocationId(13), 35026014);
    EXPECT_EQ(ApVortex_LocationId(8), -1);
    EXPECT_EQ(ApCharacter_OrderSlotValue(num(CharacterId::Mirren), 2), 2 + 4 * 2);
    const auto rows = ApTracker_ItemAndHitRows([](i64 location) { return location % 2 ? PlaceState::Open : PlaceState::Checked; });
    ASSERT_EQ(rows.size(), 11u);
    EXPECT_EQ(rows[5].id, Weapon::Shield);
    EXPECT_EQ(rows[5].juiced, PlaceState::Open);
    // Five wins are reported but the goal needs three, so the line stops at 3/3 instead of showing
    // a larger number.
    EXPECT_EQ(ApGoal_FormatProgressLines({.bossWonBits = 0x1F, .quennaBanked = 70}), (std::vector<std::string>{"Boss wins 3/3", "Quenna 70/100"}));
    // The stored text says false, yet the answer says true: the descriptor is adapted and not just
    // handed back.
    EXPECT_EQ(ContentPlan_GetEntryDescriptor(0, true), R"({"capabilities":{"quenna":true}})");

    // Goals of 0 have no line, so only the Gems remain in the text below.
    g_seed.options.goalBosses = g_seed.plan.goal.quennaCount = 0;
    g_seed.options.goalGems = 2;
    g_seed.plan.goal.gemMask = 0b00011;
    g_seedStatus.hasPlan = g_seedStatus.isBound = true;
    // the goal asks for red and green Gems, so the other colours don't count
    EXPECT_EQ(ApGoal_FormatProgressLines({.gems = {3, 0, 1, 1, 0}}), std::vector<std::string>{"Gem colours 1/2"});
    g_seed = {};
    g_seedStatus = {};
}
