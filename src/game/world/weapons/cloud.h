// The rain cloud over a kart that was hit by a strong potion. While it lasts, the kart's weapon roulette may not stop.
#pragma once
#include "game/engine/driver.h"
#include "game/engine/particle.h"

struct CloudObject {
    Ptr<RainCloud> rain;
    i16 timeLeft;  // ticks
    i16 effect;    // 1: the kart's roulette doesn't stop
};
static_assert(sizeof(CloudObject) == 8);

void Kart_BirthCloud(Driver* driver);  // a kart with a cloud gets more time instead
void Cloud_Update(Thread* thread);
void Cloud_FollowAndFade(Thread* thread);  // update while the cloud disappears
