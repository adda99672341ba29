// Tests that a recorded run keeps copies of best times, ghosts and recorded races, and the settings that decide races.
#include "core/settings.h"
#include "states/report.h"
#include "states/run_folders.h"
#include "tests/support/in_memory.h"
#include "tests/support/work_folder.h"

#include <gtest/gtest.h>

namespace fs = std::filesystem;

TEST(RunFolders, WhatARecordingKeepsCanBePlayed) {
    const InMemory<WorkFolder> game;
    constexpr int Files = 125;  // 1 MB each, and `SentLimit` counts 64 KB more for each file; both folders together exceed the limit for a single folder
    for (const char* name : {"records", "replays"})
        for (int i = 0; i < Files; ++i) {
            const std::string file = RunFolder(name) + "/slot0/" + std::to_string(i) + ".rpl";
            WorkFolder::write(file, "");
            fs::resize_file(file, 1 << 20);
        }
    fs::create_directory("report");
    RunFolders_Keep("report");
    ASSERT_TRUE(RunFolders_Enter("report"));
    for (const char* name : {"records", "replays"})
        EXPECT_EQ(std::distance(fs::directory_iterator(RunFolder(name) + "/slot0"), fs::directory_iterator()), Files) << name;
    RunFolders_Leave();
}

TEST(ReplaySettings, BringTheShapeOfThePicture) {  // a player's missile chooses among the karts that the picture shows
    const WorkFolder game;
    const Settings before = g_settings;
    g_settings.aspectRatio = 3;
    g_settings.renderScale = 2;
    ASSERT_TRUE(ReplaySettings_Write("settings.txt"));
    g_settings.aspectRatio = 0;
    g_settings.renderScale = 1;
    ASSERT_TRUE(ReplaySettings_Use("settings.txt"));
    EXPECT_EQ(g_settings.aspectRatio, 3);
    EXPECT_EQ(g_settings.renderScale, 1) << "belongs to the machine that plays the run";
    g_settings = before;
    Settings_Apply();
}
