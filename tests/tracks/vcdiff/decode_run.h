// Decodes a whole patch, passed in one piece or in slices, and records everything that a caller would see.
#pragma once
#include "tests/tracks/vcdiff/patch_encoder.h"
#include "tracks/vcdiff/vcdiff_decoder.h"

struct DecodeRun {
    i32 status = 0;  // 0: the patch was decoded completely; other values: the decoder's error
    std::string message;
    ByteString target;
    std::vector<i32> statuses;  // result of each step of the decoder, except requests for more input
    std::vector<u64> blocks;    // blocks of the source that were requested

    bool operator==(const DecodeRun&) const = default;
};

struct DecodeFeed {
    std::size_t minSlice = ~std::size_t{0};  // by default everything is passed in one piece
    std::size_t maxSlice = ~std::size_t{0};
    u64 blockSize = 4096;
    u64 maxTarget = u64{1} << 30;          // decoding stops when the target is larger
    std::size_t maxMemory = u64{1} << 30;  // largest single allocation; larger ones are refused
    u32 seed = 1;
};

DecodeRun DecodeRun_Of(const ByteString& patch, const ByteString& source, const DecodeFeed& feed = {});
