/*
 * Appends a table with commas between the columns: a line about the level, a line of headings,
 * then a row for each block of the mesh. A row holds the block's numbers, followed by four columns
 * for the far texture and four for each other texture. Nothing is written unless the environment
 * variable names a file that opens.
 */
#include "game/draw/quad_dump.h"

#include "game/engine/formats/icon_format.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/game_globals.h"
#include "game/engine/mempack.h"
#include "platform/plat.h"

#include <cstdio>
#include <cstdlib>

namespace {
void writeTexture(std::FILE* file, TaggedConsolePtr reference) {
    const TextureLayout* texture = static_cast<const TextureLayout*>(reference.get());
    int frames = 0;
    // A tagged reference leads to an animation record instead of a picture. The palette and page
    // then come from its first picture; a plain texture keeps the frame count 0.
    if (texture && reference.tagged()) {
        const auto& animation = *static_cast<const AnimatedTexture*>(reference.get());
        frames = animation.frameCount;
        texture = *reinterpret_cast<const ConsolePtr<TextureLayout>*>(&animation + 1);  // the address of the first picture follows the record
    }
    // A missing texture still fills four columns, so that the later ones stay under their
    // headings.
    if (texture)
        std::fprintf(file, ",%x,%d,%u,%u", reference.raw, frames, texture->palette, texture->page);
    else
        std::fputs(",0,0,0,0", file);
}

void writeBlock(std::FILE* file, u32 index, const LevelBlock& block) {
    const SVec3 &low = block.boxMin, &high = block.boxMax;
    std::fprintf(file, "%d,%u,%u,%u,%d,%d,%d,%d,%d,%d", Game().levelId, index, block.quadFlags, block.terrain, low.x, low.y, low.z, high.x, high.y, high.z);
    writeTexture(file, {block.farTexture.raw});
    for (const TaggedConsolePtr& texture : block.texture) writeTexture(file, texture);
    std::fputc('\n', file);
}
}  // namespace

void DevDump_QuadTable(const LevelMesh& mesh) {
    const char* const path = std::getenv("VEK_DEV_QUAD_DUMP");
    std::FILE* const file = path ? Plat_Open(path, "a") : nullptr;
    if (!file) return;
    // The file grows with each call, so this line shows where the next level begins.
    std::fprintf(file, "# level %d, %d bytes free in the level pack\n", Game().levelId, MemPack_FreeBytes());
    std::fputs("level,quad,flags,terrain,minx,miny,minz,maxx,maxy,maxz,low,lowFrames,lowClut,lowTpage", file);
    for (int k = 0; k < 4; ++k) std::fprintf(file, ",mid%d,mid%dFrames,mid%dClut,mid%dTpage", k, k, k, k);
    std::fputc('\n', file);
    for (u32 i = 0; i < mesh.blockCount; ++i) writeBlock(file, i, mesh.blocks[i]);
    std::fclose(file);
}
