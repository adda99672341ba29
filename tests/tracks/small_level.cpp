/*
 * Builds the bytes of a tiny level file, and of small image files, in memory for tests. The
 * constructor puts each record at a fixed payload offset and joins the records through link, which
 * stores an offset and remembers the slot that holds it. file() writes the payload and then the
 * list of slots, so a test can change either one first and get a file with just that damage.
 */
#include "tests/tracks/small_level.h"

#include "core/ids/geometry.h"
#include "core/ids/model.h"
#include "game/engine/formats/level_format.h"

#include <algorithm>

SmallLevel::SmallLevel() : payload(Size) {
    put(offsetof(LevelHeader, instanceCount), InstanceCount);
    link(offsetof(LevelHeader, instances), Instances);
    for (u32 i = 0; i < InstanceCount; ++i) link(Instances + i * u32(sizeof(InstanceDef)) + u32(offsetof(InstanceDef, model)), Model);
    put(Model + offsetof(ModelRecord, id), i16(ids::Model::WeaponCrate));

    for (u32 i = 0; i < 8; ++i) put(u32(offsetof(LevelHeader, start) + i * sizeof(StartPosition)), i16(i + 1));

    put(offsetof(LevelHeader, checkpointCount), CheckpointCount);
    link(offsetof(LevelHeader, checkpoints), Checkpoints);
    for (u32 i = 0; i < CheckpointCount; ++i) {
        // With three checkpoints, (i + 2) % 3 is the one before i without going below zero:
        // checkpoint 0 gets next 1 and previous 2, checkpoint 2 gets next 0 and previous 1.
        // Another count would need another formula.
        const u8 next = u8((i + 1) % CheckpointCount), previous = u8((i + 2) % CheckpointCount);
        put(Checkpoints + i * u32(sizeof(Checkpoint)), Checkpoint{{i16(i * 30), i16(i * 40), 0}, 0, next, 255, previous, 255});
    }

    link(offsetof(LevelHeader, lanes), LaneTable);
    link(LaneTable, Lane);
    put(Lane, u16(0xECFD));
    put(Lane + offsetof(NavPath, frameCount), i16(2));

    link(offsetof(LevelHeader, mesh), Mesh);
    put(Mesh, QuadCount);
    put(Mesh + offsetof(LevelMesh, vertexCount), VertexCount);
    link(Mesh + offsetof(LevelMesh, blocks), Quads);
    link(Mesh + offsetof(LevelMesh, vertices), Vertices);
    // A 3 by 3 grid with steps of 100: vertex 5 becomes {200, 0, 100}.
    for (u32 i = 0; i < VertexCount; ++i) put(Vertices + i * u32(sizeof(LevelVertex)), SVec3{i16(i % 3 * 100), 0, i16(i / 3 * 100)});
    // The loop ends where the vertices begin, so the quads must fill that space exactly. They all
    // use the same nine vertices.
    for (u32 quad = Quads; quad < Vertices; quad += u32(sizeof(LevelBlock))) {
        for (u16 i = 0; i < VertexCount; ++i) put(quad + 2u * i, i);
        put(quad + offsetof(LevelBlock, quadFlags), u16(ids::QuadFlag::Floor));
        link(quad + offsetof(LevelBlock, texture), Textures);
    }
    link(Mesh + offsetof(LevelMesh, nodes), Nodes);  // the first node's only child is a leaf with both quads
    put(Mesh + offsetof(LevelMesh, nodeCount), 2u);
    const u32 leaf = Nodes + u32(sizeof(CollNode));
    put(Nodes + offsetof(CollNode, inner.child), u32(0xFFFF4001));
    put(leaf, u16(1));
    put(leaf + offsetof(CollNode, leaf.blocks), QuadCount);
    link(leaf + offsetof(CollNode, leaf.blocks) + offsetof(BlockSpan, first), Quads);
}

void SmallLevel::link(u32 slot, u32 target) {
    put(slot, target);
    links.push_back(slot);
}

// Removes each entry equal to the slot, and does nothing if there is none.
void SmallLevel::unlink(u32 slot) { std::erase(links, slot); }

static void append(std::vector<u8>& file, const void* data, std::size_t size) {
    file.resize(file.size() + size);
    // An empty vector may give a null pointer, which memcpy must not get even for zero bytes.
    if (size) std::memcpy(file.data() + file.size() - size, data, size);
}

// Sizes are taken at the call, so changes to payload and links count. An unchanged level has 13
// links and gives 4 + 1208 + 4 + 52 = 1268 bytes.
std::vector<u8> SmallLevel::file() const {
    std::vector<u8> file;
    const u32 size = u32(payload.size()), mapBytes = u32(links.size() * 4);
    append(file, &size, 4);
    append(file, payload.data(), size);
    append(file, &mapBytes, 4);
    append(file, links.data(), mapBytes);
    return file;
}

std::vector<u8> SmallVrm_Image(u16 x, u16 y, u16 width, u16 height) {
    const VramImage place = {{}, x, y, width, height};
    // Two bytes for each pixel: 4 by 4 gives 32 bytes after the header.
    std::vector<u8> file(sizeof place + 2u * width * height, 0x21);
    std::memcpy(file.data(), &place, sizeof place);
    return file;
}

std::vector<u8> SmallVrm_List(const std::vector<std::vector<u8>>& images) {
    std::vector<u8> file;
    const u32 end = 0;
    append(file, &VramImageList, 4);
    for (const std::vector<u8>& image : images) {
        const u32 size = u32(image.size());
        append(file, &size, 4);
        append(file, image.data(), size);
    }
    // A length of zero ends the list, so no image may be empty.
    append(file, &end, 4);
    return file;
}
