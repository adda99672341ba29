// Short notation for particle descriptions. At size 4096 a pixel of the particle's icon is as large as a world unit.
#pragma once
#include "game/engine/particle.h"

// Start value, speed and its change for one axis, with random spreads; Particle_Axis turns it into
// an emitter entry.
struct ParticleLook {
    u16 axis;
    i32 value;
    i16 velocity, acceleration;
    i32 valueSpread;
    i16 velocitySpread;
};
inline constexpr i16 SoftParticle = ParticleFlag::DieWhenFaded | ParticleFlag::Translucent;
inline constexpr i16 Glowing = ParticleFlag::Translucent | 1 << 5;  // colours are added to the background
inline constexpr i16 GlowingParticle = ParticleFlag::DieWhenFaded | Glowing;
// All fields are zero, flags included, which sets it apart from the entries built below.
inline constexpr ParticleEmitterEntry ParticleEnd{};

// A setup entry uses the motion fields for other things: `baseVelocity` carries the particle flags
// and `baseAcceleration` the life in frames.
constexpr ParticleEmitterEntry Particle_Life(i16 frames, i16 flags = ParticleFlag::DieWhenFaded) {
    return {.flags = EmitterFlag::BaseValue,
            .axis = ParticleAxes::Setup,
            .baseValue = 0,
            .baseVelocity = flags,
            .baseAcceleration = frames,
            .valueSpread = 0,
            .velocitySpread = 0,
            .accelerationSpread = 0,
            .oscillator = {}};
}
constexpr ParticleEmitterEntry Particle_Axis(const ParticleLook& look) {
    // The three base flags are set even for zeros, so a field left out of a look means 0. The
    // spread flags are set only for spreads other than 0.
    constexpr u16 All = EmitterFlag::BaseValue | EmitterFlag::BaseVelocity | EmitterFlag::BaseAcceleration;
    return {.flags = u16(All | (look.valueSpread ? EmitterFlag::SpreadValue : 0) | (look.velocitySpread ? EmitterFlag::SpreadVelocity : 0)),
            .axis = look.axis,
            .baseValue = look.value,
            .baseVelocity = look.velocity,
            .baseAcceleration = look.acceleration,
            .valueSpread = look.valueSpread,
            .velocitySpread = look.velocitySpread,
            .accelerationSpread = 0,
            .oscillator = {}};
}
