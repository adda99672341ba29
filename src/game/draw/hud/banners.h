// Warnings of the multiworld, and the display for authors of item boxes.
#pragma once
#include "core/types.h"

#include <array>
#include <string>
#include <string_view>

struct ApHudFacts;

std::array<std::string, 2> Banner_MissingContent(const ApHudFacts& seed);  // two lines, empty without a warning
void Banner_DrawWarnings();                                                // for the seed that is loaded
// For a seed made by a newer generator: draws the two lines, and below them advice for the player.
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
    BoxPlace place;       // position of the selected box, or of the last box that was placed
    const char* message;  // null without a message
    i32 messageFrames;    // above 0 after an export: another line says where the files are
};
void BoxAuthor_Draw(const BoxAuthorView& view);
const char* BoxAuthor_LevelKey(i32 level);  // "?" for hubs, menus and scenes
