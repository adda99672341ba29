// A file of the game archive in a form that can be changed.
#pragma once
#include "core/digest.h"
#include <string_view>
#include <vector>

struct AssetSpan {
    u32 start, end;
    u32 size() const { return end - start; }
    bool contains(u32 offset) const { return offset >= start && offset < end; }
};

struct RelocAsset {
    std::vector<u8> payload;
    std::vector<u32> slots;  // offsets of the pointers in `payload`, ascending

    template <class T> T get(u32 at) const {
        T out;
        read(at, &out, sizeof out);
        return out;
    }
    void setWord(u32 at, u32 word);
    bool isPointer(u32 at) const;
    std::string_view name(u32 at) const;  // at most 16 characters; empty outside the payload

private:
    void read(u32 at, void* out, u32 size) const;
};

// Throws std::runtime_error if the file is damaged.
RelocAsset RelocAsset_Parse(Bytes file);
std::vector<u8> RelocAsset_Write(const RelocAsset& asset);
// Replaces the part `old` by the part `fresh` of the file `from`. Pointers in `fresh` may not lead out of `fresh`.
RelocAsset RelocAsset_Splice(const RelocAsset& asset, AssetSpan old, const RelocAsset& from, AssetSpan fresh);
