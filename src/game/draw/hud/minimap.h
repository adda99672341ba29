// The map of the track or hub, with karts and other marks.
#pragma once
#include "core/types.h"

struct GameState;
struct IconColours;
struct MapRecord;
struct Thread;

// Converts world x and z to a position on the screen, for the map of one or three players.
void Hud_WorldToMinimap(const MapRecord& map, i32& x, i32& z);

struct MapPicture {  // the area in which the map is drawn
    const MapRecord* record;
    i32 x, y, shrink;  // upper left corner; shrink: 1, or 2 for half the size
};
void Minimap_DrawIcon(const MapPicture& map, i32 worldX, i32 worldZ, i32 icon, u32 colour, i32 scale);  // centred on the position
void Minimap_DrawIcon(const MapPicture& map, i32 worldX, i32 worldZ, i32 icon, const IconColours& colours, i32 scale);
void Minimap_DrawMarkedObjects(const MapPicture& map, const Thread* karts);  // karts of players, and ghosts
void Minimap_DrawLinkedPairs(const MapPicture& map, const Thread* weapons);  // warp balls and their targets
void Minimap_Draw(const GameState& game);

struct MapPoint {
    i32 x, y;
};
MapPoint Map_PointIn(const MapRecord& map, i32 x, i32 z, i32 width, i32 height);  // converts a world position to one in a map picture of this size
