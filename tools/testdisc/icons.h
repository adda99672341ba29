// Fonts, icons and small animated pictures that every level and every driver pack refers to. They lie in the shared image.
#pragma once
#include "texture_page.h"

struct SharedIcon {
    std::string name;
    int id;  // -1: the icon is found by its name or its group
    TextureLayout layout;
};
struct SharedIcons {
    std::vector<SharedIcon> icons;
    std::vector<std::vector<int>> groups;  // indices in `icons`
    Blob vram;
};
const SharedIcons& Icons_Shared();
const TextureLayout& Icon_Layout(std::string_view name);

// The minimap in its two halves. A level's minimap replaces the empty one of the shared image. Two of the five hubs have theirs beside that place,
// because two neighbouring hubs are in the video memory at the same time.
// The screen's pixels are nearly twice as high as wide, so the map looks square.
inline constexpr int MapWidth = 112, MapHeight = 64;
struct IconStyle {        // ways to store icons; nobody knows which a player's disc has
    bool iconsInGroup;    // true: the icons have no table of their own
    u32 shuffledLetters;  // 0: the fonts have the characters in their order
    bool groupsFirst;     // true: the header has the groups first, then their number
};
extern IconStyle g_iconStyle;

struct MapTextures {
    TextureLayout halves[2];
    std::vector<Blob> images;
};
enum class LevelPlace : u8 { Usual, SecondHub };
MapTextures Icons_Map(const Picture& map, LevelPlace place = LevelPlace::Usual);
At<IconHeader> Icons_Add(Payload& payload, const MapTextures* map = nullptr);  // map: null for a level without one
