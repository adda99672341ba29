// Fonts, icons and small animated pictures that every level and every driver pack refers to. They lie in the shared image.
#pragma once
#include "texture_page.h"

struct SharedIcon {
    std::string name;
    int id;  // -1: only in groups
    TextureLayout layout;
};
struct SharedIcons {
    std::vector<SharedIcon> icons;
    std::vector<std::vector<int>> groups;  // places in `icons`
    Blob vram;
};
const SharedIcons& Icons_Shared();
const TextureLayout& Icon_Layout(std::string_view name);
At<IconHeader> Icons_Add(Payload& payload);

// The minimap in its two halves. Each level puts its own into the place where the shared image has an empty one, with the same layouts.
// The screen's pixels are nearly twice as high as wide, so this is a square.
inline constexpr int MapWidth = 112, MapHeight = 64;
struct MapTextures {
    TextureLayout halves[2];
    std::vector<Blob> images;
};
MapTextures Icons_Map(const Picture& map);
