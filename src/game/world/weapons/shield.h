// The bubble that protects a kart from one hit.
#pragma once
#include "game/engine/driver.h"

namespace ShieldFlag {
// Hit: the bubble pops; Lasting: no time limit. Nothing sets Fire (the shield is thrown) and Burst (the bubble pops with a flash).
inline constexpr i16 Hit = 1, Fire = 2, Lasting = 4, Burst = 8;
}  // namespace ShieldFlag

struct ShieldObject {
    i16 timeLeft;  // in ticks; 0 for a shield with ShieldFlag::Lasting
    i16 flags;     // ShieldFlag
    i16 step;      // frame of the animation in which the bubble grows or pops
    i16 glintAngle, glintPause, pad10;
    Ptr<Driver> driver;
    Ptr<Instance> colour, highlight;  // two parts of the bubble; the third part, the dark side, is the thread's instance
};
static_assert(sizeof(ShieldObject) == 24);

void Shield_Use(Driver& driver);  // replaces a shield that the driver has already
void Shield_Break(Driver& driver);
void Shield_Update(Thread* thread);
void Shield_Pop(Thread* thread);
