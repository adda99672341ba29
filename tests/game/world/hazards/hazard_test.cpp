// The hazards, crates and explosives of a level, and their effect on a kart.
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_setup.h"
#include "game/engine/particle.h"
#include "game/engine/scratchpad.h"
#include "game/world/hazards/castle_teeth.h"
#include "game/world/hazards/level_births.h"
#include "game/world/hazards/level_crates.h"
#include "game/world/hazards/level_objects.h"
#include "game/world/weapons/blasts.h"
#include "tests/support/weapon_scene.h"
#include <gtest/gtest.h>

#include <cmath>

using namespace ids;

namespace {
// `Second` is a count of frames at 30 a second; `scene.frames` turns such a count into frames of
// the scene's own rate. `OutOfReach` is a distance.
constexpr int Victim = 0, Second = 30, OutOfReach = 600;

class HazardScene : public WeaponScene {
public:
    explicit HazardScene(bool sixtyFrames = false, bool withPaths = true) : WeaponScene(1, sixtyFrames, Level::MalgrimKeep) {
        LevelHeader* const level = Game().level;
        // The paths must go before the births below, so that the hazards find none when they are
        // set up.
        if (!withPaths) level->pathCount = level->anglePathCount = 0, level->objectTable = nullptr;
        Level_BirthInstances(Game(), level->instances.get(), level->instanceCount);
    }
    // Finds the first live instance with this model; null if there is none.
    Instance* hazard(int model) {
        const LevelHeader* const level = Game().level;
        for (u32 i = 0; i < level->instanceCount; ++i)
            if (Instance* const instance = level->instances[i].live; instance && instance->model && instance->model->id == model) return instance;
        return nullptr;
    }
    void standBefore(const Instance& hazard, int distance) {
        Driver& d = kart(Victim);
        const Matrix& m = hazard.matrix;
        // The third column of the matrix is the way the hazard faces, with 4096 as one. For a
        // hazard that faces along x, m[0][2] is 4096 and m[2][2] is 0, so a distance of 100 adds
        // 100 to x and nothing to z.
        const LVec3 at{m.t.x + m.m[0][2] * distance / 4096, 0, m.t.z + m.m[2][2] * distance / 4096};  // height 0, since the course is flat
        // Both places are set, so that the jump does not look like a movement from the old place
        // to the new one.
        d.position = d.previousPosition = {at.x << 8, at.y << 8, at.z << 8};
        d.velocity = {};
        d.kartInstance->matrix.t = at;
    }
};

// Where the kart stands before a hazard, and what `suffered` must report then; an empty text means
// that the hazard leaves the kart alone.
struct Row {
    int model, distance;
    const char* expected;
};
constexpr Row Rows[] = {
    {Model::Plant, 100, "gone 3360"},
    {Model::FlameJet, 100, "spins 1920"},
    {Model::Fireball, 0, "spins 1920"},
    {Model::MineCart, 0, "spins 240"},
    {Model::Skunk, 0, "spins 960"},
    {Model::Snowball, 0, "spins 240"},
    {Model::Barrel, 0, "spins 240"},
    {Model::Drum, 0, "spins 240"},
    {Model::Spider, 0, "spins 960"},
    {Model::Seal, 0, "spins 960"},
    {Model::Armadillo, 0, "spins 960"},

    {Model::Orca, 0, ""},
    {Model::Blade, 0, ""},
};

TEST(Hazard, HitsKartsInItsWay) {
    for (const bool sixty : {false, true})
        for (const Row& row : Rows) {
            HazardScene scene(sixty);
            Instance* const hazard = scene.hazard(row.model);
            ASSERT_TRUE(hazard) << row.model;
            for (int i = 0; sixty && i < scene.frames(40 * Second); ++i) {  // at 60 fps, the kart first stays out of the hazard's reach for 40 seconds
                scene.standBefore(*hazard, 4 * OutOfReach);
                scene.step();
            }
            std::string found;
            for (int i = 0; i < scene.frames(14 * Second) && found.empty(); ++i) {
                // Once its state timer runs, the kart is taken away, so that the report is about a
                // single hit. Rows that expect nothing go through all 14 seconds, since only a
                // report ends the loop early.
                const bool touched = scene.kart(Victim).stateTimer > 0;
                scene.standBefore(*hazard, touched ? OutOfReach : row.distance);
                scene.step();
                found = scene.suffered(Victim);
            }
            EXPECT_EQ(found, row.expected) << "model " << row.model << " at 60: " << sixty;
        }
}

TEST(Hazard, FireComesStraightOutOfItsPipe) {
    constexpr double Fast = 5000;  // no other particles here are so fast
    HazardScene scene;
    const Matrix& pipe = scene.hazard(Model::FlameJet)->matrix;
    int flames = 0;
    for (int i = 0; i < 5 * Second; ++i) {
        scene.step();
        for (const Particle* first : {Game().particleLists[0].get(), Game().particleLists[1].get()})
            for (const Particle* particle = first; particle; particle = particle->next) {
                const double x = particle->axis[ParticleAxes::X].velocity, z = particle->axis[ParticleAxes::Z].velocity, speed = std::hypot(x, z);
                if (speed < Fast) continue;
                ++flames;
                // The dot product with the pipe's facing, divided by 4096, is the part of the
                // speed that goes along the pipe. At least 0.99 of the whole allows a deviation of
                // about 8 degrees; the height is left out.
                ASSERT_GT((x * pipe.m[0][2] + z * pipe.m[2][2]) / 4096, 0.99 * speed);
            }
    }
    // A flame counts again in every frame in which it is fast enough. The count proves that the
    // check above had something to check.
    EXPECT_GT(flames, 20);
}

TEST(Hazard, AnimalsComeAgain) {
    for (const int model : {Model::Armadillo, Model::Orca, Model::Turtle}) {
        HazardScene scene;
        const Instance* const animal = scene.hazard(model);
        ASSERT_TRUE(animal) << model;
        const LVec3 home = animal->matrix.t;
        int times = 0, farthest = 0;
        bool before = false;
        for (int i = 0; i < 40 * Second; ++i) {
            scene.step();
            const bool moves = !(animal->flags & InstanceFlag::Hidden) && animal->animFrame > 3;
            // Counts the starts only: a frame adds one if the animal moves now and did not in the
            // frame before.
            times += moves && !before;
            before = moves;
            farthest = std::max({farthest, std::abs(animal->matrix.t.x - home.x), std::abs(animal->matrix.t.z - home.z)});
        }
        EXPECT_GE(times, 3) << model;
        EXPECT_LT(farthest, 6000) << model;
    }
}

TEST(Hazard, WithoutItsPathItStandsStill) {
    HazardScene scene(false, false);
    for (const int model : {Model::MineCart, Model::Skunk, Model::Snowball, Model::Barrel, Model::Drum, Model::Biplane, Model::Seal}) {
        Instance* const hazard = scene.hazard(model);
        const LVec3 before = hazard->matrix.t;
        scene.run(10);
        EXPECT_EQ(hazard->matrix.t.x, before.x) << model;
        EXPECT_EQ(hazard->matrix.t.z, before.z) << model;
    }
}

TEST(Hazard, TeethStayOpenForTwoSeconds) {
    for (const bool sixty : {false, true}) {
        HazardScene scene(sixty);
        Instance* const teeth = scene.hazard(Model::CastleTeeth);
        Teeth_Open(teeth);
        int open = 0;
        // Six seconds are enough to see the teeth close again. While open they are hidden, so the
        // hidden frames give the time: about 60 at 30 frames a second, about 120 at 60.
        for (int i = 0; i < scene.frames(6 * Second); ++i) {
            scene.step();
            open += (teeth->flags & InstanceFlag::Hidden) != 0;
        }
        EXPECT_NEAR(open, scene.frames(2 * Second), 2);
        EXPECT_EQ(teeth->animFrame, 0);
    }
}

TEST(Hazard, CratesGiveWeaponsAndTimeCratesStopTheClock) {
    HazardScene scene(true);
    CollQuery query{};
    query.testModel = Model::PlayerKart;
    Thread* const kart = scene.kart(Victim).kartInstance->thread;
    Instance* const crate = scene.hazard(Model::WeaponCrate);
    // Calls the touch function of the model directly, so that no kart has to drive there.
    const auto touch = [&](Instance* instance) { return ModelType_For(instance->model->id).touch(instance, kart, &query); };
    EXPECT_TRUE(touch(crate)) << "drives on through it";
    EXPECT_EQ(crate->scale[0], 0);
    EXPECT_EQ(scene.kart(Victim).weaponKind, Weapon::Roulette);
    scene.run(frames(Second - 1));
    EXPECT_EQ(crate->scale[0], 0) << "as long as at 30 frames a second";
    scene.run(frames(2 * Second));
    EXPECT_EQ(crate->scale[0], 4096);  // the crate has reached its full size again
    touch(crate);
    EXPECT_EQ(crate->scale[0], 0) << "and breaks again";
    touch(scene.hazard(Model::FruitCrate));
    EXPECT_GE(scene.kart(Victim).fruitCount, 5);

    int seconds = 0;
    for (const int model : {Model::TimeCrate1, Model::TimeCrate2, Model::TimeCrate3}) {
        touch(scene.hazard(model));
        touch(scene.hazard(model));  // the second touch must have no effect
        seconds += Game().race.lastCrateValue;
    }
    EXPECT_EQ(seconds, 6);
    // The three crates give 6 seconds together, which are 5760 ticks. If the second touches
    // counted, there would be 12 seconds and 6 broken crates.
    EXPECT_EQ(Game().race.frozenTicks, 6 * 960);
    EXPECT_EQ(scene.kart(Victim).cratesBroken, 3);
    EXPECT_GT(scene.kart(Victim).cratePopup, 0) << "the display shows the seconds";
}

TEST(Hazard, TimeCratesGiveNothingToComputerKarts) {
    HazardScene scene;
    CollQuery query{};
    query.testModel = Model::RobotKart;
    scene.kart(Victim).kartFlags |= KartFlag::ComputerDriven;  // as after the finish, when the computer drives the player's kart
    Instance* const crate = scene.hazard(Model::TimeCrate3);
    ModelType_For(Model::TimeCrate3).touch(crate, scene.kart(Victim).kartInstance->thread, &query);
    // The crate still breaks, but it gives no time and is not counted.
    EXPECT_EQ(crate->scale[0], 0);
    EXPECT_EQ(Game().race.frozenTicks, 0);
    EXPECT_EQ(scene.kart(Victim).cratesBroken, 0);
}

TEST(Hazard, ArenasHaveExplosives) {
    for (const int model : {Model::TntCrate, Model::NitroCrate}) {
        HazardScene scene;
        LevelHeader& level = *Game().level;
        // The first instance of the level becomes the explosive, and only this one is born again.
        level.instances[0].model = Game().modelTable[model];
        const auto birth = [&](u32 mode) {
            // The birth depends on the mode, so the mode is set first: the same call gives null in
            // arcade mode and an explosive in crystal mode.
            Game().gameMode = mode;
            Level_BirthInstances(Game(), level.instances, 1);
            return scene.find(Bucket::Mine, model);
        };
        EXPECT_FALSE(birth(GameMode::Arcade));
        Thread* const explosive = birth(GameMode::Crystal);
        ASSERT_TRUE(explosive);
        // The kart is still away from the explosive, which must do nothing to it from there.
        scene.run(Second);
        EXPECT_EQ(scene.suffered(Victim), "");
        scene.standBefore(*explosive->instance, 0);
        for (int i = 0; i < Second && scene.suffered(Victim).empty(); ++i) scene.step();
        EXPECT_EQ(scene.suffered(Victim), model == Model::TntCrate ? "carries" : "blown 2400");
    }
}

TEST(Hazard, BlastsReachOnlyWhatIsInTheRace) {
    HazardScene scene;
    scene.use(Victim, Weapon::Bomb);
    Instance& bomb = *scene.kart(Victim).lastBomb;
    const auto sizeAfterBlast = [&](int model) {
        const Instance& crate = *scene.hazard(model);
        // The bomb is put on the crate by hand, and the size is read without another frame, so the
        // blast must act at once.
        bomb.matrix.t = crate.matrix.t;
        Explosion_Spawn(bomb);
        return crate.scale[0];
    };
    EXPECT_EQ(sizeAfterBlast(Model::WeaponCrate), 0);
    // The time crate is not in this race, so it keeps its full size and gives no time.
    EXPECT_EQ(sizeAfterBlast(Model::TimeCrate3), 4096);
    EXPECT_EQ(Game().race.frozenTicks, 0);
}
}  // namespace
