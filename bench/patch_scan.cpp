// Measures the search for changed tracks in a patch of a game disc. Needs several times the disc's size in memory.
#include "tracks/import/patch_scan.h"
#include "game/engine/formats/level_format.h"
#include "tests/support/places.h"
#include "tests/support/test_disc.h"
#include "tests/tracks/import/small_disc.h"
#include "tracks/import/disc_layout.h"

#include <benchmark/benchmark.h>
#include <cstring>

static constexpr std::size_t MiB = 1 << 20;
static constexpr int ChangedTracks = 18, FilesOfTrack = 8;

// Copies the archive of the test disc and pads the new disc with one music file for each 50
// megabytes asked for: 700 gives 14 files.
static SmallDisc makeDisc(std::size_t megabytes) {
    DiscSectors source(TestDisc_Image());
    const DiscLayout layout = DiscLayout_Read(source);
    SmallDisc disc;
    // An entry's sector counts from the start of the archive, not of the disc.
    for (const ArchiveSpan& entry : layout.entries) disc.archive.push_back(source.readData(layout.archive.sector + entry.sector, entry.size));
    std::mt19937 random(1);
    for (std::size_t i = 0; i < megabytes / 50; ++i) {
        ByteString& music = disc.files["XA/S" + std::to_string(i) + ".XA"];
        music.resize(43 * MiB);  // takes about 50 MiB on the disc
        // 43 MiB is a multiple of four, so the last copy ends exactly at the end of the file.
        for (std::size_t at = 0; at < music.size(); at += 4) {
            const u32 noise = u32(random());
            std::memcpy(&music[at], &noise, sizeof noise);
        }
    }
    return disc;
}

// Adds 1 to 18 to one header byte in every eighth entry, beginning with entry 1: for `i` = 2,
// entry 17 gets 3 added. A byte wraps at 256, so a smaller number that isn't 0 does change it.
static void changeTracks(SmallDisc& disc) {
    for (int i = 0; i < ChangedTracks; ++i) disc.archive[std::size_t(FilesOfTrack * i + 1)][4 + offsetof(LevelHeader, start)] += u8(i + 1);
}

static void scansPatch(benchmark::State& state) {
    const ScratchFolder folder;
    {
        // The block frees the disc and its images before the scan is timed. `before` has to be
        // taken before the tracks change, as the patch is the difference between the two images.
        SmallDisc disc = makeDisc(std::size_t(state.range(0)));
        const ByteString before = disc.image();
        changeTracks(disc);
        SmallDisc_Write(folder / "disc.bin", before);
        SmallDisc_Write(folder / "a.xdelta", DiscPatch_Between(before, disc.image()));
    }
    std::atomic<i32> progress;
    for (auto _ : state) {
        const ScanReport report =
            XdeltaImport_ScanPatch({.patchPath = folder / "a.xdelta", .discPath = folder / "disc.bin", .scratchParent = folder.path().string()}, progress);
        if (ScanReport_OfferedSlots(report).size() != ChangedTracks) state.SkipWithError("not all tracks were found");
    }
}
BENCHMARK(scansPatch)->Arg(700)->Unit(benchmark::kMillisecond)->UseRealTime();
