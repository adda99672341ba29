// The look of a moving kart: squeezed on landings, tilted in the air, with a racer who turns the wheel, and stretched as it leaves through a warp pad.
#pragma once
#include "game/engine/driver.h"

void Kart_UpdateBodyPose(Thread* thread, Driver* driver);        // DriverSlot::BodyPose
void Kart_UpdateSteerAnimation(Thread* thread, Driver* driver);  // DriverSlot::SteerAnimation
void Kart_WarpOutStep(Thread* thread, Driver* driver);           // DriverSlot::Heading on a warp pad

// Shows an object that moves with a kart. If the kart is invisible, only its own driver sees the object.
void Instance_ShowLikeKart(Instance& instance, const Driver& driver);
