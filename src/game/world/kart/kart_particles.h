// Descriptions of the particles that karts throw up: dust, water, sparks and smoke.
#pragma once
#include "game/engine/particle.h"

namespace KartParticles {
using Description = const ParticleEmitterEntry[];
extern const ParticleEmitterEntry Dust[], Clods[], Spray[], Splash[], Sparks[], Exhaust[], Smoke[];
}  // namespace KartParticles
