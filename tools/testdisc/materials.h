// The colour themes of levels, and their textures.
#pragma once
#include "icons.h"
#include <array>

enum class Material : u8 { Road, RoadLine, RoadEdge, Kerb, Verge, Wild, Rock, Barrier, Finish, WallFoot, Water, TurboPad, SuperPad, Planks, Tiles, Count };

struct Theme {
    Colour road, line, verge, wild, rock;  // `verge`: ground beside the road; `wild`: ground farther away
    Colour kerb[2], barrier[2];
    Colour skyTop, skyMiddle, skyLow;
    Colour sun = rgb(0xFFF4E0), shade = rgb(0x8890B0);  // light on ground that faces the sun, and on ground that doesn't
    Colour water[2] = {rgb(0x1858A0), rgb(0x70C8E8)};   // deep water, and waves
    bool stars = false;
};
extern const Theme Meadow, Desert, Snow, Night, Temple, Harbour, Works, Grotto, Dusk;
extern const Theme Coast, Sewer, Canal, Autumn, Jungle, Bones, Polar, Floodlit, Clouds, Lava, Copper, Alien;

struct LevelTextures {
    static constexpr std::size_t WaterFrames = 3;
    std::array<TextureLayout, std::size_t(Material::Count)> layouts;
    std::array<TextureLayout, WaterFrames> water;  // pictures of moving water; the first is also in `layouts`
    std::vector<Blob> images;
};
const LevelTextures& Materials_Make(const Theme& theme, LevelPlace place);
Picture Material_Paint(Material material, const Theme& theme, int frame = 0);
