// Warnings about the loaded seed, shown in hubs, and the help for players who place item boxes on a track.
#pragma once
#include "core/types.h"

#include <array>
#include <string>
#include <string_view>

struct ApHudFacts;

std::array<std::string, 2> Banner_MissingContent(const ApHudFacts& seed);  // two lines about tracks that the seed needs and the player lacks, or two empty ones
void Banner_DrawWarnings();  // in a hub, for the loaded seed: the program is too old, tracks are missing, or the box file has too few boxes
// For a seed whose generator is newer than this program: draws a line about the seed, one about the program, and below them the advice to update both.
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
    const char* message;  // answer to the author's last action, such as "SAVED"; null: none
    i32 messageFrames;    // after an export: frames for which the message and a line about the files' folder stay; otherwise 0
};
void BoxAuthor_Draw(const BoxAuthorView& view);
const char* BoxAuthor_LevelKey(i32 level);  // name of the level in box files, such as "CELLAR_WORKS"; "?" for hubs, menus and scenes
