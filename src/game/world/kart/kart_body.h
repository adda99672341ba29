// The look of a moving kart.
#pragma once
#include "game/engine/driver.h"
#include "psx/gte/mat3d.h"

// DriverSlot::BodyPose: places, tilts and squeezes the kart's model, and splashes in water
void Kart_UpdateBodyPose(Thread* thread, Driver* driver);
void Kart_UpdateSteerAnimation(Thread* thread, Driver* driver);  // DriverSlot::SteerAnimation: the racer turns the steering wheel
// DriverSlot::Heading on a warp pad: the kart spins and rises between rings of light until it has vanished
void Kart_WarpOutStep(Thread* thread, Driver* driver);

LVec3 Kart_ShownPlace(const Driver& driver);     // where the kart is drawn, in 1/256 of a world unit
Vec3d Kart_ShownFraction(const Driver& driver);  // what whole world units leave out of this place

// For an object that moves with a kart. If the kart is invisible, other players don't see the object.
void Instance_ShowLikeKart(Instance& instance, const Driver& driver);
