/*
 * Describes, one table per effect, how a kart's particles start, move and fade. A table begins
 * with the life in frames, followed by one axis entry each for place, size and colour: start
 * value, change per frame, change of that change, then the random parts added to start and speed.
 * The header declares the tables without a length, so whoever reads one depends on the closing End
 * entry. Life and colour steps are tuned to each other: a longer life needs smaller steps, or the
 * colour runs out early.
 */
#include "game/world/kart/kart_particles.h"
#include "game/world/particle_looks.h"

namespace {
using namespace ParticleAxes;

constexpr i16 Soft = SoftParticle;
constexpr ParticleEmitterEntry End = ParticleEnd;
// A table that passes its own flags replaces DieWhenFaded instead of adding to it.
constexpr ParticleEmitterEntry life(i16 frames, i16 flags = ParticleFlag::DieWhenFaded) { return Particle_Life(frames, flags); }
constexpr ParticleEmitterEntry axis(const ParticleLook& look) { return Particle_Axis(look); }
}  // namespace

// spread: width of the square around the caller's place in which the particles start; rise: their least speed upwards. Both in 1/256 of a world unit.
#define PLACE(spread, rise) axis({X, -(spread) / 2, 0, 0, spread, 0}), axis({Y, 1024, rise, 0, 0, 256}), axis({Z, -(spread) / 2, 0, 0, spread, 0})
// The dust starts in a square 16 world units wide (4096 / 256). Its colours run out together with
// its life: green loses 0x400 a frame, so 0x3800 lasts exactly 14 frames.
const ParticleEmitterEntry KartParticles::Dust[] = {life(14, GlowingParticle),
                                                    PLACE(4096, 384),
                                                    axis({SizeA, 0x1800, 0x180, 0, 0x800, 0}),
                                                    axis({Red, 0x4000, -0x480, 0, 0, 0}),
                                                    axis({Green, 0x3800, -0x400, 0, 0, 0}),
                                                    axis({Blue, 0x2800, -0x2C0, 0, 0, 0}),
                                                    End};
// Size and colour stay constant here, so the 12 frames of life end a clod, not a fade. The random
// 0x400 makes some clods up to half as large again as others.
const ParticleEmitterEntry KartParticles::Clods[] = {life(12),
                                                     PLACE(4096, 1536),
                                                     axis({SizeA, 0x800, 0, 0, 0x400, 0}),
                                                     axis({Red, 0x5800, 0, 0, 0, 0}),
                                                     axis({Green, 0x4000, 0, 0, 0, 0}),
                                                     axis({Blue, 0x2800, 0, 0, 0, 0}),
                                                     End};
// Blue starts highest and keeps the most: after 12 frames 0x4000 of 0xA000 is left, but just
// 0x1C00 of red's 0x7000. The spray is thus still visible when its life ends.
const ParticleEmitterEntry KartParticles::Spray[] = {life(12, Soft),
                                                     PLACE(5120, 1024),
                                                     axis({SizeA, 0x1400, 0x100, 0, 0x600, 0}),
                                                     axis({Red, 0x7000, -0x700, 0, 0, 0}),
                                                     axis({Green, 0x8800, -0x780, 0, 0, 0}),
                                                     axis({Blue, 0xA000, -0x800, 0, 0, 0}),
                                                     End};
// PLACE has no acceleration, so the axes are written out. With 200 less speed each frame, a drop
// that starts at 1024 turns after about 5 frames and one near 1792 after about 9, both within the
// 14 frames of life.
const ParticleEmitterEntry KartParticles::Splash[] = {life(14, GlowingParticle),
                                                      axis({X, -4096, 0, 0, 8192, 0}),
                                                      axis({Y, 512, 1024, -200, 0, 768}),  // the drops fall back
                                                      axis({Z, -4096, 0, 0, 8192, 0}),
                                                      axis({SizeA, 0xC00, 0x80, 0, 0x800, 0}),
                                                      axis({Red, 0x6000, -0x600, 0, 0, 0}),
                                                      axis({Green, 0x7000, -0x680, 0, 0, 0}),
                                                      axis({Blue, 0x8000, -0x700, 0, 0, 0}),
                                                      End};
// Green and blue reach zero exactly in frame 8 (0xC000 / 0x1800), while red still has 0x7F00, so a
// spark turns from yellow to red as it shrinks.
const ParticleEmitterEntry KartParticles::Sparks[] = {life(8, GlowingParticle),
                                                      PLACE(1024, 1280),
                                                      axis({SizeA, 0xA00, -0x80, 0, 0x300, 0}),
                                                      axis({Red, 0xFF00, -0x1000, 0, 0, 0}),
                                                      axis({Green, 0xC000, -0x1800, 0, 0, 0}),
                                                      axis({Blue, 0x4000, -0x800, 0, 0, 0}),
                                                      End};
// Starts in a square just one world unit wide and swells from 0x900 to 0x1680 in 9 frames, while
// the nearly grey colour sinks almost to zero.
const ParticleEmitterEntry KartParticles::Exhaust[] = {life(9, GlowingParticle),
                                                       PLACE(256, 320),
                                                       axis({SizeA, 0x900, 0x180, 0, 0x200, 0}),
                                                       axis({Red, 0x3000, -0x500, 0, 0, 0}),
                                                       axis({Green, 0x3000, -0x500, 0, 0, 0}),
                                                       axis({Blue, 0x3400, -0x580, 0, 0, 0}),
                                                       End};
// Equal channels keep the smoke grey. 18 steps of 0x280 take 0x2D00 of the 0x3000, so it is almost
// black when its life ends.
const ParticleEmitterEntry KartParticles::Smoke[] = {life(18, Soft),
                                                     PLACE(2048, 1024),
                                                     axis({SizeA, 0x1800, 0x200, 0, 0x800, 0}),
                                                     axis({Red, 0x3000, -0x280, 0, 0, 0}),
                                                     axis({Green, 0x3000, -0x280, 0, 0, 0}),
                                                     axis({Blue, 0x3000, -0x280, 0, 0, 0}),
                                                     End};
#undef PLACE
