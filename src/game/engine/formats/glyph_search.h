// Finds a disc's fonts and the order of their letters.
#pragma once
#include "game/engine/formats/level_data.h"

#include <string>

struct GlyphTable {
    static constexpr u8 None = 255;
    static constexpr int Fonts = 3;  // big, small and credits
    u8 icon[Fonts][128];             // None for a letter: the program's own font draws the letter
    i32 group[Fonts];                // id of the icon group with the font's letters
};
extern GlyphTable g_glyphs;  // fonts of the disc that is played

// pack: a driver pack after `IconGate_Pass`; pictures: the file of the shared textures
GlyphTable Glyphs_Find(const LevelData& pack, std::span<const u8> pictures);
std::vector<std::string> Glyphs_Describe(const GlyphTable& table);
