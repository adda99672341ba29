// How rewards look in counters, over pads and on the podium.
#pragma once
#include "core/table.h"
#include "game/engine/instance.h"

// Colours of tokens and gems: red, green, blue, yellow, purple.
inline constexpr auto RewardColours = Table_Of<u32>({0x0FF20200, 0x020FF200, 0x02020FF0, 0x0FFFF000, 0x0A020FF0});
inline constexpr auto RelicColours = Table_Of<u32>({0x060A5FF0, 0x0FFC6290, 0x0EBEBF50});  // sapphire, gold, platinum

// blend: bits of InstanceFlag::BlendMask. A model without textures keeps its own colours and doesn't shine
void HudIcon_SetLook(Instance& instance, u32 colour, u32 blend);
void Reward_SetLook(Instance& instance, i32 model);
u32 Token_ColourOf(i32 level);
// number: the reward's place on the ring, 0 to 2; baseAngle: how far the ring has turned; bobAngle: lifts and lowers the reward.
void Reward_PlaceOnOrbit(Instance* instance, const SVec3& angles, i32 baseAngle, i32 bobAngle, i32 number, const LVec3& centre);
const SVec3& Reward_Light(i32 model);  // direction of the light for the reward's shine
