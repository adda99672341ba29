// What a level file says about cameras: a flight to the start line, and zones where a camera doesn't just follow the kart.
#pragma once
#include "core/table.h"
#include "game/engine/formats/level_format.h"

struct FlyInPath {
    u32 eyeCount;
    ConsolePtr<SVec3> eyes;
    u32 targetCount;
    ConsolePtr<SVec3> targets;
};

// A level's list of camera zones is a count, followed by the records. A record has a zone, which is the number of a checkpoint, then a rule, which is a
// `CameraMode` (below 0: a variant of it), and then as many bytes as CameraRuleBytes has for the rule.
struct CameraZoneHead {
    i16 zone, rule;
};
inline constexpr i16 NoCameraRule = -1;
inline constexpr auto CameraRuleBytes = Table_Of<i16>({0, NoCameraRule, NoCameraRule, 12, 6, NoCameraRule, NoCameraRule, 6, 12, 16, 6, 12, 20, 16, 12, 0});
inline constexpr i16 CameraRulePath = 9, CameraRulePathWatch = 13;  // the first word of these rules is the index of a checkpoint
