#include "game/draw/super_pads.h"

#include "core/ids/geometry.h"
#include "core/settings.h"
#include "game/draw/level/quad.h"
#include "game/engine/formats/level_format.h"

namespace {
constexpr u16 Cyan = 0x8000;  // mark in a texture's palette word: the renderer draws the texture in cyan

// Returns the same records for writing; null if they don't lie in the level.
TextureLayout* ownRecords(const LevelHeader& level, const TextureLayout* records, std::size_t count) {
    return records ? static_cast<TextureLayout*>(Level_Pointer(&level, PsxSpace_ToConsole(records), count * sizeof *records)) : nullptr;
}

void recolour(const LevelHeader& level, const TextureLayout* texture) {
    constexpr int Records = 4, MostCells = 32;
    TextureLayout* const records = ownRecords(level, texture, Records);
    if (!records) return;
    TextureLayout* const cells = ownRecords(level, Texture_Cells(records), 1);
    for (int i = 0; i < (cells ? Records - 1 : Records); ++i) records[i].palette |= Cyan;
    if (!cells) return;
    const u16 palette = cells->palette;  // The number of cells isn't known, but the cells of a texture share a palette.
    for (int i = 0; i < MostCells && !(palette & Cyan) && ownRecords(level, cells + i, 1) && cells[i].palette == palette; ++i) cells[i].palette |= Cyan;
}
}  // namespace

void Level_RecolourSuperPads(LevelHeader& level) {
    const LevelMesh* const mesh = g_settings.superPadColour ? Level_Part(&level, level.mesh) : nullptr;
    const LevelBlock* const blocks = mesh ? Level_Part(&level, mesh->blocks, mesh->blockCount) : nullptr;
    for (u32 i = 0; blocks && i < mesh->blockCount; ++i) {
        const LevelBlock& block = blocks[i];
        if (!(block.quadFlags & ids::QuadFlag::Trigger) || !(block.terrain & ids::PadByte::SuperTurbo)) continue;
        for (int quad = 0; quad < 4; ++quad) recolour(level, Quad_TextureLayout(block, quad));
        if (TextureLayout* const far = ownRecords(level, Block_FarTexture(block), 1)) far->palette |= Cyan;
    }
}
