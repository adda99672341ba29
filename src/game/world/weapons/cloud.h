// The rain cloud over a kart that was hit by a juiced potion or a trap. Some clouds keep the kart's weapon roulette turning as long as they last.
#pragma once
#include "game/engine/driver.h"
#include "game/engine/particle.h"

struct CloudObject {
    Ptr<RainCloud> rain;
    i16 timeLeft;  // ticks
    i16 effect;    // 1: until the cloud ends, a turning roulette takes the place of the kart's weapon
};
static_assert(sizeof(CloudObject) == 8);

void Kart_BirthCloud(Driver* driver);  // if the kart already has a cloud, only renews the cloud's time and chooses a new `effect` at random
void Cloud_Update(Thread* thread);
void Cloud_FollowAndFade(Thread* thread);  // replaces Cloud_Update while the cloud disappears
