// A relocatable file taken apart to be changed, with its pointers as offsets, and put together again.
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
    std::vector<u32> slots;  // ascending

    template <class T> T get(u32 at) const {
        T out;
        read(at, &out, sizeof out);
        return out;
    }
    void setWord(u32 at, u32 word);
    bool isPointer(u32 at) const;
    std::string_view name(u32 at) const;  // of 16 bytes

private:
    void read(u32 at, void* out, u32 size) const;
};

// All of these throw std::runtime_error with what is wrong.
RelocAsset RelocAsset_Parse(Bytes file);
std::vector<u8> RelocAsset_Write(const RelocAsset& asset);
// A part replaced by one of another file. Neither points outside itself; pointers to what lies behind it move along.
RelocAsset RelocAsset_Splice(const RelocAsset& asset, AssetSpan old, const RelocAsset& from, AssetSpan fresh);
