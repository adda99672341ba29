// The rain cloud that hangs over a kart after a strong potion, and the weapon that turns and turns under it.
#pragma once
#include "game/engine/driver.h"
#include "game/engine/particle.h"

struct CloudObject {
    Ptr<RainCloud> rain;
    i16 timeLeft;  // ticks
    i16 effect;    // 1: the kart's roulette does not stop
};
static_assert(sizeof(CloudObject) == 8);

void Kart_BirthCloud(Driver* driver);  // or more time for the one it has
void Cloud_Update(Thread* thread);
void Cloud_FollowAndFade(Thread* thread);  // its end
