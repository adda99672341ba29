// Places for what the multiworld puts into a level, where nobody tells them: found in the level itself, on solid ground, clear of walls and of whatever
// stands there already, and the same every time.
#pragma once
#include "game/engine/formats/level_data.h"

struct LevelPlace {
    SVec3 position;  // on the ground
    i16 angle;       // along the track
    bool operator==(const LevelPlace& other) const {
        return position.x == other.position.x && position.y == other.position.y && position.z == other.position.z && angle == other.angle;
    }
};
std::vector<LevelPlace> LevelPlaces_AlongTrack(const LevelData& level, int count, int phase = 0);  // evenly; fewer where there is no room
std::vector<LevelPlace> LevelPlaces_InArena(const LevelData& level, int count);                    // spread over the field
