// Which views show an instance and at what depth, and how the pause menu releases its icons.
#include "game/draw/fx/effect_passes.h"

#include "core/ids/object.h"
#include "game/draw/pause_icons.h"
#include "game/engine/driver.h"
#include "game/world/effect_objects.h"
#include "tests/support/fresh_game.h"

#include <gtest/gtest.h>

using namespace ids;

namespace {
class EffectPasses : public ::testing::Test {
protected:
    const FreshLevel level{2};

    Instance* seenByAll() {
        Instance* const instance = Birth3D(static_cast<ModelRecord*>(AllocMem(sizeof(ModelRecord))), "test", nullptr);
        for (int i = 0; i < 2; ++i) instance->views()[i].flags = ViewFlag::Visible;
        return instance;
    }
    // Packs the stack size, the bucket and the object's size into the one flags argument, then
    // constructs the object in the thread's memory. The type of the pointer passed in sets the
    // size: a `u32*` gives an object of four bytes.
    template <class Object> Thread* birth(int bucket, Object*& object) {
        Thread* const thread = Thread_Birth(ThreadFlag::SmallStack | u32(bucket) | sizeof(Object) << ThreadFlag::ObjectSizeShift, nullptr, "test", nullptr);
        object = new (thread->object.get()) Object{};
        return thread;
    }
    // One bit per view: 1 is the first view alone, 2 the second alone and 3 both.
    static u32 viewsOf(Instance* instance) {
        u32 views = 0;
        for (int i = 0; i < 2; ++i) views |= (instance->views()[i].flags & ViewFlag::Visible ? 1u : 0) << i;
        return views;
    }
};
}  // namespace

TEST_F(EffectPasses, OnlyItsDriverSeesAFollowerInPlaceOfTheWeapon) {
    FollowerObject* follower;
    Thread* const thread = birth(Bucket::Follower, follower);
    thread->instance = seenByAll();
    u32* mine;
    follower->weapon = birth(Bucket::Mine, mine);
    follower->weapon->instance = seenByAll();
    Driver& driver = *new (AllocMem(sizeof(Driver))) Driver{};
    // Driver 1 belongs to view 1, so the follower must be left with mask 2 and the weapon with
    // mask 1.
    driver.driverId = 1;
    follower->driver = &driver;
    Follower_SyncViews(thread);
    EXPECT_EQ(viewsOf(thread->instance), 2u);
    EXPECT_EQ(viewsOf(follower->weapon->instance), 1u);
}

TEST_F(EffectPasses, PartsOfAnExplosionShareItsPlace) {
    BurstObject* burst;
    Thread* const thread = birth(Bucket::Burst, burst);
    burst->lead = seenByAll();
    burst->second = seenByAll();
    // The two parts start out different: the lead is hidden in view 0 and has depth values of its
    // own in view 1. The second part must take over all of this.
    burst->lead->views()[0].flags = 0;
    burst->lead->views()[1].otBase = 0x80123450;
    burst->lead->views()[1].slotFar = 9;
    Burst_SyncViews(thread);  // the burst has no shockwave, as if that instance could not be created
    EXPECT_EQ(viewsOf(burst->second), 2u);
    EXPECT_EQ(burst->second->views()[1].otBase, 0x80123450u);
    EXPECT_EQ(burst->second->views()[1].slotFar, 9);
}

TEST_F(EffectPasses, PauseIconsGoBackToTheirPool) {
    u32* pages;
    Thread* const thread = birth(Bucket::Pause, pages);
    Game().race.pauseThread = thread;
    Instance* const other = seenByAll();
    // Counted after `other` is born, so the 14 icons alone make the difference. They are known by
    // their thread; `other` is not given that thread and must stay visible in both views.
    const i32 before = Pool_Of(PoolId::Instance).freeList.count;
    for (int i = 0; i < 14; ++i) seenByAll()->thread = thread;
    Pause_ReleaseIcons();
    EXPECT_EQ(Pool_Of(PoolId::Instance).freeList.count, before);
    EXPECT_EQ(viewsOf(other), 3u);
    EXPECT_TRUE(thread->flags & ThreadFlag::Dead);
}
