// The counters' little models, which turn before each player's view.
#pragma once
#include "game/engine/thread.h"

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
    Fn<ThreadUpdate> update;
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

// ---- for who moves an icon himself

struct IconRow {  // a place on the screen of the player's view, and how large it is there
    i16 x, y, depth, scale;
};
IconRow HudIcon_Row(i32 number);  // of the layout
void HudIcon_Place(Instance& instance, i32 player, const IconRow& row);
void HudIcon_Show(Instance& instance, bool shown);
bool HudIcon_AreShown();  // while the race runs
inline constexpr i32 RewardSpin = 64;
void HudIcon_Spin(Thread* thread, i32 angle);  // a frame of 1/30 s
