// Places a level's objects and scenery, and writes them to the level's file.
#pragma once
#include "track.h"
#include <string>

struct LevelObject {
    std::string name;
    int modelId;
    Scenery scenery = Scenery::Count;  // gives the object its model; `Count`: the model is that of `modelId`
    Vec at;
    double yaw = 0;
    bool touchable = false;
    double radius = 60, height = 120;  // size of the part that karts touch; `height` counts upwards and downwards from `at`
    bool platform = false;             // true: karts can stand on the object; works only for touchable movers
    int mover = -1;                    // entry of the mover table that moves the object; -1: none
    int whenHit = 0;                   // `MoverEffectKind`: what the object does when a kart touches it
    bool followsMover = false;         // moves along with the object that has the same mover
    int size = 4096;                   // 4096: the model's own size
    double blocks = 0;                 // width of an unseen barrier to the object's left; 0: none
    int depth = 0;                     // above 0: drawn earlier, as if farther away
    bool floats = false;               // partly under the water of a pool, which is at height 0
};
std::vector<LevelObject> LevelObjects_Of(const LevelPlan& plan, const Track& track);
std::vector<Ground::Touchable> LevelObjects_Add(Payload& payload, At<LevelHeader> header, const std::vector<LevelObject>& things);
