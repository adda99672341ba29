// Sounds and effects of a moving kart, such as dust, skid marks and exhaust.
#pragma once
#include "game/engine/driver.h"
#include "game/engine/particle.h"

namespace KartLoop {  // index in Driver::loopHandles, the sounds that go on while a kart drives
inline constexpr int Ground = 0, Skid = 1, Burn = 2, Flame = 3;
}

void Kart_EffectsStep(Thread* thread, Driver* driver);  // DriverSlot::Effects: sounds and effects of the moving kart, for example dust, skid marks and exhaust
void Kart_StopGroundSounds(Driver& driver);             // call when a state without `Kart_EffectsStep` begins, since the sounds would go on

void Kart_EmitExhaustBurst(Driver& driver, IconGroup* icons, const ParticleEmitterEntry* emitter, i32 count);
void Kart_EmitSideSparks(Driver& driver, IconGroup* icons, const ParticleEmitterEntry* emitter);
void Kart_EmitWheelDust(Driver& driver, IconGroup* icons, const ParticleEmitterEntry* emitter);
