// Tests that a recorded run keeps copies of best times, ghosts and recorded races.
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
