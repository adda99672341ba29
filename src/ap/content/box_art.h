// The picture of the multiworld's item boxes: wooden crates with the letters AP.
#pragma once
#include "core/types.h"
#include <array>

namespace BoxArt {
inline constexpr int Border = 16, Face = 64;           // side lengths in texels; the face lies to the right of the border
inline constexpr int TileWidth = 80, TileHeight = 64;  // one colour's tile: border and face side by side
inline constexpr int Colours = 5, Columns = 3;         // Colours: one for each BoxColour; Columns: tiles in a row
inline constexpr int Width = Columns * TileWidth, Height = 2 * TileHeight;
}  // namespace BoxArt

using BoxPicture = std::array<u16, std::size_t(BoxArt::Width) * BoxArt::Height>;  // texels in the format of the console's video memory
void BoxArt_Paint(BoxPicture& out);
