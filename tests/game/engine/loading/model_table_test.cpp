/*
 * Checks how icon groups and single icons are found in a running game. The tests alter the game's
 * own group table and then ask again, so the answers must come from its present contents.
 */
#include "game/engine/loading/model_table.h"

#include "core/ids/icon.h"
#include "game/engine/particle.h"
#include "game/world/weapons/weapon_particles.h"
#include "tests/support/running_game.h"

#include <set>

class ModelTable : public RunningGame {};

TEST_F(ModelTable, TyresAreTheGroupWithSeventeenPictures) {
    // A reference to the game's array, not a copy, so the changes below reach the lookups.
    Ptr<IconGroup>(&groups)[17] = Game().iconGroups;
    const ConsolePtr<IconEntry>* const tyres = IconGroup_Tyres();
    const auto place = std::ranges::find_if(groups, [&](const Ptr<IconGroup>& group) { return group && group->icons.get() == tyres; });
    ASSERT_NE(place, std::end(groups));
    std::swap(*place, groups[16]);
    EXPECT_EQ(IconGroup_Tyres(), tyres) << "whatever its number";

    groups[16] = nullptr;
    const ConsolePtr<IconEntry>* const own = IconGroup_Tyres();
    // Seventeen different corners mean seventeen different pictures, so the replacement group does
    // not repeat one.
    std::set<std::pair<int, int>> corners;
    for (int i = 0; i < 17; ++i) corners.emplace(own[i]->layout.u0, own[i]->layout.v0);
    EXPECT_EQ(corners.size(), 17u) << "a disc without tyres gets those of the program";
}

TEST_F(ModelTable, IconsWithoutANumberAreFoundByTheirName) {
    const IconEntry* const light = Icon_FindByName("lightredon");
    ASSERT_TRUE(light);
    // A negative id marks an icon without a number.
    EXPECT_LT(light->id, 0);
    EXPECT_EQ(Game().lightRedOn, light);
    EXPECT_FALSE(Icon_FindByName("lightblueon"));
}

TEST_F(ModelTable, ParticlesNeverShowTyresOrLetters) {
    using namespace ids::IconGroup;
    go(ids::Level::DustbowlGorge);
    Ptr<IconGroup>(&groups)[17] = Game().iconGroups;
    const auto fire = [] {
        const Particle* const particle = Particle_BirthAt(WeaponParticles::Fire, {});
        return particle ? particle->owner.get() : nullptr;
    };
    EXPECT_EQ(fire(), groups[Fire].get());
    for (const int other : {Tires, FontSmall}) {
        // Puts a group that does not suit a particle in the place of the fire, and the particle
        // must then show the circle.
        groups[Fire] = groups[other];
        EXPECT_EQ(fire(), Game().iconCircle.get());
    }
}
