// The counters' little models, which turn before each player's view.
#pragma once
#include "game/asks/seed_races.h"
#include "game/engine/thread.h"
#include "game/world/hub/reward_models.h"

struct Driver;

struct HudIcon {  // object of an icon's thread
    SVec3 angles;
    i16 sizeFactor;  // 4096
    Matrix tilt;
    SVec3 light;
    i16 spare;
    u32 counter[2];  // a letter's flight; the frames of a flash, and the fruit that was counted last
};
static_assert(sizeof(HudIcon) == 56);

struct HudIconPlan {
    i32 model;
    ThreadUpdate* update;
    i32 row;  // of the layout
    bool tilted;
    const char* name;
};
Instance* HudIcon_BirthForPlayers(const HudIconPlan& plan);  // the last one born; null without the model or a player
void HudIcon_BirthForRace();                                 // all that this kind of race shows; once a race

void HudIcon_UpdateSize(Thread* thread);  // the digit of the place
void HudIcon_UpdateCounter(Thread* thread);
bool HudIcon_FruitFlashes(const Driver& racer);  // some more has come
void HudIcon_UpdateReward(Thread* thread);
void HudIcon_UpdateLetter(Thread* thread);

void HudIcon_ShowPrize(const PrizeLook& prize);  // of a race that is over
void HudIcon_HidePrize();
