// The counters' little models, which turn before each player's view.
#pragma once
#include "game/engine/thread.h"

struct HudIcon {  // object of an icon's thread
    SVec3 angles;
    i16 sizeFactor;  // 4096
    Matrix tilt;
    SVec3 light;
    i16 spare;
    u32 letter[2];  // of the letters
};
static_assert(sizeof(HudIcon) == 56);

struct HudIconPlan {
    i32 model;
    ThreadUpdate* update;
    i32 row;  // of the layout
    bool tilted;
    const char* name;
};
Instance* HudIcon_BirthForPlayers(const HudIconPlan& plan);       // the last one born; null without the model or a player
void HudIcon_SetLook(Instance& instance, u32 colour, u32 blend);  // blend: of InstanceFlag; only models with textures shine
void HudIcon_BirthForRace();                                      // all that this kind of race shows; once a race

void HudIcon_UpdateSize(Thread* thread);  // the digit of the place
void HudIcon_UpdateCounter(Thread* thread);
void HudIcon_UpdateReward(Thread* thread);
void HudIcon_UpdateLetter(Thread* thread);

void Reward_SetLook(Instance& instance, i32 model);  // its colour and shine
// Rewards that turn in a ring about a place: number n of them.
void Reward_PlaceOnOrbit(Instance* instance, const SVec3& angles, i32 baseAngle, i32 bobAngle, i32 number, const LVec3& centre);
