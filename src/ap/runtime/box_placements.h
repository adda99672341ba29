// Where item boxes stand on the tracks of the disc: places that the program finds by itself, or those of a file beside it. Box authors write that file.
#pragma once
#include "game/engine/math_types.h"
#include <vector>

inline constexpr const char *BoxFileName = "ap-box-placements.json", *BoxAuthoringFileName = "ap-box-placements-authoring.json";
inline constexpr std::size_t MostBoxPlacements = 2048;
inline constexpr i32 BoxLevels = 25;  // race tracks and arenas

struct BoxPlacement {
    i16 level = 0;
    SVec3 position{};
    i16 angle = 0;  // 0x1000 a turn
};

struct BoxPlacements {
    std::vector<BoxPlacement> all;  // of an external file only: the program's own are found level by level
    bool isLoaded = false, isExternal = false;
    u32 generation = 0;  // another number: the places may have changed
};
const BoxPlacements& BoxPlacements_Get();                  // loaded when nobody did it yet
std::vector<BoxPlacement> BoxPlacements_Of(i32 level);     // in their order, which numbers them
std::vector<BoxPlacement> BoxPlacements_Found(i32 level);  // the program's own, whatever the file says
void ApBoxPlacements_Load(bool ofAuthor);
void BoxPlacements_Set(std::vector<BoxPlacement> all);  // the author has changed them

// The author's file, and one file for each track that differs from the program's own places.
bool ApBoxPlacements_WriteAuthoring();
struct BoxExport {
    i32 files = 0;
    bool hasFolder = false, isWhole = false;
};
BoxExport ApBoxPlacements_ExportSubmissions();
