// How the particles of karts move and look.
#pragma once
#include "game/engine/particle.h"

namespace KartParticles {
using Description = const ParticleEmitterEntry[];
extern const ParticleEmitterEntry Dust[], Clods[], Spray[], Splash[], Sparks[], Exhaust[], Smoke[];
}  // namespace KartParticles
