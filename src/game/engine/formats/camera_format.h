// What a level tells about its cameras.
#pragma once
#include "core/table.h"
#include "game/engine/formats/level_format.h"

struct FlyInPath {
    u32 eyeCount;
    ConsolePtr<SVec3> eyes;
    u32 targetCount;
    ConsolePtr<SVec3> targets;
};

// {count, records}. A record is its zone, its rule (below 0: the other way round) and as many words as the rule has.
struct CameraZoneHead {
    i16 zone, rule;
};
inline constexpr i16 NoCameraRule = -1;
inline constexpr auto CameraRuleBytes = Table_Of<i16>({0, NoCameraRule, NoCameraRule, 12, 6, NoCameraRule, NoCameraRule, 6, 12, 16, 6, 12, 20, 16, 12, 0});
inline constexpr i16 CameraRulePath = 9, CameraRulePathWatch = 13;  // their first word is a checkpoint
