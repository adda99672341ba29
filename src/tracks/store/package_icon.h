// Reads icons from a track's textures.
#pragma once
#include "core/digest.h"
#include "game/engine/formats/icon_format.h"
#include <optional>
#include <vector>

struct IconPicture {
    static constexpr i32 Size = 128;
    i32 width1, height1, width2, height2;  // sizes of the upper and the lower part; 0: there is no such part, or it can't be read
    u16 pixels[Size][Size];                // 16-bit colours of the console; the lower part lies directly below the upper one
};

using VideoMemory = std::vector<u16>;  // VramHeight rows of VramWidth 16-bit words

bool InstalledPackage_ReadIconPicture(const std::string& assets, const std::string& pin, IconPicture& picture);
inline constexpr i32 UpperMapIcon = 3, LowerMapIcon = 4;
bool IconPicture_ReadOne(Bytes vrm, const TextureLayout& icon, IconPicture& picture);  // draws the icon as the picture's upper part; there is no lower part
bool IconPicture_Compose(Bytes lev, Bytes vrm, IconPicture& picture);
std::optional<TextureLayout> Lev_FindIcon(Bytes lev, i32 id);
bool IconPicture_DecodeIcon(const VideoMemory& vram, const TextureLayout& icon, IconPicture& picture, i32 firstRow, i32& width, i32& height);
