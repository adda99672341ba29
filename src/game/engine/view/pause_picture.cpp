// Turns the shown picture into a texture of 16 greys, the background of the pause menu.
#include "game/engine/game_globals.h"
#include "game/engine/view/frame_submit.h"
#include "psx/gpu/draw_library.h"
#include "psx/gpu/gpu_state.h"
#include "renderer/draw.h"
#include "renderer/renderer.h"
#include "renderer/vram.h"

#include <memory>

namespace {
constexpr u32 TakenBytes = 51200;  // taken from the packet memory of each frame buffer, for the textures that the grey picture replaces
constexpr int TextureX = 512, BlockWidth = 64, BlockHeight = 256;
constexpr int PictureWidth = 512, PictureHeight = 216, PaletteRow = 255;
static_assert(BlockWidth * BlockHeight * 2 <= TakenBytes);

u8* takeFromTop(PrimArena& arena) {
    arena.end = arena.end - TakenBytes / 4;
    arena.limit = arena.limit - TakenBytes / 4;
    return arena.end.as<u8>();
}

u16 shadesOf(const u16* pixel) {  // the upper four bits of green, for four pixels
    u32 word = 0;
    for (int i = 0; i < 4; ++i) word |= u32(pixel[i] >> 6 & 15) << 4 * i;
    return u16(word);
}
}  // namespace

void Gpu_SnapshotScreenToTexture(GameState& game) {
    for (int i = 0; i < 2; ++i) {
        u8* const block = takeFromTop(game.displayBuffers[i].primitives);
        Globals().pauseBlocks[i] = block;
        Vram_ReadRect(reinterpret_cast<u16*>(block), TextureX + i * BlockWidth, 0, BlockWidth, BlockHeight);
    }
    Gpu_DrawSync();
    const i16(&shown)[4] = g_gpuState.display.display;
    const auto pixels = std::make_unique<u16[]>(PictureWidth * PictureHeight);
    Vram_ReadRect(pixels.get(), shown[0], shown[1], PictureWidth, PictureHeight);
    for (int i = 0; i < PictureWidth * PictureHeight / 4; ++i) pixels[std::size_t(i)] = shadesOf(&pixels[std::size_t(i) * 4]);
    Vram_LoadImage({TextureX, 0, PictureWidth / 4, PictureHeight}, pixels.get());

    u16 greys[16];
    for (u32 i = 0; i < 16; ++i) greys[i] = u16(i * 2 * 0x421 | (i ? 0 : 0x8000));  // the GPU doesn't draw a texture's colour 0, so black needs the upper bit
    Vram_LoadImage({TextureX, PaletteRow, 16, 1}, greys);
}
