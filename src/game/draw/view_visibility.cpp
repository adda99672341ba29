/*
 * Keeps bit lists of the blocks, nodes and instances that each of up to four views may draw.
 * Vis_TakeMemory reserves the memory, Level_AllocDriverBitLists ties it to a loaded level, and
 * Vis_UpdateViews then refreshes the lists before each picture. A view takes its lists from the
 * ground under its camera, or has all bits set if there are none. `visSource` in the camera
 * remembers which lists the bits came from, so they are unpacked only when the source changes.
 */
#include "game/draw/view_visibility.h"

#include "core/dev_switches.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_setup.h"

#include <algorithm>
#include <cstring>

namespace {
constexpr int Views = 4;
// Rounds up: 32 bits need 1 word, 33 bits need 2.
constexpr u32 wordsFor(u32 bits) { return (bits + 31) / 32; }

template <class Put> void decode(std::span<u8> out, std::span<const u8> in, Put&& put) {
    std::size_t at = 0, from = 0;
    while (from < in.size() && at < out.size()) {
        const int control = i8(in[from++]);
        if (!control) return;
        // The bytes 02 AA BB FE CC 00 give AA BB CC CC CC: 2 plain bytes, then FE = -2, which
        // repeats CC 1 + 2 = 3 times. The count is cut to the room left in `out`, so a run can't
        // write past its end.
        const std::size_t count = std::min<std::size_t>(out.size() - at, std::size_t(control > 0 ? control : 1 - control));
        for (std::size_t i = 0; i < count; ++i, ++at) {
            if (from >= in.size()) return;
            put(out[at], in[from]);
            if (control > 0) ++from;
        }
        if (control < 0) ++from;
    }
}

// Packed data doesn't state its length, so the reader gets everything up to the end of the level
// as its limit. The level's size is in the four bytes before its header.
std::span<const u8> restOfLevel(const LevelHeader* level, const void* from) {
    u32 size;
    std::memcpy(&size, reinterpret_cast<const u8*>(level) - sizeof size, sizeof size);
    const auto* const start = static_cast<const u8*>(from);
    return {start, reinterpret_cast<const u8*>(level) + size};
}

void takeBits(const LevelHeader* level, TaggedConsolePtr source, u32* out, u32 count) {
    const std::span<u8> bytes(reinterpret_cast<u8*>(out), wordsFor(count) * sizeof(u32));
    // The low two bits of the source mark packed data and are no part of the address. Plain data
    // must lie in the level at full length; for packed data only the first 4 bytes are asked for
    // here, and restOfLevel limits the rest.
    const void* const from = Level_Pointer(level, source.raw & ~3u, source.tagged() ? 4 : bytes.size());
    if (!from) return;
    if (source.tagged())
        Rle_Decode(bytes, restOfLevel(level, from));
    else
        std::memcpy(bytes.data(), from, bytes.size());
}

void showAll(const ViewLists& lists, const LevelMesh& mesh, u32 instances) {
    const auto fill = [](u32* bits, u32 count) {
        if (bits) std::fill_n(bits, wordsFor(count), ~0u);
    };
    fill(lists.quadBits, mesh.blockCount);
    fill(lists.nodeBits, mesh.nodeCount);
    fill(lists.instanceBits, instances);
}

void useLists(const LevelHeader* level, const LevelMesh& mesh, RaceCamera& camera, const ViewLists& lists, const LevelVisibility& seen) {
    const auto update = [&](int kind, TaggedConsolePtr source, u32* bits, u32 count) {
        // A source of 0 means that the level has no list of this kind here: the bits stay as they
        // are.
        if (!source.raw || !bits || camera.visSource[kind] == source.raw) return;
        takeBits(level, source, bits, count);
        camera.visSource[kind] = source.raw;
    };
    update(0, seen.quads, lists.quadBits, mesh.blockCount);
    update(1, seen.second, lists.nodeBits, mesh.nodeCount);
}
}  // namespace

void Rle_Decode(std::span<u8> out, std::span<const u8> in) {
    decode(out, in, [](u8& to, u8 from) { to = from; });
}

