/*
 * Holds the emitter tables for the particles of weapons and births particles from them at a place
 * in the world. Each table is a list of entries, one for the life and one for each axis, closed by
 * ParticleEnd. Particle_BirthAt finds the pictures that belong to a table, births the particle and
 * then shifts its three position axes to the place. The address of a table is its identity, so
 * callers pass the table itself.
 */
#include "game/world/weapons/weapon_particles.h"
#include "core/ids/icon.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/model_table.h"
#include "game/world/particle_looks.h"

namespace {
using namespace ParticleAxes;
constexpr ParticleEmitterEntry axis(const ParticleLook& look) { return Particle_Axis(look); }
constexpr i16 Soft = SoftParticle, Glow = GlowingParticle;
// The largest value an i16 holds, for particles whose life isn't meant to run out after a few
// frames.
constexpr i16 Longest = 0x7FFF;
}  // namespace

// The step of a colour is its start divided by `fade`, so it gets to about zero after that many
// steps: 0x5000 over 16 falls by 1280 a step. The division rounds towards zero, so the colour
// doesn't drop below zero within the fade: 0x7800 over 14 falls by 2194 and leaves 4. A start of 1
// gives a step of 0 and stays at 1.
#define COLOUR(red, green, blue, fade)                                                                                                                         \
    axis({Red, red, -(red) / (fade), 0, 0, 0}), axis({Green, green, -(green) / (fade), 0, 0, 0}), axis({Blue, blue, -(blue) / (fade), 0, 0, 0})
// X and Z start at minus half the spread with a random span of the whole spread, which centres
// them: 1024 gives -512 to 512. The sideways speed is centred in the same way from `push`. Y
// starts at 0, and `fall` changes its speed at each step: a rise of 3072 with a fall of -256 is
// used up after 12 steps.
#define FLY(spread, rise, fall, push)                                                                                                                          \
    axis({X, -(spread) / 2, -(push) / 2, 0, spread, push}), axis({Y, 0, rise, fall, 0, 512}), axis({Z, -(spread) / 2, -(push) / 2, 0, spread, push})

const ParticleEmitterEntry WeaponParticles::MissileSmoke[] = {Particle_Life(16, Soft), FLY(1024, 256, 0, 256), axis({SizeA, 0x1400, 0x180, 0, 0x400, 0}),
                                                              COLOUR(0x5000, 0x4C00, 0x4800, 16), ParticleEnd};
// All steps and random spans are zero, so the table itself gives the particle no motion, growth or
// fade.
const ParticleEmitterEntry WeaponParticles::BallTrail[] = {
    Particle_Life(Longest, Glowing),   axis({X, 0, 0, 0, 0, 0}),          axis({Y, 0, 0, 0, 0, 0}),
    axis({Z, 0, 0, 0, 0, 0}),          axis({SizeA, 0x3800, 0, 0, 0, 0}), axis({Red, 0x8000, 0, 0, 0, 0}),
    axis({Green, 0x4000, 0, 0, 0, 0}), axis({Blue, 0x1000, 0, 0, 0, 0}),  ParticleEnd};
const ParticleEmitterEntry WeaponParticles::RedShard[] = {Particle_Life(20), FLY(2048, 3072, -256, 3072), axis({SizeA, 0x900, 0, 0, 0x400, 0}),
                                                          COLOUR(51200, 1, 1, 20), ParticleEnd};
const ParticleEmitterEntry WeaponParticles::GreenShard[] = {Particle_Life(20), FLY(2048, 3072, -256, 3072), axis({SizeA, 0x900, 0, 0, 0x400, 0}),
                                                            COLOUR(1, 51200, 1, 20), ParticleEnd};
const ParticleEmitterEntry WeaponParticles::Fire[] = {Particle_Life(14, Glow), FLY(3072, 1024, 0, 512), axis({SizeA, 0x4000, 0x100, 0, 0x1000, 0}),
                                                      COLOUR(0xE000, 0x7800, 0x1800, 14), ParticleEnd};
const ParticleEmitterEntry WeaponParticles::FireSmoke[] = {Particle_Life(18, Soft), FLY(3072, 1536, 0, 512), axis({SizeA, 0x3000, 0x400, 0, 0x1000, 0}),
                                                           COLOUR(0x3000, 0x2C00, 0x2800, 18), ParticleEnd};
const ParticleEmitterEntry WeaponParticles::Splash[] = {Particle_Life(24, Soft), FLY(12288, 6144, -384, 4096), axis({SizeA, 0x2000, 0x80, 0, 0x1000, 0}),
                                                        COLOUR(0x9000, 0xA800, 0xC000, 24), ParticleEnd};
const ParticleEmitterEntry WeaponParticles::Spit[] = {Particle_Life(20), FLY(1024, 2048, -256, 4096), axis({SizeA, 0x1000, 0, 0, 0x600, 0}),
                                                      COLOUR(0x5000, 0xC000, 0x3000, 20), ParticleEnd};
// The fade takes 40 steps although the life is Longest; in the other tables that use COLOUR the
// two numbers are equal. Y starts with a downward speed that grows at each step.
const ParticleEmitterEntry WeaponParticles::Drip[] = {Particle_Life(Longest, Soft),
                                                      axis({X, 0, 0, 0, 0, 0}),
                                                      axis({Y, 0, -2048, -512, 0, 0}),
                                                      axis({Z, 0, 0, 0, 0, 0}),
                                                      axis({SizeA, 0x700, 0, 0, 0x200, 0}),
                                                      COLOUR(0x8000, 0xA000, 0xC000, 40),
                                                      ParticleEnd};
#undef COLOUR
#undef FLY

// Compares addresses, not contents, so a copy of a table would get the plain circle.
static IconGroup* picturesOf(const ParticleEmitterEntry* description) {
    struct Row {
        const ParticleEmitterEntry* description;
        i32 group;
    };
    using namespace WeaponParticles;
    // A new table needs a row here to get pictures of its own. Two tables may share a group, as
    // the shards do, and differ in colour alone.
    static constexpr Row Rows[] = {{MissileSmoke, ids::IconGroup::MissileTrail},
                                   {BallTrail, ids::IconGroup::Sparkles},
                                   {RedShard, ids::IconGroup::Shatter},
                                   {GreenShard, ids::IconGroup::Shatter},
                                   {Fire, ids::IconGroup::Fire},
                                   {FireSmoke, ids::IconGroup::Smoke},
                                   {Splash, ids::IconGroup::Splash},
                                   {Spit, ids::IconGroup::Spit},
                                   {Drip, ids::IconGroup::Drip}};
    for (const Row& row : Rows)
        if (IconGroup* const group = row.description == description ? IconGroup_ForParticles(row.group) : nullptr) return group;
    // Also reached when the table has a row but its icon group isn't available, so a particle
    // still gets a picture.
    return Game().iconCircle;
}

Particle* Particle_BirthAt(const ParticleEmitterEntry* description, const LVec3& place) {
    Particle* const particle = Particle_Birth(picturesOf(description), description);
    if (!particle) return nullptr;
    // Added rather than assigned, to keep the start that the table gave the axis. The axes count
    // in 1/256 of a world unit: a place of 10 adds 2560.
    particle->axis[X].value += place.x << 8;
    particle->axis[Y].value += place.y << 8;
    particle->axis[Z].value += place.z << 8;
    return particle;
}
