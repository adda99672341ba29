// Computer karts that use weapons in races.
#include "core/ids/object.h"
#include "game/engine/random.h"
#include "game/world/robot/robot.h"
#include "game/world/weapons/mask.h"
#include "game/world/weapons/shield.h"
#include "tests/support/robot_race.h"
#include "tests/support/thread_name.h"
#include "tests/support/weapon_scene.h"
#include <algorithm>
#include <gtest/gtest.h>

#include <set>

using namespace ids;

namespace {
// Steps in one second of play. The limits and chances below are built from it, so 4 * Second is
// 120 steps.
constexpr int Second = 30;

class ArmedRace : public RobotRace {
public:
    ArmedRace(int track, u32 seed) : RobotRace(track, seed) { Weapons_GiveModels(); }

    void step(bool armed) {
        // A range of 120 values makes each driver fire about once in four seconds, and no one
        // fires during the countdown.
        if (armed && Game().startCountdown <= 0)
            for (Driver* const driver : Game().drivers)
                if (GameRng_Range(4 * Second) == 0) fire(*driver);
        RobotRace::step();
        for (const int bucket : {Bucket::Mine, Bucket::Tracking, Bucket::Burst, Bucket::Blowup, Bucket::Turbo, Bucket::Follower})
            Thread_RunTree(Game().threadBuckets[bucket].first);
        Thread_DestroyDeadInBuckets();
    }
    bool isOver(int laps) const {
        // Every slot of the driver array is dereferenced, so all of them must hold a kart. The
        // slowest one decides when the race is over.
        return std::all_of(std::begin(Game().drivers), std::end(Game().drivers), [laps](const Driver* d) { return d->lapIndex >= laps; });
    }
    int used = 0;

private:
    void fire(Driver& d) {
        const int kind = GameRng_Range(WeaponKindsRace);
        // These three kinds are passed on as Missile, while weaponKind keeps the kind that was
        // drawn; the field is then the only thing that tells a Bomb3 from a Missile3 during the
        // call.
        const bool shot = kind == Weapon::Bomb || kind == Weapon::Bomb3 || kind == Weapon::Missile3;
        d.fruitCount = GameRng_Range(2) ? JuicedFruit : 0;
        d.weaponKind = u8(kind);
        Kart_UseWeapon(&d, shot ? int(Weapon::Missile) : kind, 0);
        d.weaponKind = Weapon::None;
        ++used;
    }
};

// Siblings are followed by the loop and children by recursion, so a null head simply adds nothing.
void collect(Thread* first, std::set<const Thread*>& alive) {
    for (Thread* thread = first; thread; thread = thread->sibling) {
        alive.insert(thread);
        collect(thread->child, alive);
    }
}

// Only karts and the flames of their boosts may be left.
void expectNothingLeft(u32 seed) {
    std::set<const Thread*> alive;
    for (const ThreadBucket& bucket : Game().threadBuckets) collect(bucket.first, alive);
    const PoolUse used = Pools_InUse();
    // A thread that was taken from the pool but hangs in no bucket makes the first number larger
    // than the second.
    EXPECT_EQ(used.threads, int(alive.size())) << "seed " << seed;
    EXPECT_EQ(used.rain, 0) << "seed " << seed;
    // An instance with a null thread fails here as well, because null is never put into the set.
    for (const Instance* instance = Pool_Of(PoolId::Instance).takenList.first.as<Instance>(); instance; instance = instance->next)
        EXPECT_TRUE(alive.contains(instance->thread)) << instance->name << ", seed " << seed;
    for (const Thread* thread : alive) {
        const u32 bucket = thread->flags & ThreadFlag::BucketMask;
        EXPECT_TRUE(bucket == Bucket::Player || bucket == Bucket::Robot || bucket == Bucket::Turbo) << ThreadName_Of(*thread) << ", seed " << seed;
    }
}

struct Result {
    u64 hash;
    int frames;
};
Result drive(int track, u32 seed, int laps) {
    constexpr int LongestEffect = 60 * Second;
    ArmedRace race(track, seed);
    while (!race.isOver(laps) && race.frames < 400 * Second) race.step(true);
    EXPECT_TRUE(race.isOver(laps)) << "track " << track << " seed " << seed;
    EXPECT_GT(race.used, 20);
    // The result is taken before the clean-up below, which would otherwise change the hash and the
    // frame count.
    const Result result{race.hash(), race.frames};
    for (Driver* const driver : Game().drivers)  // juiced shields have no time limit
        if (driver->shieldInstance) Shield_Break(*driver);
    // Touching the first mine sets it off, and the step then removes its thread, so that the next
    // pass finds another head. The step is unarmed, as new mines would keep the loop going.
    while (Thread* const mine = Game().threadBuckets[Bucket::Mine].first) {
        mine->touch(mine, nullptr, nullptr);
        race.step(false);
    }
    for (int i = 0; i < LongestEffect; ++i) race.step(false);
    expectNothingLeft(seed);
    return result;
}

TEST(ArmedRace, SameSeedSameRaceAndNothingIsLeft) {
    const Result first = drive(1, 5, 1);
    EXPECT_EQ(first.hash, drive(1, 5, 1).hash);
    EXPECT_NE(first.hash, drive(1, 6, 1).hash);
}

TEST(ArmedRace, AFallenOneIsCarriedByTheMaskThatItHasOn) {
    ArmedRace race(0, 1);
    Driver& fallen = *Game().drivers[4];
    // The mask is born before the rescue starts, so the rescue has to take over this thread
    // instead of making a second mask.
    const Thread* const mask = Kart_BirthMaskWeapon(&fallen, false);
    ASSERT_TRUE(mask);
    Robot_RescueStart(fallen.kartInstance->thread);
    EXPECT_EQ(fallen.maskObject.get(), mask);
}

TEST(ArmedRace, DISABLED_AHundredRaces) {  // takes minutes
    // The remainder keeps the track between 0 and 17: seed 17 drives track 17, and seed 18 starts
    // again at track 0.
    for (u32 seed = 1; seed <= 100; ++seed) std::printf("seed %u: %d frames\n", seed, drive(int(seed % 18), seed, 3).frames);
}
}  // namespace
