// How a kart's body looks on its way: it squats on landings, tips in the air, steers, and leaves through a warp pad.
#pragma once
#include "game/engine/driver.h"

void Kart_UpdateBodyPose(Thread* thread, Driver* driver);        // DriverSlot::BodyPose
void Kart_UpdateSteerAnimation(Thread* thread, Driver* driver);  // DriverSlot::SteerAnimation
void Kart_WarpOutStep(Thread* thread, Driver* driver);           // DriverSlot::Heading on a warp pad

// What rides with a kart is seen by everybody, but with an invisible kart only by its own driver.
void Instance_ShowLikeKart(Instance& instance, const Driver& driver);
