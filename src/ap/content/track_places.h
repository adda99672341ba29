// Finds places in a level for objects that the multiworld adds when nobody has given places: on solid ground, away from walls and other objects, and always
// the same ones.
#pragma once
#include "game/engine/formats/level_data.h"

struct LevelPlace {
    SVec3 position;  // on the ground
    i16 angle;       // direction of the track; 0 in arenas
    bool operator==(const LevelPlace& other) const {
        return position.x == other.position.x && position.y == other.position.y && position.z == other.position.z && angle == other.angle;
    }
};
std::vector<LevelPlace> LevelPlaces_AlongTrack(const LevelData& level, int count, int phase = 0);  // evenly spaced; fewer if the track has no space
std::vector<LevelPlace> LevelPlaces_InArena(const LevelData& level, int count);                    // spread over the whole arena
