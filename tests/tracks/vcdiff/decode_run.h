// Decodes a patch, and records the decoder's results.
#pragma once
#include "tests/tracks/vcdiff/patch_encoder.h"
#include "tracks/vcdiff/vcdiff_decoder.h"

struct DecodeRun {
    i32 status = 0;  // 0: the patch was decoded completely; other values: an error from `Xd3Status`
    std::string message;
    ByteString target;
    std::vector<i32> statuses;  // result of each step of the decoder, except requests for more input
    std::vector<u64> blocks;    // numbers of the source's blocks for which the decoder has asked, in this order

    bool operator==(const DecodeRun&) const = default;
};

struct DecodeFeed {
    std::size_t minSlice = ~std::size_t{0};  // a slice's length is random between `minSlice` and `maxSlice`; by default the whole patch is one slice
    std::size_t maxSlice = ~std::size_t{0};
    u64 blockSize = 4096;
    u64 maxTarget = u64{1} << 30;          // decoding stops when the target becomes longer than this
    std::size_t maxMemory = u64{1} << 30;  // the decoder gets no single piece of memory larger than this
    u32 seed = 1;
};

DecodeRun DecodeRun_Of(const ByteString& patch, const ByteString& source, const DecodeFeed& feed = {});
