// Where item boxes are on the tracks of the disc if the seed doesn't pick their spots: at places that the program finds by itself, or at those in a file in the
// program's folder.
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
    std::vector<BoxPlacement> all;  // empty without a file of box places: the program then finds the places separately for each level
    bool isLoaded = false, isExternal = false;
    u32 generation = 0;  // changes when the places may have changed
};
const BoxPlacements& BoxPlacements_Get();                  // at the first call, loads the file of box places if there is one
std::vector<BoxPlacement> BoxPlacements_Of(i32 level);     // places on one level, in the order of the boxes' numbers
std::vector<BoxPlacement> BoxPlacements_Found(i32 level);  // the places that the program finds by itself, even if there is a file of box places
void ApBoxPlacements_Load(bool ofAuthor);
void BoxPlacements_Set(std::vector<BoxPlacement> all);  // replaces the places by those that the author has edited; writes no file

// Writes the author's file; false: that has failed. `ApBoxPlacements_ExportSubmissions` writes one file for each level whose places differ from the program's
// own.
bool ApBoxPlacements_WriteAuthoring();
struct BoxExport {
    i32 files = 0;
    bool hasFolder = false, isWhole = false;
};
BoxExport ApBoxPlacements_ExportSubmissions();
