// Checks that damaged levels, textures and manifests do no harm. For a longer run: VEK_FUZZ_SECONDS=900 vek_tests --gtest_filter='TrackDamage*'
#include "tests/tracks/fuzz_tracks.h"

#include <gtest/gtest.h>

TEST(TrackDamage, LevelsAndTextures) { Fuzz_Run(FuzzTracks_Level, 1000); }
TEST(TrackDamage, Manifests) { Fuzz_Run(FuzzTracks_Manifest, 500); }
