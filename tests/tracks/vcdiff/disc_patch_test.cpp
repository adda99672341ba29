#include "core/job.h"
#include "tests/tracks/vcdiff/decode_run.h"
#include "tests/tracks/vcdiff/patch_encoder.h"
#include "tests/tracks/vcdiff/sample_files.h"
#include "tracks/vcdiff/disc_patch.h"
#include <algorithm>
#include <cstring>
#include <functional>
#include <gtest/gtest.h>
#include <thread>

static constexpr u64 MiB = 1 << 20;

// Applies a patch to a disc in memory. Tests may set the fields from `disc` to `windowsWanted`.
struct Patching {
    ByteString disc;
    ByteString patch;
    i32 patchChunk = 1000;
    i32 failingRead = 0;         // result of reading the patch beyond its data; 0: a normal end, negative: a failure
    u64 unreadableFrom = ~0ull;  // position on the disc from which reading fails
    int windowsWanted = 1000;

    std::size_t patchRead = 0;
    std::vector<u64> blocksRead;
    ByteString target;
    int windows = 0;
    char message[64] = "?";

    DiscPatchResult apply() {
        DiscPatchRequest request;
        request.readPatch = readPatch;
        request.readDisc = readDisc;
        request.writeTarget = writeTarget;
        request.user = this;
        request.discSize = disc.size();
        return DiscPatch_Apply(&request, message, sizeof message);
    }

private:
    static i32 readPatch(void* user, u8* buffer, i32 capacity) {
        Patching& p = *static_cast<Patching*>(user);
        const std::size_t count = std::min<std::size_t>(std::min(capacity, p.patchChunk), p.patch.size() - p.patchRead);
        std::copy_n(p.patch.begin() + static_cast<std::ptrdiff_t>(p.patchRead), count, buffer);
        p.patchRead += count;
        return count > 0 ? static_cast<i32>(count) : p.failingRead;
    }
    static i32 readDisc(void* user, u64 offset, u8* buffer, i32 length) {
        Patching& p = *static_cast<Patching*>(user);
        EXPECT_EQ(offset % MiB, 0u);
        p.blocksRead.push_back(offset / MiB);
        if (offset >= p.unreadableFrom) return length - 1;
        std::memcpy(buffer, &p.disc[offset], static_cast<std::size_t>(length));
        return length;
    }
    static i32 writeTarget(void* user, const u8* bytes, u32 length) {
        Patching& p = *static_cast<Patching*>(user);
        p.target.insert(p.target.end(), bytes, bytes + length);
        return ++p.windows < p.windowsWanted;
    }
};

// Each window copies 16 bytes from one place of the disc. indicator: 5 with checksums, 1 without.
static ByteString copying(const ByteString& disc, const std::vector<u64>& places, u8 indicator = 5) {
    ByteString patch = {0xD6, 0xC3, 0xC4, 0, 0};
    for (const u64 place : places) {
        RawWindow window;
        window.indicator = indicator;
        window.copyLength = window.targetLength = 16;
        window.copyOffset = place;
        window.instructions = {32};  // the opcode for copying 16 bytes
        window.addresses = {0};
        if (place + 16 <= disc.size()) window.checksum = PatchEncoder_Checksum(&disc[place], 16);
        PatchEncoder_PutWindow(patch, window);
    }
    return patch;
}

TEST(DiscPatch, PatchesADisc) {
    std::mt19937 random(23);
    std::bitset<256> opcodes;
    for (const bool huffman : {false, true}) {
        Patching p;
        p.disc = SampleFile_Noise(MiB + 200777, random);
        ByteString patched = p.disc;
        patched.erase(patched.begin() + 100000, patched.begin() + 102352);
        std::fill_n(patched.begin() + MiB - 5000, 9000, u8{7});
        PatchOptions options;
        options.windowSize = 300000;
        options.huffman = huffman;
        p.patch = PatchEncoder_Make(p.disc, patched, options, random, opcodes);
        EXPECT_EQ(p.apply(), DiscPatch_Done) << p.message;
        EXPECT_STREQ(p.message, "");
        EXPECT_TRUE(p.target == patched);
    }
}

TEST(DiscPatch, KeepsTheLastEightBlocks) {
    Patching p;
    p.disc = ByteString(10 * MiB, 'd');
    std::vector<u64> places;
    for (const u64 block : {0, 1, 2, 3, 4, 5, 6, 7, 0, 8, 0, 1}) places.push_back(block * MiB);
    p.patch = copying(p.disc, places);
    EXPECT_EQ(p.apply(), DiscPatch_Done) << p.message;
    EXPECT_EQ(p.blocksRead, (std::vector<u64>{0, 1, 2, 3, 4, 5, 6, 7, 8, 1}));
}

struct Ending {
    DiscPatchResult result;
    const char* message;
    int windows;  // number of the patch's windows that were written before the end
    std::function<void(Patching&)> prepare;
};

