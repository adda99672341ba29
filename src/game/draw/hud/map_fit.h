// Finds out how the picture of a level's map lies on the level: discs may differ in the record that says so.
#pragma once
#include "game/engine/formats/level_format.h"

#include <span>
#include <vector>

struct MapInk {  // which points of the picture are drawn
    i32 width = 0, height = 0;
    std::vector<bool> points = {};
    bool at(i32 x, i32 y) const { return x >= 0 && y >= 0 && x < width && y < height && points[std::size_t(y * width + x)]; }
};

std::vector<SVec3> Map_PlacesOfHub(std::span<const InstanceDef> objects);  // where the hub's warp pads and boss doors are

// Changes the record so that `Map_PointIn` puts the places, which lie along the whole track, on the picture's lines. A record that already does so stays as
// it is, and so does one for which nothing better is found.
void Map_FitTrack(MapRecord& map, const MapInk& ink, std::span<const SVec3> places);
void Map_FitHub(MapRecord& map, const MapInk& ink, std::span<const SVec3> places, i32 hub);  // the same for a hub: its map shows the floor, with margins
