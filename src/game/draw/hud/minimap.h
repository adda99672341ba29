// The small map of the track with everybody on it, and places on the large maps of the hubs.
#pragma once
#include "core/types.h"

struct GameState;
struct IconColours;
struct MapRecord;
struct Thread;

// World x and z become places on the screen, on the map that a single player or three players have.
void Hud_WorldToMinimap(const MapRecord& map, i32& x, i32& z);

struct MapPicture {  // where the map is drawn
    const MapRecord* record;
    i32 x, y, shrink;  // upper left corner; 1, or 2 for half the size
};
void Minimap_DrawIcon(const MapPicture& map, i32 worldX, i32 worldZ, i32 icon, u32 colour, i32 scale);  // centred on the place
void Minimap_DrawIcon(const MapPicture& map, i32 worldX, i32 worldZ, i32 icon, const IconColours& colours, i32 scale);
void Minimap_DrawMarkedObjects(const MapPicture& map, const Thread* karts);  // the players', and ghosts
void Minimap_DrawLinkedPairs(const MapPicture& map, const Thread* weapons);  // warp balls and whom they go for
void Minimap_Draw(const GameState& game);

struct MapPoint {
    i32 x, y;
};
MapPoint Map_PointIn(const MapRecord& map, i32 x, i32 z, i32 width, i32 height);  // of the world, in a picture of this size
