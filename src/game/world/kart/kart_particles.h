// What `Particle_Birth` needs for the particles of karts: how long they live, how they move, and how size and colour change.
#pragma once
#include "game/engine/particle.h"

namespace KartParticles {
using Description = const ParticleEmitterEntry[];
extern const ParticleEmitterEntry Dust[], Clods[], Spray[], Splash[], Sparks[], Exhaust[], Smoke[];
}  // namespace KartParticles
