// The rain cloud over a kart.
#pragma once
#include "game/engine/driver.h"
#include "game/engine/particle.h"

struct CloudObject {
    Ptr<RainCloud> rain;
    i16 timeLeft;  // in ticks
    i16 effect;    // 1: a turning roulette takes the place of the kart's weapon
};
static_assert(sizeof(CloudObject) == 8);

void Kart_BirthCloud(Driver* driver);  // a kart with a cloud keeps that cloud for longer
void Cloud_Update(Thread* thread);
void Cloud_FollowAndFade(Thread* thread);  // replaces `Cloud_Update` while the cloud disappears
