// The objects of a level: crates and letters on the road, scenery beside it.
#pragma once
#include "track.h"
#include <string>

struct LevelObject {
    std::string name;
    int modelId;
    Scenery scenery = Scenery::Count;  // for objects without a model id
    Vec at;
    double yaw = 0;
    bool touchable = false;
    double radius = 60, height = 120;  // size of the part that karts touch
    bool platform = false;             // karts stand on it
    int mover = -1;                    // entry of the mover table that moves it, -1 none
    int whenHit = 0;                   // what a kart does to the mover by a hit
    bool followsMover = false;         // copies another object's mover
    int size = 4096;                   // 4096: the model's own size
    double blocks = 0;                 // width to its left that karts can't pass
    int depth = 0;                     // drawn as if it were further away
};
std::vector<LevelObject> LevelObjects_Of(const LevelPlan& plan, const Track& track);
std::vector<Ground::Touchable> LevelObjects_Add(Payload& payload, At<LevelHeader> header, const std::vector<LevelObject>& things);