TEST(DiscPatch, EndsWithTheJobThatItRunsIn) {
    Patching p;
    p.disc = ByteString(2 * MiB, 'd');
    p.patch = copying(p.disc, {0});
    DiscPatchResult result = DiscPatch_Done;
    const auto job = Job_Run([&] {
        while (!Job_IsStopped()) std::this_thread::yield();
        result = p.apply();
    });
    job->stop.request_stop();
    job->wait();
    EXPECT_EQ(result, DiscPatch_Cancelled);
    EXPECT_STREQ(p.message, "Cancelled");
    EXPECT_EQ(p.windows, 0);
}

TEST(DiscPatch, ALongWindowEndsWithItsJob) {
    constexpr std::size_t Long = 300000;
    std::mt19937 random(5);
    std::bitset<256> opcodes;
    const ByteString source = SampleFile_Noise(Long, random), target = SampleFile_Noise(Long, random);
    for (const bool huffman : {false, true}) {
        ByteString patch;
        if (huffman) {
            PatchOptions options;
            options.windowSize = Long;
            options.huffman = true;
            patch = PatchEncoder_Make(source, target, options, random, opcodes);
        } else {
            constexpr u8 AddOne = 2;
            RawWindow window;
            window.targetLength = Long;
            window.data = target;
            window.instructions = ByteString(Long, AddOne);
            patch = {0xD6, 0xC3, 0xC4, 0, 0};
            PatchEncoder_PutWindow(patch, window);
        }
        EXPECT_EQ(DecodeRun_Of(patch, source).target.size(), Long);
        DecodeRun run;
        const auto job = Job_Run([&] {
            while (!Job_IsStopped()) std::this_thread::yield();
            run = DecodeRun_Of(patch, source);
        });
        job->stop.request_stop();
        job->wait();
        EXPECT_EQ(run.message, "stopped");
        EXPECT_TRUE(run.target.empty());
    }
}

TEST(DiscPatch, TellsThePlayerWhatIsWrong) {
    const auto places = [](std::vector<u64> all, u8 indicator = 5) { return [=](Patching& p) { p.patch = copying(p.disc, all, indicator); }; };
    const auto bytes = [](ByteString patch) { return [=](Patching& p) { p.patch = patch; }; };
    const std::vector<Ending> endings = {
        {DiscPatch_NotAPatch, "Not an xdelta patch", 0, bytes({})},
        {DiscPatch_NotAPatch, "Not an xdelta patch", 0, bytes({0xD6, 0xC3, 0xC4, 0, 1})},
        {DiscPatch_NotAPatch, "Not an xdelta patch", 0, bytes({'P', 'K', 3, 4, 5, 6, 7, 8})},
        {DiscPatch_UnsupportedCompression, "Unsupported patch compression", 0, bytes({0xD6, 0xC3, 0xC4, 0, 1, 2})},
        {DiscPatch_UnsupportedCompression, "Unsupported patch compression", 0, bytes({0xD6, 0xC3, 0xC4, 0, 1, 1, 0, 7, 1, 1, 2, 0, 0, 1, 2})},
        {DiscPatch_Done, "", 0, bytes({0xD6, 0xC3, 0xC4, 0, 0})},
        {DiscPatch_OtherSource, "Patch does not match this disc", 1,
         [&](Patching& p) {
             places({0, 64})(p), p.disc[70]++;
         }},
        {DiscPatch_OtherDisc, "This patch is for a different disc", 1, places({0, 3 * MiB})},
        {DiscPatch_Failed, "Damaged patch (source file too short)", 0, places({2 * MiB - 8})},
        {DiscPatch_Failed, "Damaged patch (source file too short)", 0, places({2 * MiB})},
        {DiscPatch_Stopped, "Stopped", 2,
         [&](Patching& p) {
             places({0, 1, 2})(p), p.windowsWanted = 2;
         }},
        {DiscPatch_NoChecksums, "Patch has no checksums", 1, places({0, 1}, 1)},
        {DiscPatch_Failed, "Damaged patch (truncated)", 1,
         [&](Patching& p) {
             places({0, 1})(p), p.patch.pop_back();
         }},
        {DiscPatch_Failed, "Cannot read the patch file", 1, [&](Patching& p) { places({0})(p), p.failingRead = -1; }},
        {DiscPatch_Failed, "Cannot read the disc", 1,
         [&](Patching& p) {
             places({0, MiB})(p), p.unreadableFrom = MiB;
         }},
    };
    for (const Ending& ending : endings) {
        Patching p;
        p.disc = ByteString(2 * MiB, 'd');
        ending.prepare(p);
        EXPECT_EQ(p.apply(), ending.result) << ending.message;
        EXPECT_STREQ(p.message, ending.message);
        EXPECT_EQ(p.windows, ending.windows) << ending.message;
    }
    char message[9];
    EXPECT_EQ(DiscPatch_Apply(nullptr, message, sizeof message), DiscPatch_Failed);
    EXPECT_STREQ(message, "Expected");
    EXPECT_EQ(DiscPatch_Apply(nullptr, nullptr, 0), DiscPatch_Failed);
}
