// The rain cloud over a kart that was hit by a juiced potion or a trap. Some clouds keep the kart's weapon roulette turning as long as they last.
#pragma once
#include "game/engine/driver.h"
#include "game/engine/particle.h"

struct CloudObject {
    Ptr<RainCloud> rain;
    i16 timeLeft;  // ticks
    i16 effect;    // 1: the kart's weapon roulette turns until the cloud ends
};
static_assert(sizeof(CloudObject) == 8);

void Kart_BirthCloud(Driver* driver);  // renews the time of a cloud that the kart has already
void Cloud_Update(Thread* thread);
void Cloud_FollowAndFade(Thread* thread);  // update while the cloud disappears
