// The picture of item boxes: a crate with the letters AP in five colours. Wood and planks come from the disc's own crates if these have the usual
// textures.
#pragma once
#include "core/types.h"
#include <array>

namespace BoxArt {
inline constexpr int Border = 16, Face = 64;           // side lengths of the frame's texture and of the face; the face lies to the right of the frame
inline constexpr int TileWidth = 80, TileHeight = 64;  // size of one colour's tile
inline constexpr int Colours = 5, Columns = 3;         // colours: plain, progression, useful, filler, trap; three tiles in a row
inline constexpr int Width = Columns * TileWidth, Height = 2 * TileHeight;
}  // namespace BoxArt

using BoxPicture = std::array<u16, std::size_t(BoxArt::Width) * BoxArt::Height>;  // texels in the format of the console's video memory
void BoxArt_Paint(BoxPicture& out);
