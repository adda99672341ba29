/*
 * Takes apart, changes and rebuilds files that consist of a payload and a map of the pointers in
 * it. The file holds the payload's size, the payload, the map's size and the map; pointers are
 * stored as offsets into the payload. RelocAsset_Parse checks and sorts the map, RelocAsset_Splice
 * swaps a part and adjusts the pointers, and RelocAsset_Write puts the file together again.
 */
#include "game/engine/loading/reloc_asset.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>

void RelocAsset::read(u32 at, void* out, u32 size) const {
    // The size is compared with what is left after `at`, because at + size could wrap around.
    if (at > payload.size() || size > payload.size() - at) throw std::runtime_error("pointer outside asset");
    std::memcpy(out, payload.data() + at, size);
}

void RelocAsset::setWord(u32 at, u32 word) {
    get<u32>(at);  // throws if there is no such word
    std::memcpy(payload.data() + at, &word, 4);
}

// The binary search needs `slots` in ascending order. Only the first byte of a pointer counts:
// with a slot at 8, offset 9 gives false.
bool RelocAsset::isPointer(u32 at) const { return std::binary_search(slots.begin(), slots.end(), at); }

std::string_view RelocAsset::name(u32 at) const {
    static constexpr u32 Length = 16;
    if (at > payload.size() || Length > payload.size() - at) return {};
    const char* const text = reinterpret_cast<const char*>(payload.data()) + at;
    // The view points into the payload, so it is valid only until the payload is changed or freed.
    return {text, strnlen(text, Length)};
}

RelocAsset RelocAsset_Parse(Bytes file) {
    const auto word = [&](std::size_t at) {
        u32 value;
        if (at + 4 > file.size()) throw std::runtime_error("invalid pointer map");
        std::memcpy(&value, file.data() + at, 4);
        return value;
    };
    const std::size_t payloadSize = word(0), mapAt = payloadSize + 8;
    // This read throws if the file ends too early, so mapAt can't exceed the file's size in the
    // subtraction below. A payload of 12 bytes has its map size at 16 and its map at 20.
    const std::size_t mapSize = word(payloadSize + 4);
    if (payloadSize % 4) throw std::runtime_error("invalid pointer map");
    if (mapSize % 4 || mapSize != file.size() - mapAt) throw std::runtime_error("invalid pointer map size");
    RelocAsset asset{{file.begin() + 4, file.begin() + 4 + std::ptrdiff_t(payloadSize)}, {}};
    for (std::size_t at = mapAt; at < file.size(); at += 4) asset.slots.push_back(word(at) & ~3u);
    std::sort(asset.slots.begin(), asset.slots.end());
    if (std::adjacent_find(asset.slots.begin(), asset.slots.end()) != asset.slots.end()) throw std::runtime_error("duplicate pointer map offset");
    // A pointer may lead to the very end of the payload, but a slot must have its whole word
    // inside.
    for (const u32 slot : asset.slots)
        if (asset.get<u32>(slot) > payloadSize) throw std::runtime_error("pointer outside asset");
    return asset;
}

std::vector<u8> RelocAsset_Write(const RelocAsset& asset) {
    const u32 payloadSize = u32(asset.payload.size()), mapSize = u32(4 * asset.slots.size());
    std::vector<u8> file(std::size_t(8) + payloadSize + mapSize);
    u8* at = file.data();
    const auto put = [&](const void* data, std::size_t size) {
        // An empty vector may give a null pointer, which memcpy must not get even for zero bytes.
        if (size) std::memcpy(at, data, size);
        at += size;
    };
    put(&payloadSize, 4);
    put(asset.payload.data(), payloadSize);
    put(&mapSize, 4);
    put(asset.slots.data(), mapSize);
    return file;
}

RelocAsset RelocAsset_Splice(const RelocAsset& asset, AssetSpan old, const RelocAsset& from, AssetSpan fresh) {
    RelocAsset out;
    const auto copy = [&](const RelocAsset& source, u32 start, u32 end) {
        out.payload.insert(out.payload.end(), source.payload.begin() + start, source.payload.begin() + end);
    };
    copy(asset, 0, old.start);
    copy(from, fresh.start, fresh.end);
    copy(asset, old.end, u32(asset.payload.size()));

    const u32 growth = fresh.size() - old.size();  // may be "negative": the unsigned value wraps
    // If 40 bytes at 100 give way to 60, growth is 20 and offset 200 becomes 220. Offsets inside
    // the old part stay, so a pointer to its start leads to the start of the new part.
    const auto moved = [&](u32 offset) { return offset >= old.end ? offset + growth : offset; };
    for (const u32 slot : asset.slots) {
        if (old.contains(slot)) continue;
        out.slots.push_back(moved(slot));
        out.setWord(moved(slot), moved(asset.get<u32>(slot)));
    }
    for (const u32 slot : from.slots) {
        if (!fresh.contains(slot)) continue;
        // With fresh.start at 300 and old.start at 100, a target of 312 becomes 112. A null
        // pointer has to stay 0.
        const u32 target = from.get<u32>(slot);
        out.slots.push_back(slot - fresh.start + old.start);
        out.setWord(slot - fresh.start + old.start, target ? target - fresh.start + old.start : 0);
    }
    // The slots of the new part were added last, but belong in the middle.
    std::sort(out.slots.begin(), out.slots.end());
    return out;
}
