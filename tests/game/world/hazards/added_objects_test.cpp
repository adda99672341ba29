/*
 * Adds objects to a loaded level and checks that a kart would collide with them as with the
 * level's own. The fixture loads the level first, takes a weapon crate's model from it and clears
 * the list, so every test starts without added objects. `add` places a crate on a line at z 20000,
 * and `met` sweeps a small sphere along it and gives the owner of what was hit.
 */
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "game/engine/game_globals.h"
#include "game/engine/scratchpad.h"
#include "game/world/hazards/added_objects.h"
#include "tests/support/fresh_game.h"
#include "tests/support/test_level.h"

#include <gtest/gtest.h>

using namespace ids;

namespace {
class AddedObjects : public testing::Test {
protected:
    FreshLevel fresh;
    ModelRecord* model = nullptr;

    void SetUp() override {
        Game().level = TestLevel_Load();
        const LevelHeader& level = *Game().level;
        for (u32 i = 0; i < level.instanceCount && !model; ++i)
            if (level.instances[i].model && level.instances[i].model->id == Model::WeaponCrate) model = level.instances[i].model;
        ASSERT_TRUE(model);
        AddedObjects_Clear();
    }
    Instance* add(i32 x) { return AddedObjects_Birth({"added", model, {x, 0, 20000}, 0, 60}); }
    static const InstanceDef* met(i32 x) {  // object that a kart would hit on its way past `x`; null: none
        CollQuery& query = Scratch().collision.query;
        query = {};
        query.radius = 25;
        query.searchFlags = CollSearch::Instances;
        query.mesh = Coll_LevelMesh();
        // The sweep reaches 200 units to either side of `x`, so objects 1000 apart are not met
        // together.
        Coll_StartSweptQuery({i16(x + 200), 0, 20000}, {i16(x - 200), 0, 20000}, query);
        return query.hitInstance ? query.hitInstance->owner.get() : nullptr;
    }
};
}  // namespace

TEST_F(AddedObjects, AreMetLikeThoseOfTheLevel) {
    Instance* const first = add(0);
    add(1000);
    ASSERT_TRUE(first);
    EXPECT_EQ(met(0), &AddedObjects_All()[0]);
    EXPECT_EQ(met(1000), &AddedObjects_All()[1]);
    EXPECT_EQ(met(2000), nullptr);
    first->flags &= ~InstanceFlag::VisibleMask;
    EXPECT_EQ(met(0), nullptr) << "what is hidden is not there";
    AddedObjects_Drop(1);
    EXPECT_EQ(met(1000), nullptr);
}

TEST_F(AddedObjects, HaveTheirLimit) {
    for (i32 i = 0; i < MostAddedObjects; ++i) ASSERT_TRUE(add(i * 100));
    // The list is full, so one more birth returns null.
    EXPECT_FALSE(add(0));
    AddedObjects_Clear();
    EXPECT_EQ(met(0), nullptr);
}
