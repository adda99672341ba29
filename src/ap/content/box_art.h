// The picture of item boxes: a crate with the letters AP in five colours. Wood and planks are those of the disc's own crates, where these have the usual
// textures.
#pragma once
#include "core/types.h"
#include <array>

namespace BoxArt {
inline constexpr int Border = 16, Face = 64;           // sides of the frame's texture and of the face, which lies to the right of it
inline constexpr int TileWidth = 80, TileHeight = 64;  // room of one colour
inline constexpr int Colours = 5, Columns = 3;         // plain, progression, useful, filler, trap; three tiles side by side
inline constexpr int Width = Columns * TileWidth, Height = 2 * TileHeight;
}  // namespace BoxArt

using BoxPicture = std::array<u16, std::size_t(BoxArt::Width) * BoxArt::Height>;  // as the console's video memory has them
void BoxArt_Paint(BoxPicture& out);
