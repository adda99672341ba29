// Finds free places on the ground of a level, for objects that are added to the level. The same arguments always give the same places.
#pragma once
#include "game/engine/formats/level_data.h"

struct LevelPlace {
    SVec3 position;  // on the ground
    i16 angle;       // direction of the track, with 4096 for a full turn; 0 in arenas
    bool operator==(const LevelPlace& other) const {
        return position.x == other.position.x && position.y == other.position.y && position.z == other.position.z && angle == other.angle;
    }
};
// May return fewer than `count` places. phase: shift along the track, in 1/24 of the distance between two places
std::vector<LevelPlace> LevelPlaces_AlongTrack(const LevelData& level, int count, int phase = 0);
std::vector<LevelPlace> LevelPlaces_InArena(const LevelData& level, int count);
