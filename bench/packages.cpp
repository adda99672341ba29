// Measures the verification of levels and track packages.
#include "core/ids/archive.h"
#include "tests/support/places.h"
#include "tests/support/test_level.h"
#include "tests/tracks/store/test_package.h"
#include "tracks/runtime/lev_facts.h"
#include "tracks/runtime/level_pair.h"
#include "tracks/store/package_store.h"

#include <algorithm>
#include <benchmark/benchmark.h>

// Compares the sizes of the `.lev` files, which sit one entry after their `.vrm`. On a tie the
// lower level stays.
static int richestLevel() {
    int richest = 0;
    for (int level = 1; level < 18; ++level)
        if (TestLevel_File(ids::Archive::level(level) + 1).size() > TestLevel_File(ids::Archive::level(richest) + 1).size()) richest = level;
    return richest;
}

static void LevelReport_RichestLevel(benchmark::State& state) {
    const int entry = ids::Archive::level(richestLevel());
    const Bytes lev = TestLevel_File(entry + 1), vrm = TestLevel_File(entry);
    for (auto _ : state) {
        LevelReport report;
        if (!LevelReport_VerifyFiles(lev, vrm, report)) return state.SkipWithError("the level is damaged");
    }
    // Both files are verified in one call, so both count towards the throughput.
    state.SetBytesProcessed(static_cast<i64>(state.iterations() * (lev.size() + vrm.size())));
}
BENCHMARK(LevelReport_RichestLevel)->Unit(benchmark::kMicrosecond);

static void LevelReport_RoadDigest(benchmark::State& state) {
    const Bytes lev = TestLevel_File(ids::Archive::level(richestLevel()) + 1);
    for (auto _ : state) benchmark::DoNotOptimize(Lev_RoadDigest(lev));
}
BENCHMARK(LevelReport_RoadDigest)->Unit(benchmark::kMicrosecond);

static void Package_Digest(benchmark::State& state) {
    // 16 MiB, filled before the loop so that only the digest is timed.
    const std::vector<u8> file(16 << 20, 1);
    for (auto _ : state) benchmark::DoNotOptimize(Sha256_Hex(file));
    state.SetBytesProcessed(static_cast<i64>(state.iterations() * file.size()));
}
BENCHMARK(Package_Digest)->Unit(benchmark::kMillisecond);

// The 18 levels repeat, so package 18 has the same level files as package 0 and differs in its
// title, "Track 18".
static TestPackage packageOf(int number) {
    const int entry = ids::Archive::level(number % 18);
    const auto copy = [](Bytes file) { return std::vector<u8>(file.begin(), file.end()); };
    TestPackage package;
    package.title = "Track " + std::to_string(number);
    package.add("lev", "original/track.lev", copy(TestLevel_File(entry + 1))).add("vrm", "original/track.vrm", copy(TestLevel_File(entry)));
    return package.addRaceSettings(3);
}

// The 1,024 packages are written before the loop, so the time is that of the scan alone.
static void Package_ScanOf1024(benchmark::State& state) {
    const ScratchFolder assets;
    const std::string store = PackageStore_Folder(assets.path());
    for (int i = 0; i < 1024; ++i) packageOf(i).writeTo(store);
    u64 bytes = 0;
    int sound = 0;
    PackageScan scan;
    // The visitor adds to totals that outlive a scan, so `bytes` and `sound` cover all iterations
    // together. That is why the check after the loop expects 1,024 for each iteration, for example
    // 3,072 after three scans.
    scan.visit = [&](const InstalledRevisionRecord& record) {
        bytes += record.levBytes + record.vrmBytes;
        // A package that isn't ready adds 0, which makes the total fall short.
        sound += record.raceReady;
    };
    for (auto _ : state) PackageStore_Scan(store, scan);
    if (sound != static_cast<int>(state.iterations()) * 1024) state.SkipWithError("a package is damaged");
    state.SetBytesProcessed(static_cast<i64>(bytes));
}
BENCHMARK(Package_ScanOf1024)->Unit(benchmark::kMillisecond)->MinWarmUpTime(0.1);
