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
    double radius = 60, height = 120;  // of what is touched
    bool platform = false;             // karts stand on it
    int mover = -1;                    // goes by this entry of the mover table
    int whenHit = 0;                   // what a kart does to that mover
    bool followsMover = false;         // and only copies the mover that does
    int size = 4096;                   // 1.0
    double blocks = 0;                 // so far to its left nobody gets through
    int depth = 0;                     // drawn as if it were further away
};
std::vector<LevelObject> LevelObjects_Of(const LevelPlan& plan, const Track& track);
std::vector<Ground::Touchable> LevelObjects_Add(Payload& payload, At<LevelHeader> header, const std::vector<LevelObject>& things);
