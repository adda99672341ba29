// Measures how fast a patch is applied to a disc. `peak_MiB` counts the whole process, so run a benchmark alone for its memory.
#include "tracks/vcdiff/disc_patch.h"
#include <algorithm>
#include <benchmark/benchmark.h>
#include <cstring>
#include <fstream>
#include <random>
#include <string>
#include <vector>
#include <zlib.h>

using ByteString = std::vector<u8>;

static constexpr std::size_t MiB = 1 << 20;
static constexpr std::size_t WindowSize = 8 * MiB;
static constexpr u8 AddOpcode = 1;    // adds new data; the length follows
static constexpr u8 CopyOpcode = 19;  // copies from the disc; the length follows

// Writes seven bits a byte, highest first, with the top bit set on all bytes but the last: 300
// becomes 0x82, 0x2C. Leading zero groups are skipped, but zeros further down are kept, because
// `value >> shift` still contains the higher bits. The value 0 is a single zero byte.
static void putInteger(ByteString& out, u64 value) {
    for (int shift = 63; shift > 0; shift -= 7) {
        if (value >> shift) out.push_back(static_cast<u8>(value >> shift | 0x80));
    }
    out.push_back(value & 0x7F);
}

// Repeats one MiB of noise with different starts, so a large disc needs little memory.
class Disc {
public:
    // The extra `Shifts` bytes let a whole MiB be read from the largest start, 1023, without
    // leaving the noise.
    explicit Disc(u64 size) : m_size(size), m_noise(MiB + Shifts) {
        std::mt19937 random(1);
        for (u8& byte : m_noise) byte = static_cast<u8>(random());
    }
    u64 size() const { return m_size; }
    // Copies in pieces that end at a MiB boundary, because the start in the noise moves by one
    // byte with each MiB: offset MiB + 5 reads noise byte 6. After 1,024 MiB the content repeats.
    void read(u64 offset, u8* to, std::size_t size) const {
        while (size > 0) {
            const u64 place = offset % MiB;
            const std::size_t count = std::min<std::size_t>(size, MiB - place);
            std::memcpy(to, &m_noise[offset / MiB % Shifts + place], count);
            offset += count;
            to += count;
            size -= count;
        }
    }

private:
    static constexpr std::size_t Shifts = 1024;
    u64 m_size;
    ByteString m_noise;
};

// `meanCopy`: about the mean length of the copied pieces, in bytes
static ByteString makePatch(const Disc& disc, u64 meanCopy) {
    std::mt19937_64 random(2);
    ByteString patch = {0xD6, 0xC3, 0xC4, 0, 0};
    ByteString target(WindowSize);
    // Each window may copy from two window sizes of the disc, which must lie within it. A disc of
    // 72 MiB therefore gives 8 windows, or 64 MiB of output.
    for (u64 start = 0; start + 2 * WindowSize <= disc.size(); start += WindowSize) {
        ByteString data, instructions, addresses;
        for (u64 place = 0; place < WindowSize;) {
            // The length is 4 to 2 * `meanCopy` + 3 bytes, cut off at the end of the window.
            const u64 copy = std::min(4 + random() % (2 * meanCopy), WindowSize - place);
            instructions.push_back(CopyOpcode);
            putInteger(instructions, copy);
            // The address counts from `start`, where the window's source begins, so it must match
            // the disc offset read in the next line. At most 8 MiB + 2352 is reached, well within
            // the 16 MiB of source.
            putInteger(addresses, place + 2352);
            disc.read(start + place + 2352, &target[place], copy);
            place += copy;
            const u64 add = std::min(1 + meanCopy / 100, WindowSize - place);
            // The copy has filled the window, so no empty instruction is written.
            if (add == 0) break;
            instructions.push_back(AddOpcode);
            putInteger(instructions, add);
            for (u64 i = 0; i < add; i++) data.push_back(target[place++] = static_cast<u8>(random()));
        }
        const u32 checksum = static_cast<u32>(adler32_z(1, target.data(), target.size()));
        // Built apart from `patch`, because its length has to be written in front of it. The order
        // is fixed by the format: window size, indicator, three section lengths, checksum with the
        // highest byte first, then the sections in the order of their lengths.
        ByteString delta;
        putInteger(delta, WindowSize);
        delta.push_back(0);
        for (const ByteString* section : {&data, &instructions, &addresses}) putInteger(delta, section->size());
        for (int shift = 24; shift >= 0; shift -= 8) delta.push_back(static_cast<u8>(checksum >> shift));
        for (const ByteString* section : {&data, &instructions, &addresses}) delta.insert(delta.end(), section->begin(), section->end());
        patch.push_back(5);
        putInteger(patch, 2 * WindowSize);
        putInteger(patch, start);
        putInteger(patch, delta.size());
        patch.insert(patch.end(), delta.begin(), delta.end());
    }
    return patch;
}

