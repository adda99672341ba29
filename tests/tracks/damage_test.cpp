#include "tests/tracks/fuzz_tracks.h"

#include <chrono>
#include <cstdlib>
#include <gtest/gtest.h>

// For a longer run: VEK_FUZZ_SECONDS=900 vek_tests --gtest_filter='TrackDamage*'
static void run(void (*once)(std::mt19937& random), int rounds) {
    const char* const seconds = std::getenv("VEK_FUZZ_SECONDS");
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(seconds ? std::atoi(seconds) : 0);
    std::mt19937 random(seconds ? std::random_device()() : 14);
    int done = 0;
    for (; done < rounds || std::chrono::steady_clock::now() < end; ++done) once(random);
    if (seconds) std::printf("%d damaged files\n", done);
}

TEST(TrackDamage, LevelsAndTextures) { run(FuzzTracks_Level, 1000); }
TEST(TrackDamage, Manifests) { run(FuzzTracks_Manifest, 500); }
