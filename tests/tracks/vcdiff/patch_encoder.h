// The tests' own VCDIFF encoder, written from RFC 3284. It shares no code and no table with the decoder, and it varies on purpose what
// the format leaves open: which address mode, which opcode, which part of the source.
#pragma once
#include "core/types.h"
#include <bitset>
#include <optional>
#include <random>
#include <string>
#include <vector>

using ByteString = std::vector<u8>;

struct PatchOptions {
    std::size_t windowSize = 65536;
    bool checksums = true;
    bool huffman = false;  // sections compressed once more
    bool fromSource = true;
    std::optional<std::string> appHeader;
};

// The opcodes that it used are added to the set.
ByteString PatchEncoder_Make(const ByteString& source, const ByteString& target, const PatchOptions& options, std::mt19937& random, std::bitset<256>& opcodes);

// For patches made by hand.
struct RawWindow {
    u8 indicator = 0;
    u64 copyLength = 0;  // these two only with a copy window
    u64 copyOffset = 0;
    u64 targetLength = 0;
    u8 deltaIndicator = 0;
    ByteString data, instructions, addresses;
    u32 checksum = 0;  // only with its indicator bit
    i64 deltaLengthError = 0;
};
void PatchEncoder_PutInteger(ByteString& out, u64 value);
void PatchEncoder_PutWindow(ByteString& out, const RawWindow& window);
u32 PatchEncoder_Checksum(const u8* bytes, std::size_t size);
