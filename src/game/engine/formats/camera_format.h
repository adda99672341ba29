// Cameras in a level file: a flight to the start line, and zones with a camera rule.
#pragma once
#include "core/table.h"
#include "game/engine/formats/level_format.h"

struct FlyInPath {
    u32 eyeCount;
    ConsolePtr<SVec3> eyes;
    u32 targetCount;
    ConsolePtr<SVec3> targets;
};

// zone: number of a checkpoint; rule: a `CameraMode`, below 0 a variant of it. CameraRuleBytes has the number of bytes that follow.
struct CameraZoneHead {
    i16 zone, rule;
};
inline constexpr i16 NoCameraRule = -1;
inline constexpr auto CameraRuleBytes = Table_Of<i16>({0, NoCameraRule, NoCameraRule, 12, 6, NoCameraRule, NoCameraRule, 6, 12, 16, 6, 12, 20, 16, 12, 0});
inline constexpr i16 CameraRulePath = 9, CameraRulePathWatch = 13;  // the first word of these rules is the index of a checkpoint
