// How the particles of weapons and hazards move and look.
#pragma once
#include "game/engine/particle.h"

namespace WeaponParticles {
using Description = const ParticleEmitterEntry[];
extern const ParticleEmitterEntry MissileSmoke[], BallTrail[], RedShard[], GreenShard[], Fire[], FireSmoke[], Splash[], Spit[], Drip[];
}  // namespace WeaponParticles

Particle* Particle_BirthAt(const ParticleEmitterEntry* description, const LVec3& place);  // place: in world units; may return null
