// Runs the decoder over a whole delta, fed in one piece or in slices, and keeps all that a caller would see.
#pragma once
#include "tests/tracks/vcdiff/patch_encoder.h"
#include "tracks/vcdiff/vcdiff_decoder.h"

struct DecodeRun {
    i32 status = 0;  // 0: complete
    std::string message;
    ByteString target;
    std::vector<i32> statuses;  // without those that only ask for input
    std::vector<u64> blocks;    // of the source, as asked for

    bool operator==(const DecodeRun&) const = default;
};

struct DecodeFeed {
    std::size_t minSlice = ~std::size_t{0};  // one piece
    std::size_t maxSlice = ~std::size_t{0};
    u64 blockSize = 4096;
    u64 maxTarget = u64{1} << 30;          // no further window is taken beyond this
    std::size_t maxMemory = u64{1} << 30;  // in one piece; more is refused
    u32 seed = 1;
};

DecodeRun DecodeRun_Of(const ByteString& patch, const ByteString& source, const DecodeFeed& feed = {});
