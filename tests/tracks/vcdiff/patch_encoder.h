// Makes patches in the format VCDIFF, for tests of the decoder. The encoder shares no code with the decoder.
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
    bool huffman = false;  // also compresses most sections
    bool fromSource = true;
    std::optional<std::string> appHeader;
};

// Makes a patch that turns `source` into `target`, and adds the patch's opcodes to `opcodes`.
ByteString PatchEncoder_Make(const ByteString& source, const ByteString& target, const PatchOptions& options, std::mt19937& random, std::bitset<256>& opcodes);

// The values aren't checked, so that tests can make damaged patches.
struct RawWindow {
    u8 indicator = 0;
    u64 copyLength = 0;  // used, like `copyOffset`, if the window copies from the source or the target
    u64 copyOffset = 0;
    u64 targetLength = 0;
    u8 deltaIndicator = 0;
    ByteString data, instructions, addresses;
    u32 checksum = 0;  // only written if `indicator & 4` isn't 0
    i64 deltaLengthError = 0;
};
void PatchEncoder_PutInteger(ByteString& out, u64 value);
void PatchEncoder_PutWindow(ByteString& out, const RawWindow& window);
u32 PatchEncoder_Checksum(const u8* bytes, std::size_t size);
