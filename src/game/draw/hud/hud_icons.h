// Small 3D models in the displays of races and hubs, such as the fruit beside its counter.
#pragma once
#include "game/engine/thread.h"

struct Driver;

struct HudIcon {  // the thread object of an icon
    SVec3 angles;
    i16 sizeFactor;  // scale to which a prize grows; otherwise 4096
    Matrix tilt;
    SVec3 light;
    i16 spare;
    u32 counter[2];  // letter: frames flown, and the start as x + (y << 16); fruit: frames left of the flash, and the last count
};
static_assert(sizeof(HudIcon) == 56);

struct HudIconPlan {
    i32 model;
    Fn<ThreadUpdate> update;
    i32 row;  // `LayoutRow::number` in hud_icons.cpp, not an index
    bool tilted;
    const char* name;
};
Instance* HudIcon_BirthForPlayers(const HudIconPlan& plan);  // returns the last icon; null: none was created
void HudIcon_BirthForRace();                                 // call at the start of each race and hub: creates the icons that are needed there

void HudIcon_UpdateSize(Thread* thread);  // sets the large 3D digit to the racer's place
void HudIcon_UpdateCounter(Thread* thread);
bool HudIcon_FruitFlashes(const Driver& racer);
void HudIcon_UpdateReward(Thread* thread);

struct IconRow {  // x and y in the player's view; depth: distance from the camera; scale: 4096 is the model's own size
    i16 x, y, depth, scale;
};
IconRow HudIcon_Row(i32 number);  // `number`: HudIconPlan::row
void HudIcon_Place(Instance& instance, i32 player, const IconRow& row);
void HudIcon_Show(Instance& instance, bool shown);
bool HudIcon_AreShown();  // true while the race or hub shows its display, until the race is over
inline constexpr i32 RewardSpin = 64;
void HudIcon_Spin(Thread* thread, i32 angle);  // `angle`: turn within 1/30 s; 4096 is a full circle
