// Smoke, splinters, fire and drops of weapons and hazards, as descriptions for the particle system.
#pragma once
#include "game/engine/particle.h"

namespace WeaponParticles {
using Description = const ParticleEmitterEntry[];
extern const ParticleEmitterEntry MissileSmoke[], BallTrail[], RedShard[], GreenShard[], Fire[], FireSmoke[], Splash[], Spit[], Drip[];
}  // namespace WeaponParticles

Particle* Particle_BirthAt(const ParticleEmitterEntry* description, const LVec3& place);  // place: world units; may return null, like Particle_Birth
