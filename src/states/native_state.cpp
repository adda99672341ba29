/*
 * Packs the state of the sound processor, the pads and the video memory into one block and
 * restores it. The block starts with a `Head` that lists tag, offset and length of each part;
 * `Chunks` links a tag to its size and its two functions. Capturing follows the order of that
 * table, while restoring follows the list in the block and checks every entry before it changes
 * anything.
 */
#include "states/native_state.h"

#include "psx/gpu/gpu_state.h"
#include "psx/pad/pad_port.h"
#include "psx/spu/spu.h"
#include "psx/spu/spu_snapshot.h"
#include "renderer/vram.h"

#include <cstring>
#include <vector>

namespace {
// The first character goes into the lowest byte, so "GPU " gives 0x20555047. A tag needs exactly
// four characters, hence the space.
constexpr u32 tagOf(const char (&text)[5]) { return u32(text[0]) | u32(text[1]) << 8 | u32(text[2]) << 16 | u32(text[3]) << 24; }
constexpr u32 Version = 1, MostRegions = 3;

struct Region {
    u32 tag, offset, length;
};
struct Head {
    u32 magic, version, length, count;
    Region regions[MostRegions];
};
// The head is copied as raw bytes, so padding would change the format: 16 bytes and three regions
// of 12.
static_assert(sizeof(Head) == 52);

SpuSnapshot& soundSnapshot() {  // a copy, since the image may hold this state at an unaligned address
    static SpuSnapshot snapshot;
    return snapshot;
}
bool captureSound(std::span<u8> out) {
    SpuSnapshot& snapshot = soundSnapshot();
    Spu_SnapshotState(&snapshot);
    std::memcpy(out.data(), &snapshot, sizeof snapshot);
    return true;
}
bool restoreSound(Bytes data) {
    SpuSnapshot& snapshot = soundSnapshot();
    std::memcpy(&snapshot, data.data(), sizeof snapshot);
    return Spu_RestoreState(&snapshot, sizeof snapshot);
}
bool capturePads(std::span<u8> out) {
    PadSnapshot snapshot;
    Pad_Snapshot(snapshot);
    std::memcpy(out.data(), &snapshot, sizeof snapshot);
    return true;
}
bool captureVideo(std::span<u8> out) { return VramState_Write(out.data(), u32(out.size())); }
bool restoreVideo(Bytes data) { return VramState_Read(data.data(), u32(data.size())); }

struct Chunk {
    u32 tag, length;
    bool (*capture)(std::span<u8> out);
    bool (*restore)(Bytes data);
};
// The order decides the offsets of a captured block; the sound starts at 52. `NativeState_Capture`
// reads MostRegions entries, so the two must change together.
constexpr Chunk Chunks[] = {
    {tagOf("AUDO"), sizeof(SpuSnapshot), captureSound, restoreSound},
    {tagOf("INPT"), PadSnapshotSize, capturePads, Pad_RestoreSnapshot},
    {tagOf("GPU "), kVramStateBytes, captureVideo, restoreVideo},
};

const Chunk* chunkOf(const Region& region, u32 length) {
    // Subtracting avoids an overflow: offset 100 plus length 0xFFFFFFF0 would wrap to 84 and seem
    // to fit. The offset is compared first, so the difference can't fall below zero.
    if (region.offset < sizeof(Head) || region.offset > length || region.length > length - region.offset) return nullptr;
    for (const Chunk& chunk : Chunks)
        if (chunk.tag == region.tag && chunk.length == region.length) return &chunk;
    return nullptr;
}
static_assert(sizeof(Head) + sizeof(SpuSnapshot) + PadSnapshotSize + kVramStateBytes == NativeStateBytes);
}  // namespace

bool NativeState_Capture(std::span<u8> block) {
    if (block.size() < NativeStateBytes) return false;
    Head head = {tagOf("VEKS"), Version, NativeStateBytes, MostRegions, {}};
    u32 offset = sizeof head;
    for (u32 i = 0; i < MostRegions; ++i) {
        const Chunk& chunk = Chunks[i];
        head.regions[i] = {chunk.tag, offset, chunk.length};
        if (!chunk.capture(block.subspan(offset, chunk.length))) return false;
        offset += chunk.length;
    }
    // The head is written last, so a failed capture doesn't leave a new head in front of
    // incomplete parts.
    std::memcpy(block.data(), &head, sizeof head);
    return true;
}

bool NativeState_Restore(Bytes block) {
    Head head;
    if (block.size() < sizeof head) return false;
    std::memcpy(&head, block.data(), sizeof head);
    if (head.magic != tagOf("VEKS") || head.version != Version || head.length < sizeof head || head.length > block.size() || head.count > MostRegions)
        return false;
    // A separate pass, so that a bad entry is found before the first part is restored.
    for (u32 i = 0; i < head.count; ++i)
        if (!chunkOf(head.regions[i], head.length)) return false;
    for (u32 i = 0; i < head.count; ++i) {
        const Region& region = head.regions[i];
        if (!chunkOf(region, head.length)->restore(block.subspan(region.offset, region.length))) return false;
    }
    return true;
}
