#include "game/draw/super_pads.h"

#include "core/ids/geometry.h"
#include "core/settings.h"
#include "game/draw/level/quad.h"
#include "game/draw/level_format.h"

namespace {
constexpr u16 Cyan = 0x8000;  // of a palette's place

void recolour(TextureLayout* records) {
    constexpr int Records = 4, MostCells = 32;
    if (!records) return;
    TextureLayout* const cells = const_cast<TextureLayout*>(Texture_Cells(records));
    for (int i = 0; i < (cells ? Records - 1 : Records); ++i) records[i].palette |= Cyan;
    if (!cells) return;
    const u16 palette = cells->palette;  // how many cells there are nobody tells; those of a texture share its palette
    for (int i = 0; i < MostCells && cells[i].palette == palette && !(palette & Cyan); ++i) cells[i].palette |= Cyan;
}
}  // namespace

void Level_RecolourSuperPads(LevelHeader& level) {
    if (!g_settings.superPadColour || !level.mesh) return;
    const LevelMesh& mesh = *level.mesh;
    for (u32 i = 0; i < mesh.blockCount; ++i) {
        const LevelBlock& block = mesh.blocks[i];
        if (!(block.quadFlags & ids::QuadFlag::Trigger) || !(block.terrain & ids::PadByte::SuperTurbo)) continue;
        for (int quad = 0; quad < 4; ++quad) recolour(const_cast<TextureLayout*>(Quad_TextureLayout(block, quad)));
        if (TextureLayout* const far = const_cast<TextureLayout*>(Block_FarTexture(block))) far->palette |= Cyan;
    }
}
