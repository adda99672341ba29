// Finds out whether a font of the disc has the printable characters in their usual order, by comparing its icons with the program's own letters.
// Any other order can't be guessed: N and H are too much alike.
#pragma once
#include "game/engine/formats/level_data.h"

#include <string>

struct GlyphTable {
    static constexpr u8 None = 255;
    static constexpr int Fonts = 3;  // big, small and credits: the icon groups from ids::IconGroup::FontBig on
    u8 icon[Fonts][128];             // icon of each character; None: the program's own letter is drawn
};
extern GlyphTable g_glyphs;  // fonts of the disc that is played

// pack: a driver pack that has passed IconGate_Pass; pictures: the file of the shared textures.
GlyphTable Glyphs_Find(const LevelData& pack, std::span<const u8> pictures);
std::vector<std::string> Glyphs_Describe(const GlyphTable& table);
