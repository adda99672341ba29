// The objects of a level: crates and letters on the road, scenery beside it.
#pragma once
#include "track.h"
#include <string>

struct LevelObject {
    std::string name;
    int modelId;
    Scenery scenery = Scenery::Count;  // when it has no id
    Vec at;
    double yaw = 0;
    bool touchable = false;
};
inline constexpr Vec SavePlace{-4600, 0, 1000};  // in the hubs
std::vector<LevelObject> LevelObjects_Of(const LevelPlan& plan, const Track& track);
std::vector<Ground::Touchable> LevelObjects_Add(Payload& payload, At<LevelHeader> header, const std::vector<LevelObject>& things);
