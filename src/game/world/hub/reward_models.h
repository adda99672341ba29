// How the rewards look wherever they turn: in the counters, over the pads of a hub, on the podium.
#pragma once
#include "game/engine/instance.h"

void HudIcon_SetLook(Instance& instance, u32 colour, u32 blend);  // blend: of InstanceFlag; only models with textures shine
void Reward_SetLook(Instance& instance, i32 model);               // its colour and shine
// Rewards that turn in a ring about a place: number n of them.
void Reward_PlaceOnOrbit(Instance* instance, const SVec3& angles, i32 baseAngle, i32 bobAngle, i32 number, const LVec3& centre);
const SVec3& Reward_Light(i32 model);  // the direction of its shine
