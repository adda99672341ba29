// Warnings about the loaded seed, and help for placing item boxes.
#pragma once
#include "core/types.h"

#include <array>
#include <string>
#include <string_view>

struct ApHudFacts;

std::array<std::string, 2> Banner_MissingContent(const ApHudFacts& seed);  // two empty lines: nothing is missing
void Banner_DrawWarnings();
// Warns that the seed comes from a newer generator than this program knows. `first` and `second`: the upper two of three lines.
void Banner_DrawSeedVersion(std::string_view first, std::string_view second, i32 x, i32 y, i32 step);

struct BoxPlace {
    i32 x, y, z;
};
struct BoxAuthorView {
    i32 level;   // value of ids::Level
    i32 placed;  // number of boxes placed on this level
    i32 mostInSeed;
    i32 selected;  // index of the selected box; -1: none
    bool hasLast, moving;
    BoxPlace place;       // position of the selected box, or of the last placed box
    const char* message;  // answer to the last save or export, such as "SAVED"; null: none
    i32 messageFrames;    // frames for which a message about exported files stays; 0 for other messages
};
void BoxAuthor_Draw(const BoxAuthorView& view);
const char* BoxAuthor_LevelKey(i32 level);  // name of the level in box files, such as "CELLAR_WORKS"; "?" for hubs, menus and scenes
