// Tests the track manager: it finishes the set-up of tracks in the program's own list, stores their relic times, and writes the YAML that seed makers need.
#include "core/files.h"
#include "psx/disc/assets.h"
#include "tests/support/made_tracks.h"
#include "tests/support/work_folder.h"
#include "tracks/runtime/track_manager.h"

#include <fstream>
#include <gtest/gtest.h>

namespace {
constexpr const char* Uuid = "12345678-9abc-4def-8123-456789abcdef";

class TrackManagerTest : public testing::Test {
protected:
    TrackManagerTest() {
        const LevelReport& level = files.report;
        // The program's own list is a global, so the fixture replaces it with this single entry.
        // Its two digests are those of the made track, which is why the files that putFiles writes
        // later pass as the entry's own.
        g_managedPackages = {{"oak-loop",
                              Uuid,
                              "1.0.0",
                              "Oak Loop",
                              "Ann",
                              "https://x.example",
                              "x",
                              "v1",
                              "v2",
                              level.levSha256,
                              level.vrmSha256,
                              Uuid,
                              7,
                              3,
                              true,
                              true,
                              true,
                              true,
                              false,
                              false,
                              true,
                              8,
                              38}};
        // The row has to agree with the entry above in UUID, version and both digests. It is the
        // row that TrackManager_IsManaged gets before anything else is asked.
        row.id = files.manifest.pin;
        row.uuid = Uuid;
        row.version = "1.0.0";
        row.installed = true;
        row.presentation.levSha256 = level.levSha256;
        row.presentation.vrmSha256 = level.vrmSha256;
    }
    // The list outlives the test, so the entry is taken out again for whatever test runs next in
    // this process.
    ~TrackManagerTest() override { g_managedPackages.clear(); }
    // Lays the level and its textures where the entry's folder expects them. The constructor
    // doesn't do this, so a test has to call it before the set-up can be finished.
    void putFiles() const {
        for (const char* role : {"lev", "vrm"}) {
            const std::string path = folder() + "/original/track." + role;
            Dir_CreateParents(path);
            File_WriteWhole(path, files.file(role));
        }
    }
    static std::string folder() { return Assets_GetDir() + "/tracks/oak-loop"; }

    const WorkFolder work;
    const VerifiedPackage& files = *MadeTracks().at(0);
    TrackListEntry row;
};
}  // namespace

TEST_F(TrackManagerTest, RelicTimesHoldOnlyAsTheyWereWritten) {
    putFiles();
    ASSERT_TRUE(TrackManager_IsManaged(row));
    // Files in the right place aren't enough: the manager reports ready only once the set-up has
    // checked them.
    EXPECT_FALSE(TrackManager_IsReady());
    EXPECT_EQ(TrackManager_FinishSetup(), "Oak Loop 1.0.0 is verified and ready.");
    // The fields are laps, sapphire, gold and platinum. Here sapphire and gold are both 2, so gold
    // isn't faster and nothing is stored.
    EXPECT_FALSE(TrackManager_SetRelicTimes(TrackRaceData{0, 2, 2, 1})) << "each must be faster";
    ASSERT_TRUE(TrackManager_SetRelicTimes(TrackRaceData{0, 3, 2, 1}));
    EXPECT_EQ(TrackManager_RelicTimes(), (TrackRaceData{0, 3, 2, 1}));

    EXPECT_TRUE(TrackManager_ExportYaml(true).starts_with("Saved to "));
    const auto yaml = File_ReadWhole(Assets_GetDir() + "/tracks/custom_tracks.generated.yaml", 8192);
    ASSERT_TRUE(yaml);
    const std::string text(yaml->begin(), yaml->end());
    EXPECT_NE(text.find("relic_targets: {sapphire: 3, gold: 2, platinum: 1}"), text.npos) << text;
    EXPECT_NE(text.find("arcade: true, relic: true, vek_tokens: true, quenna: true, checkpoints: 38, ai_nav: true, super_turbo_pads: false, weapon_crates: 16"),
              text.npos)
        << text;

    // One more space leaves the JSON valid and the times the same, yet the bytes are no longer
    // those that were written, so the times don't count any more.
    std::ofstream(folder() + "/manager-relic-times.json", std::ios::app) << ' ';
    EXPECT_FALSE(TrackManager_RelicTimes());
    // Empty race data means that the stored times are to be forgotten.
    EXPECT_TRUE(TrackManager_SetRelicTimes({}));
    EXPECT_TRUE(TrackManager_SetRelicTimes({})) << "there is nothing to forget";
}