// State for the callbacks in `apply`, which reach it through `user`. It only refers to disc and
// patch, so both must outlive it.
struct Run {
    const Disc& disc;
    const ByteString& patch;
    std::size_t at = 0;
    u64 written = 0;
};

// Returns the number of bytes written, or 0 if the patch could not be applied.
static u64 apply(const Disc& disc, const ByteString& patch) {
    Run run{disc, patch};
    DiscPatchRequest request;
    request.user = &run;
    request.discSize = disc.size();
    // Hands out the patch piece by piece; once `at` has reached the end, the result is 0.
    request.readPatch = [](void* user, u8* buffer, i32 capacity) {
        Run& r = *static_cast<Run*>(user);
        const std::size_t count = std::min(static_cast<std::size_t>(capacity), r.patch.size() - r.at);
        std::memcpy(buffer, r.patch.data() + r.at, count);
        r.at += count;
        return static_cast<i32>(count);
    };
    request.readDisc = [](void* user, u64 offset, u8* buffer, i32 length) {
        static_cast<Run*>(user)->disc.read(offset, buffer, static_cast<std::size_t>(length));
        return length;
    };
    // Counts the output and drops it, so storing it is not part of the time.
    request.writeTarget = [](void* user, const u8* bytes, u32 length) {
        benchmark::DoNotOptimize(bytes);
        static_cast<Run*>(user)->written += length;
        return 1;
    };
    char message[256];
    return DiscPatch_Apply(&request, message, sizeof message) == DiscPatch_Done ? run.written : 0;
}

// Linux gives this value in KiB, hence the division by 1024. It is the highest use since the
// process began and doesn't fall again. Where the file or the line is missing, the result is 0.
static double peakMemoryMiB() {
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);) {
        if (line.starts_with("VmHWM:")) return std::stod(line.substr(6)) / 1024;
    }
    return 0;
}

static void measure(benchmark::State& state, u64 discSize) {
    const Disc disc(discSize);
    const ByteString patch = makePatch(disc, static_cast<u64>(state.range(0)));
    u64 written = 0;
    for (auto _ : state) {
        const u64 now = apply(disc, patch);
        if (now == 0) return state.SkipWithError("the patch failed");
        written += now;
    }
    state.SetBytesProcessed(static_cast<i64>(written));
    state.counters["patch_MiB"] = static_cast<double>(patch.size()) / MiB;
    state.counters["peak_MiB"] = peakMemoryMiB();
}

static void Vcdiff_DiscPatch(benchmark::State& state) { measure(state, 72 * MiB); }
BENCHMARK(Vcdiff_DiscPatch)->ArgName("copy")->Arg(100)->Arg(2000)->Arg(50000)->Unit(benchmark::kMillisecond);

static void Vcdiff_WholeDisc(benchmark::State& state) { measure(state, 708 * MiB); }
BENCHMARK(Vcdiff_WholeDisc)->ArgName("copy")->Arg(50000)->Iterations(1)->Unit(benchmark::kMillisecond);

// A plain copy of 64 MiB, as much as the patch for the 72 MiB disc produces, for comparison with
// its throughput.
static void Vcdiff_Memcpy(benchmark::State& state) {
    const ByteString output(64 * MiB, 1);
    ByteString to(output.size());
    for (auto _ : state) {
        std::memcpy(to.data(), output.data(), output.size());
        benchmark::DoNotOptimize(to.data());
        // Makes the compiler treat the copied bytes as read, so it can't drop the copy.
        benchmark::ClobberMemory();
    }
    state.SetBytesProcessed(static_cast<i64>(state.iterations() * output.size()));
}
BENCHMARK(Vcdiff_Memcpy)->Unit(benchmark::kMillisecond);
