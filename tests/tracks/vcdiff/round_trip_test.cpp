/*
 * Encodes 500 random pairs of source and target as patches and checks that decoding gives the
 * target back, first with the feed's default slices and then with random ones. One set of opcodes
 * is passed to the encoder for the whole loop, so the check after it covers all patches together.
 * A second test decodes a handmade window of the greatest allowed size.
 */
#include "tests/tracks/vcdiff/decode_run.h"
#include "tests/tracks/vcdiff/sample_files.h"
#include <algorithm>
#include <gtest/gtest.h>

static PatchOptions chooseOptions(std::mt19937& random) {
    static constexpr std::size_t Windows[] = {1, 3, 17, 128, 1000, 4096, 16384, 65536, 1 << 20, 8 << 20};
    PatchOptions options;
    options.windowSize = Windows[random() % std::size(Windows)];
    options.checksums = random() % 4 != 0;
    options.huffman = random() % 2 == 0;
    options.fromSource = random() % 8 != 0;
    if (random() % 3 == 0) options.appHeader = std::string(random() % 300, 'h');
    return options;
}

TEST(Vcdiff, DecodesPatchesOfTheTestsOwnEncoder) {
    std::mt19937 random(20);
    std::bitset<256> opcodes;
    for (unsigned number = 0; number < 500; number++) {
        const PatchOptions options = chooseOptions(random);
        // The size is at least 1, because the functions that make the target take remainders by
        // it. Windows of 1 byte get at most 40 bytes of source, which keeps the number of windows
        // low; from 128 up the limit is 5000.
        const ByteString source = SampleFile_Source(1 + random() % std::min<std::size_t>(40 * options.windowSize, 5000), random);
        const bool phrases = options.windowSize >= 1000 && random() % 2 == 0;
        const ByteString target = phrases ? SampleFile_Phrases(source, random) : SampleFile_Edited(source, random);
        const ByteString patch = PatchEncoder_Make(source, target, options, random, opcodes);

        DecodeFeed feed;
        feed.blockSize = u64{1} << (random() % 14);
        // 5000 bytes in blocks of 1 or 2 would make more than 2000 blocks; blocks of 64 make at
        // most 79.
        if (source.size() / feed.blockSize > 2000) feed.blockSize = 64;
        const DecodeRun whole = DecodeRun_Of(patch, source, feed);
        ASSERT_EQ(whole.status, 0) << number << ": " << whole.message;
        ASSERT_TRUE(whole.target == target) << number;

        feed.minSlice = 1;
        feed.maxSlice = number % 3 == 0 ? 1 : 1 + random() % 3000;
        ASSERT_TRUE(DecodeRun_Of(patch, source, feed) == whole) << number;
    }
    EXPECT_TRUE(opcodes.all()) << "opcodes never used: " << (~opcodes).to_string();
}

TEST(Vcdiff, DecodesWindowsUpToTheLimit) {
    std::mt19937 random(21);
    const ByteString source = SampleFile_Noise(100, random);
    ByteString patch = {0xD6, 0xC3, 0xC4, 0, 0};
    RawWindow window;
    window.targetLength = VcdiffMaxWindow;
    window.data = {7};
    window.instructions = {0};
    // Opcode 0 of the default code table is a RUN whose size follows it, so the single data byte 7
    // fills the whole window.
    PatchEncoder_PutInteger(window.instructions, window.targetLength);
    PatchEncoder_PutWindow(patch, window);
    const DecodeRun run = DecodeRun_Of(patch, source);
    EXPECT_EQ(run.message, "");
    EXPECT_EQ(run.target.size(), VcdiffMaxWindow);
}
