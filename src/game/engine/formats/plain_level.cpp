/*
 * Builds a minimal level in one allocated block: a flat square whose collision tree of two nodes
 * leads to a single block that isn't solid.
 */
#include "game/engine/formats/plain_level.h"

#include "core/ids/geometry.h"
#include "game/engine/mempack.h"

#include <algorithm>

namespace {
struct PlainLevel {
    u32 length;  // length of the level that follows; `Level_Pointer` reads this word
    LevelHeader header;
    LevelMesh mesh;
    LevelVertex vertices[4];
    LevelBlock block;
    CollNode nodes[2];
};
}  // namespace

LevelHeader* PlainLevel_Make() {
    constexpr i16 Far = 8192;
    constexpr u16 FirstLeaf = 0x4001, NoChild = 0xFFFF, Leaf = 1;
    // The pointers set below lead back into this same block, so its bytes can't simply be copied
    // elsewhere.
    auto* const level = static_cast<PlainLevel*>(AllocMem(sizeof(PlainLevel)));
    *level = {};
    level->length = sizeof *level - offsetof(PlainLevel, header);
    level->header.mesh = &level->mesh;
    level->mesh.blockCount = 1;
    level->mesh.blocks = &level->block;
    level->mesh.vertexCount = u32(std::size(level->vertices));
    level->mesh.vertices = level->vertices;
    level->mesh.nodeCount = u32(std::size(level->nodes));
    level->mesh.nodes = level->nodes;
    // Bit 0 of i picks the side in x and bit 1 the side in z: i = 1 gives (8192, 0, -8192).
    for (int i = 0; i < 4; ++i) level->vertices[i].position = {i16(i & 1 ? Far : -Far), 0, i16(i & 2 ? Far : -Far)};
    level->block.quadFlags = ids::QuadFlag::NotSolid;
    for (CollNode& node : level->nodes) node.boxMin = {-Far, -Far, -Far}, node.boxMax = {Far, Far, Far};
    // The low part of 0x4001 is 1, the index of the leaf in nodes.
    level->nodes[0].inner.child[0] = FirstLeaf;
    level->nodes[0].inner.child[1] = NoChild;
    level->nodes[1].flags = Leaf;
    level->nodes[1].leaf.blocks = {1, &level->block};
    return &level->header;
}
