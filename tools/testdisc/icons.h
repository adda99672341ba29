// Makes the fonts, icons and small animated pictures that levels and driver packs share.
#pragma once
#include "texture_page.h"

struct SharedIcon {
    std::string name;
    int id;  // -1: the icon has no id
    TextureLayout layout;
};
struct SharedIcons {
    std::vector<SharedIcon> icons;
    std::vector<std::vector<int>> groups;  // for each `IconGroup` the indices of its icons in `icons`
    Blob vram;
};
const SharedIcons& Icons_Shared();
const TextureLayout& Icon_Layout(std::string_view name);

// The screen's pixels are nearly twice as high as wide, so the map looks square.
inline constexpr int MapWidth = 112, MapHeight = 64;
struct IconStyle {        // ways to store icons; a player's disc may have any of them
    bool iconsInGroup;    // true: a group contains the pointers to its icons; false: a pointer to their list
    u32 shuffledLetters;  // seed for the order of a font's characters; 0: the usual order
    bool groupsFirst;     // true: the header has the groups first, then their number
    bool otherNumbers;    // true: the groups of tyres and letters have exchanged their ids, and parts of effects are something else
};
extern IconStyle g_iconStyle;

struct MapTextures {
    TextureLayout halves[2];
    std::vector<Blob> images;
};
// Two neighbouring hubs are in video memory together, so some hubs have their textures in a second place.
enum class LevelPlace : u8 { Usual, SecondHub };
MapTextures Icons_Map(const Picture& map, LevelPlace place = LevelPlace::Usual);  // makes the textures of a minimap, which the game draws in two halves
// `map`: null for the empty minimap
At<IconHeader> Icons_Add(Payload& payload, const MapTextures* map = nullptr);
