// Tests that item boxes of a custom track stand in the places of weapon crates.
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/runtime/item_box_plan.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "game/world/hazards/added_objects.h"
#include "game/world/hazards/level_births.h"
#include "tests/ap/runtime/seeded_game.h"
#include "tests/support/test_level.h"

#include <algorithm>
#include <span>

using namespace ids;

extern const ApFeature ApItemBoxes;

TEST_F(SeededGame, BoxesOfACustomTrackStandInThePlacesOfItsCrates) {
    seat({.tracks = 1, .customTracks = 1, .boxes = 4});
    join();
    const auto& pads = ContentPlan_Get().pads;
    const auto pad = std::ranges::find_if(pads, [](const PlanPad& p) { return p.packageIndex >= 0 && p.boxCount > 0; });
    ASSERT_NE(pad, pads.end());

    GameState& game = Game();
    game.level = TestLevel_Load();
    const std::span all(&game.level->instances[0], game.level->instanceCount);
    const auto first = std::ranges::find_if(all, [](const InstanceDef& object) { return object.model && object.model->id == Model::WeaponCrate; });
    ASSERT_NE(first, all.end());
    const auto crateModel = first->model;
    std::vector<InstanceDef*> crates;  // the level gets as many crates as the seed expects, and no other objects
    for (InstanceDef& object : all) {
        const bool isCrate = i32(crates.size()) < pad->crateTotal;
        if (isCrate) crates.push_back(&object);
        object.model = isCrate ? crateModel : nullptr;
    }
    ASSERT_EQ(i32(crates.size()), pad->crateTotal);
    AddedObjects_Clear();
    Level_BirthInstances(game, game.level->instances, game.level->instanceCount);
    const std::vector<PlannedBox> boxes = BoxPlan_OnCrates(game, *pad);
    ASSERT_EQ(i32(boxes.size()), pad->boxCount);
    for (i32 i = 0; i < pad->boxCount; ++i) {
        const PlannedBox& box = boxes[std::size_t(i)];
        EXPECT_EQ(box.crate, crates[std::size_t(i * pad->crateTotal / pad->boxCount)]->live.get());
        EXPECT_EQ(box.location, pad->boxLocations[std::size_t(i)]);
    }

    Instance& hidden = *crates[0]->live;
    hidden.flags &= ~InstanceFlag::VisibleMask;  // as in a save state that was made while a box replaced this crate
    ApItemBoxes.stateRestored(game);
    EXPECT_TRUE(hidden.flags & InstanceFlag::VisibleMask);

    crates[0]->model = nullptr;
    EXPECT_TRUE(BoxPlan_OnCrates(game, *pad).empty()) << "not the track that the seed was made for";
}

TEST_F(SeededGame, BoxesOfARelicRaceStandWhereTheOtherRacesHaveCrates) {
    seat({.tracks = 1, .customTracks = 2, .modes = seed::Trophy | seed::Relic, .boxes = 4, .fills = true});
    join();
    const auto& pads = ContentPlan_Get().pads;
    const auto isFilled = [](const PlanPad& p) {
        return p.packageIndex >= 0 && p.boxCount > 0 && !ContentPlan_GetEntryRecord(p.packageIndex)->fill.weaponCrates.empty();
    };
    const auto pad = std::ranges::find_if(pads, isFilled);
    ASSERT_NE(pad, pads.end());
    const auto& crates = ContentPlan_GetEntryRecord(pad->packageIndex)->fill.weaponCrates;

    GameState& game = Game();
    game.level = nullptr;
    game.gameMode = GameMode::Adventure | GameMode::Relic;
    AddedObjects_Clear();  // as in a Relic Race of this track, the level has no weapon crates, so the boxes stand at the places of the plan's crates
    const std::vector<PlannedBox> boxes = BoxPlan_OnCrates(game, *pad);
    ASSERT_EQ(i32(boxes.size()), pad->boxCount);
    for (const PlannedBox& box : boxes) {
        const FillPlace& place = crates[std::size_t(box.number * pad->crateTotal / pad->boxCount)];
        EXPECT_EQ(box.position.x, place.x);
        EXPECT_EQ(box.position.z, place.z);
        EXPECT_FALSE(box.crate);
    }
}