void Vis_UpdateViews(GameState& game, LevelHeader* level) {
    const LevelMesh* const mesh = level ? Level_Part(level, level->mesh) : nullptr;
    const ViewLists* const lists = mesh ? level->visibility.get() : nullptr;
    for (i32 i = 0; level && i < std::min<i32>(game.playerCount, Views); ++i) {
        RaceCamera& camera = game.cameras[i];
        const LevelVisibility* const seen = lists && camera.ground && Dev_RetailCull() ? Level_Part(level, camera.ground->lists) : nullptr;
        if (seen) {
            useLists(level, *mesh, camera, lists[i], *seen);
        } else {
            if (lists) showAll(lists[i], *mesh, level->instanceCount);
            // The bits no longer match any source. Without this reset, useLists would take a
            // return to the earlier ground for no change and leave all bits set.
            std::fill(std::begin(camera.visSource), std::end(camera.visSource), 0);
        }
        camera.instances.raw = seen && seen->instances ? seen->instances.raw : level->objects.raw;
    }
}

namespace {
struct ViewBlock {
    Ptr<void> data;
    u32 size;
};
// The second index is the kind of list: 0 for quadBits, 1 for nodeBits, 2 for leafLinks, 3 for
// instanceBits. `allViews` holds the ViewLists records that point to them.
ViewBlock blocks[Views][4], allViews;
constexpr int LeafLinks = 2;  // index of the list with LeafLink records; the other lists hold bits

// Returns the address of zeroed bytes, or 0. The memory is kept from level to level.
u32 giveBlock(ViewBlock& block, u32 size) {
    if (block.size < size) {
        if (block.data) PsxSpace_Free(block.data);
        block = {Arena_Alloc(size), size};
        // A size of 0 makes the next call try again, instead of taking the missing block for one
        // that is large enough.
        if (!block.data) block.size = 0;
    } else {
        std::memset(block.data.get(), 0, size);
    }
    return block.data ? PsxSpace_ToConsole(block.data) : 0;
}

// Entry i belongs to node i and holds the address of that node's block field, so the nodes must
// stay in place while the links are in use.
void linkLeaves(const LevelHeader* level, const LevelMesh& mesh, LeafLink* links) {
    CollNode* const nodes = Level_Part(level, mesh.nodes, mesh.nodeCount);
    for (u32 i = 0; nodes && links && i < mesh.nodeCount; ++i) links[i] = {nullptr, &nodes[i].leaf.blocks};
}
}  // namespace

// Takes the large sizes at once, so that giveBlock can later clear and reuse the same addresses
// for each level that fits. A level that needs more still gets a new, larger block.
void Vis_TakeMemory() {
    constexpr u32 LargestLevel = 0x20000, Bits = LargestLevel / 8;  // LargestLevel: memory is taken for this many blocks, nodes or objects
    giveBlock(allViews, Views * sizeof(ViewLists));
    for (auto& view : blocks)
        for (int kind = 0; kind < 4; ++kind) giveBlock(view[kind], kind == LeafLinks ? LargestLevel * u32(sizeof(LeafLink)) : Bits);
}

void Level_AllocDriverBitLists(GameState& game) {
    LevelHeader* const level = game.level;
    const LevelMesh* const mesh = level ? Level_Part(level, level->mesh) : nullptr;
    if (!mesh) return;
    level->visibility.raw = giveBlock(allViews, Views * sizeof(ViewLists));
    ViewLists* const lists = level->visibility;
    if (!lists) return;
    for (int i = 0; i < Views; ++i) {
        const auto need = [&](auto& list, int kind, u32 size) { list.raw = giveBlock(blocks[i][kind], size); };
        need(lists[i].quadBits, 0, wordsFor(mesh->blockCount) * 4 + 4);
        need(lists[i].nodeBits, 1, wordsFor(mesh->nodeCount) * 4 + 4);
        // Links are indexed by node, but the list has room for whichever count is larger, blocks
        // or nodes.
        need(lists[i].leafLinks, LeafLinks, std::max(mesh->blockCount, mesh->nodeCount) * u32(sizeof(LeafLink)) + 4);
        need(lists[i].instanceBits, 3, wordsFor(level->instanceCount) * 4 + 4);
        linkLeaves(level, *mesh, lists[i].leafLinks);
    }
}
