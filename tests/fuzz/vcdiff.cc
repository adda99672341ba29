// Tests the patch decoder with clang's fuzzer. The build ignores this file because of its ending .cc. To run it from the project's folder:
//   clang++ -std=c++20 -O2 -g -fwrapv -fno-strict-aliasing -fsanitize=fuzzer,address,undefined -fno-sanitize-recover=undefined -Isrc -I. \
//     tests/fuzz/vcdiff.cc src/tracks/vcdiff/*.cpp tests/tracks/vcdiff/{fuzz_input,decode_run,sample_files,patch_encoder,huffman_encoder}.cpp -lz -o build/vcdiff_fuzz
//   build/vcdiff_fuzz -max_len=2000 -max_total_time=900 -fork=2
#include "core/job.h"
#include "tests/tracks/vcdiff/fuzz_input.h"
#include <algorithm>

bool Job_IsStopped() { return false; }  // the fuzzer has no jobs to stop

extern "C" std::size_t LLVMFuzzerMutate(u8* data, std::size_t size, std::size_t maxSize);

extern "C" int LLVMFuzzerTestOneInput(const u8* data, std::size_t size) {
    FuzzInput_Run(ByteString(data, data + size));
    return 0;
}

// Sometimes starts again with a new valid patch, so that no folder of samples is needed.
extern "C" std::size_t LLVMFuzzerCustomMutator(u8* data, std::size_t size, std::size_t maxSize, unsigned seed) {
    if (size > 1 && seed % 256 != 0) return LLVMFuzzerMutate(data, size, maxSize);
    std::mt19937 random(seed);
    const ByteString good = FuzzInput_Good(random);
    const std::size_t count = std::min(good.size(), maxSize);
    std::copy_n(good.begin(), count, data);
    return count;
}
