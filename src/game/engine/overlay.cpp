/*
 * Gives each kind of level fresh data when it is selected, by restoring its fixed block from a
 * saved image.
 */
#include "game/engine/overlay.h"

#include "core/ids/game_mode.h"
#include "game/engine/game_globals.h"

#include <cstring>

using namespace ids;

namespace {
template <fixed_blocks::Id Block> void restoreFirstImage() {  // sets the data back to their state at the first call
    constexpr u32 Size = fixed_blocks::Placed.block[Block].size;
    using Data = u8[Size];
    // Each block has its own image and flag. The first call only saves, so it must come before
    // anything changes the block.
    static Data firstImage;
    static bool taken;
    Data& data = FixedBlock_As<Data, Block>();
    if (!taken)
        std::memcpy(firstImage, data, Size);
    else
        std::memcpy(data, firstImage, Size);
    taken = true;
}
// The position in this table is the overlay index.
constexpr void (*Resets[])() = {restoreFirstImage<fixed_blocks::Menu>, restoreFirstImage<fixed_blocks::Drops>, restoreFirstImage<fixed_blocks::Hub>,
                                Overlay3_Reset};
}  // namespace

void Overlay3_Reset() { restoreFirstImage<fixed_blocks::Scene>(); }

void Overlay_Select(i32 index) {
    GameState& game = Game();
    // Selecting the same kind again keeps its data; Overlay3_Reset restores the scene block
    // regardless.
    if (index == game.overlayIndex) return;
    Resets[index]();
    game.overlayIndex = u8(index);
    Globals().loaderBusy = 0;
}
