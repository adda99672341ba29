// Tests objects that a seed adds to levels, for example crystals in an arena.
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/runtime/race_entry.h"
#include "core/ids/archive.h"
#include "core/ids/model.h"
#include "game/asks/crates.h"
#include "game/asks/level_entry.h"
#include "game/engine/mempack.h"
#include "game/world/hazards/added_objects.h"
#include "tests/ap/runtime/seeded_game.h"
#include "tests/support/test_level.h"

#include <algorithm>

using namespace ids;

extern const ApFeature ApTrackObjects;

TEST_F(SeededGame, AnArenaWithoutCrystalsGetsTwentyThatAreChecks) {
    // The seed is asked for arenas whose crystals are checks; the pad with a crystal target is the
    // one to enter.
    seat({.tracks = 1, .arenas = 7, .crystalPickups = true});
    join();
    const auto& pads = ContentPlan_Get().pads;
    const auto pad = std::ranges::find_if(pads, [](const PlanPad& p) { return p.crystalTarget > 0; });
    ASSERT_NE(pad, pads.end());

    GameState& game = Game();
    game.levelId = pad->retailId;
    game.gameMode = GameMode::Adventure | GameMode::Crystal;
    game.level = TestLevel_Load(Archive::level(pad->retailId) + 1);
    for (u32 i = 0; i < game.level->instanceCount; ++i) {
        ModelRecord* const model = game.level->instances[i].model;
        if (!model || model->id != Model::Crystal) continue;
        // The copy is made while the id is still Crystal, so the model table keeps a usable record
        // after the level's own is renamed. Instances that share the model are skipped from then
        // on, because its id no longer matches.
        auto* const own = static_cast<ModelRecord*>(AllocMem(sizeof(ModelRecord)));
        *own = *model;
        game.modelTable[Model::Crystal] = own;
        model->id = Model::None;  // now the level has no crystals
    }
    ASSERT_EQ(RaceEntry_Start(*pad, 0), pad->retailId);
    RaceEntry_OnLevelRequest(pad->retailId);
    ApTrackObjects.levelLoaded(game);
    // Empties the list between the two hooks, so the twenty objects counted below all come from
    // raceStart.
    AddedObjects_Clear();
    ApTrackObjects.raceStart(game);
    EXPECT_EQ(game.race.crystalCount, 20);
    ASSERT_EQ(AddedObjects_All().size(), 20u);

    // The order in which crystals were added ties them to their checks: object 6 must send
    // crystalLocations[6] and leave number 0 open.
    ApCrystal_OnCollected(*AddedObjects_All()[6].live);
    EXPECT_TRUE(ApSession_IsLocationChecked(pad->crystalLocations[6]));
    EXPECT_FALSE(ApSession_IsLocationChecked(pad->crystalLocations[0]));
    RaceEntry_OnLevelRequest(Level::MainMenu);
}

TEST_F(SeededGame, ABossRacesOnACustomTrackWithTheCratesOfItsFill) {
    seat({.tracks = 4, .customTracks = 2, .modes = seed::Trophy | seed::Relic, .bosses = seed::Bosses{.trackShuffle = true}, .fills = true});
    join();
    const ContentPlan& plan = ContentPlan_Get();
    // A packageIndex of 0 or more marks a boss on a custom track, and the same number finds that
    // track's record with its fill.
    const auto boss = std::ranges::find_if(plan.encounters, [](const PlanEncounter& one) { return one.present && one.packageIndex >= 0; });
    ASSERT_NE(boss, plan.encounters.end());
    const TrackFill& fill = ContentPlan_GetEntryRecord(boss->packageIndex)->fill;
    // Without this, an empty fill could let the comparison of sizes pass as 0 against 0.
    ASSERT_FALSE(fill.weaponCrates.empty());

    GameState& game = Game();
    game.gameMode = GameMode::Adventure | GameMode::BossRace;
    // The boss's id is his position in the plan's list of encounters.
    game.bossId = i32(boss - plan.encounters.begin());
    game.level = TestLevel_Load();
    // Puts the test level's models into the table by their id, so that added crates can find one.
    // A negative id is no index and is left out.
    for (const InstanceDef& object : std::span(game.level->instances.get(), game.level->instanceCount))
        if (object.model && object.model->id >= 0) game.modelTable[object.model->id] = object.model;
    AddedObjects_Clear();
    ApTrackObjects.raceStart(game);
    EXPECT_EQ(AddedObjects_All().size(), fill.weaponCrates.size() + fill.fruitCrates.size());
    // The list of added objects is global, so it is emptied for the tests that follow.
    AddedObjects_Clear();
}

TEST_F(SeededGame, HubsGetTheFruitThatTurnsOverTheirPads) {
    seat({.tracks = 1, .modes = seed::Trophy});
    room.slot(1).data["vek_options"].update({{"warp_pad_item_display", 1}});
    join();
    GameState& game = Game();
    game.gameMode = GameMode::Adventure | GameMode::Hub;
    // With this entry empty the hub has no fruit model of its own, and the feature has to look for
    // one.
    game.modelTable[Model::QuennaFruit] = nullptr;
    ApTrackObjects.levelLoaded(game);
    // Closing the log first makes sure that the line is in the file when it is read.
    ApLog_Close();
    EXPECT_NE(WorkFolder::read("vek-ap.log").find("[AP QUENNA]"), std::string::npos) << "looks for the fruit, which the test disc has elsewhere";
}
