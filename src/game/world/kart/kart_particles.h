// The smoke, sparks and dust of karts, as descriptions for the particle system.
#pragma once
#include "game/engine/particle.h"

namespace KartParticles {
using Description = const ParticleEmitterEntry[];
extern const ParticleEmitterEntry Dust[], Clods[], Spray[], Splash[], Sparks[], Exhaust[], Smoke[];
}  // namespace KartParticles
