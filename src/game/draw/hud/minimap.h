// The map of the track or hub, with karts and other marks.
#pragma once
#include "core/types.h"

struct GameState;
struct IconColours;
struct LevelHeader;
struct MapRecord;
struct Thread;

// Replaces world x and z by the point of the screen at which the large map shows them in a 4:3 picture.
void Hud_WorldToMinimap(const MapRecord& map, i32& x, i32& z);

struct MapPicture {  // the area in which the map is drawn
    const MapRecord* record;
    i32 x, y, shrink;  // x and y: upper left corner on the screen; shrink: 1 for the large map, 2 for half the size
};
// draws the icon with its middle where the map shows this place of the world
void Minimap_DrawIcon(const MapPicture& map, i32 worldX, i32 worldZ, i32 icon, u32 colour, i32 scale);
void Minimap_DrawIcon(const MapPicture& map, i32 worldX, i32 worldZ, i32 icon, const IconColours& colours, i32 scale);
// `karts`: players' karts or ghosts
void Minimap_DrawMarkedObjects(const MapPicture& map, const Thread* karts);
void Minimap_DrawLinkedPairs(const MapPicture& map, const Thread* weapons);  // marks warp balls and the karts that they chase
void Minimap_Draw(const GameState& game);
void Minimap_Fit(const GameState& game, const LevelHeader& level);  // corrects the level's map record, which not all discs write alike

struct MapPoint {
    i32 x, y;
};
inline constexpr u16 Map_Mirrored = 4;                                            // bit of MapRecord::orientation, whose lower bits are quarter turns
MapPoint Map_PointIn(const MapRecord& map, i32 x, i32 z, i32 width, i32 height);  // `width` and `height`: size of the map picture
