// Warnings of the multiworld, and the text that people read who place item boxes.
#pragma once
#include "core/types.h"

#include <array>
#include <string>
#include <string_view>

struct ApHudFacts;

std::array<std::string, 2> Banner_MissingContent(const ApHudFacts& seed);  // its two lines, empty without one
void Banner_DrawWarnings();                                                // of the seed that is loaded
// A seed made by a newer generator: its two lines, and what to do.
void Banner_DrawSeedVersion(std::string_view first, std::string_view second, i32 x, i32 y, i32 step);

struct BoxPlace {
    i32 x, y, z;
};
struct BoxAuthorView {
    i32 level;   // Level
    i32 placed;  // on this level
    i32 mostInSeed;
    i32 selected;  // its number from 0, -1 none
    bool hasLast, moving;
    BoxPlace place;       // of the selected box, or of the one placed last
    const char* message;  // null without one
    i32 messageFrames;    // left to show where the files are
};
void BoxAuthor_Draw(const BoxAuthorView& view);
const char* BoxAuthor_LevelKey(i32 level);  // "?" for a level without boxes
