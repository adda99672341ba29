// Turns the shown picture into a texture of 16 greys, the background of the pause menu.
#include "game/engine/game_globals.h"
#include "game/engine/mempack.h"
#include "game/engine/view/frame_submit.h"
#include "psx/gpu/draw_library.h"
#include "psx/gpu/gpu_state.h"
#include "renderer/draw.h"
#include "renderer/renderer.h"
#include "renderer/vram.h"

#include <memory>

namespace {
constexpr int TextureX = 512, BlockWidth = 64, BlockHeight = 256;
constexpr int PictureWidth = 512, PictureHeight = 216, PaletteRow = 255;

u16 shadesOf(const u16* pixel) {  // the upper four bits of green, for four pixels
    u32 word = 0;
    for (int i = 0; i < 4; ++i) word |= u32(pixel[i] >> 6 & 15) << 4 * i;
    return u16(word);
}
}  // namespace

void PausePicture_SetUp() {
    for (Ptr<u8>& block : Globals().pauseBlocks) block = static_cast<u8*>(AllocMem(BlockWidth * BlockHeight * 2));
}

void Gpu_SnapshotScreenToTexture() {
    for (int i = 0; i < 2; ++i) Vram_ReadRect(Globals().pauseBlocks[i].as<u16>(), TextureX + i * BlockWidth, 0, BlockWidth, BlockHeight);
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
