// Places of item boxes on the disc's tracks and arenas.
#pragma once
#include "game/engine/math_types.h"
#include <vector>

inline constexpr const char *BoxFileName = "ap-box-placements.json", *BoxAuthoringFileName = "ap-box-placements-authoring.json";
inline constexpr std::size_t MostBoxPlacements = 2048;
inline constexpr i32 BoxLevels = 25;  // levels 0 to 24: race tracks and arenas

struct BoxPlacement {
    i16 level = 0;
    SVec3 position{};
    i16 angle = 0;  // 0x1000 is a full turn
};

struct BoxPlacements {
    std::vector<BoxPlacement> all;  // the places from a file or from the author; empty if the program finds the places by itself
    bool isLoaded = false, isExternal = false;
    u32 generation = 0;  // changes when the places may have changed
};
const BoxPlacements& BoxPlacements_Get();
std::vector<BoxPlacement> BoxPlacements_Of(i32 level);     // places in the order of the boxes' numbers
std::vector<BoxPlacement> BoxPlacements_Found(i32 level);  // the places that the program finds by itself, even if there is a file of box places
void ApBoxPlacements_Load(bool ofAuthor);
void BoxPlacements_Set(std::vector<BoxPlacement> all);  // writes no file

// Writes the author's file; false: that has failed. `ApBoxPlacements_ExportSubmissions` writes one file for each level whose places differ from the program's
// own.
bool ApBoxPlacements_WriteAuthoring();
struct BoxExport {
    i32 files = 0;
    bool hasFolder = false, isWhole = false;
};
BoxExport ApBoxPlacements_ExportSubmissions();
