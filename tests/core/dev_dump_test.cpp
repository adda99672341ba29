/*
 * Checks the dumps for developers: a file of polygons for chosen frames, names and tags of memory
 * ranges, and the kart's last samples as a table. The fixture points the dumps to a scratch
 * folder, and `DevDump_NextFrame` has to be called after the frame or the switches have changed,
 * before anything is dumped or noted.
 */
#include "core/dev_dump.h"
#include "core/dev_switches.h"
#include "tests/support/places.h"

#include <algorithm>
#include <fstream>
#include <gtest/gtest.h>
#include <iterator>
#include <string>

namespace {
std::string textOf(const std::string& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

class DevDump : public testing::Test {
protected:
    // `m_before` is initialised before this body runs, so it holds the switches without the change
    // made here.
    DevDump() { Dev_Switches().shotDir = m_path.c_str(); }
    // `shotDir` points into the text of `m_path`, so the old switches must be back before the
    // members are destroyed.
    ~DevDump() override {
        DevDump_NextFrame();
        Dev_Switches() = m_before;
    }
    ScratchFolder folder;

private:
    std::string m_path = folder.path().string();
    DevSwitches m_before = Dev_Switches();
};
}  // namespace

TEST_F(DevDump, OpensOneFileForEveryChosenFrame) {
    DevSwitches& dev = Dev_Switches();
    dev.dumpFrame = 100;
    dev.dumpEvery = 50;
    std::string dumped;
    // Frame 50 would fit the distance but lies before the first chosen frame, 100. Then 150 and
    // 200 follow.
    for (dev.frameCounter = 49; dev.frameCounter < 202; ++dev.frameCounter) {
        DevDump_NextFrame();
        std::FILE* const file = DevDump_OpenPolysFile();
        // Asking twice within a frame gives the same file, or null both times.
        EXPECT_EQ(file, DevDump_OpenPolysFile());
        if (file) dumped += std::to_string(dev.frameCounter) + " ";
    }
    EXPECT_EQ(dumped, "100 150 200 ");
    EXPECT_TRUE(std::filesystem::exists(folder / "polys-000150.txt"));
}

TEST_F(DevDump, FindsTheSmallestRange) {
    static const char memory[100] = {};
    DevDump_NextFrame();
    DevDump_NoteRange(memory, memory + 100, "nobody dumps now");
    EXPECT_EQ(DevDump_FindRange(memory), nullptr);
    Dev_Switches().dumpFrame = Dev_Switches().frameCounter;
    DevDump_NextFrame();
    DevDump_NoteRange(memory, memory + 100, "all of it");
    DevDump_NoteRange(memory + 10, memory + 20, "a\tname of more than 16");
    DevDump_TagRange(memory, memory + 10, 7);
    EXPECT_STREQ(DevDump_FindRange(memory + 5), "all_of_it");
    // Two ranges hold this address, and the one of 10 bytes wins over the one of 100. In its name,
    // blanks and tabs become underscores, and 16 characters are kept.
    EXPECT_STREQ(DevDump_FindRange(memory + 10), "a_name_of_more_t");
    // The end of a range doesn't belong to it.
    EXPECT_EQ(DevDump_FindRange(memory + 100), nullptr);
    EXPECT_EQ(DevDump_TagOf(memory + 9), 7);
    EXPECT_EQ(DevDump_TagOf(memory + 10), -1);
}

TEST_F(DevDump, KeepsTheLastSecondsOfTheKart) {
    for (i32 i = 0; i < 1000; ++i) DevDump_AddKartSample({i, 1, 2, 3, 4, 5, 6, 7, 8, 1, 10, 11, 12});
    DevDump_WriteKartCsv((folder / "kart.csv").c_str());
    const std::string text = textOf(folder / "kart.csv");
    // Of 1000 samples the last 600 are kept, so the first row is number 400. With the heading that
    // makes 601 lines.
    EXPECT_TRUE(text.starts_with("raceMS,x,y,z,speed,vx,vy,vz,reserves,air,kart,angle,coll\n400,1,2,3,4,5,6,7,8,1,10,11,12\n")) << text.substr(0, 200);
    EXPECT_EQ(std::count(text.begin(), text.end(), '\n'), 601);
}
