/*
 * Follows a recorded lap from its samples to a file on disk and back. Made-up round laps go
 * through Lap_Decimate, which turns samples into nodes and times; LapFile_Write packs them into
 * bytes that LapFile_Read must accept or refuse with the right code. Damaged files are made from
 * one good file by changing bytes at fixed offsets and, where needed, renewing the digest at its
 * end. Other tests close the loop between the last and the first node, and number and scan the
 * files in a folder of their own.
 */
#include "ap/lanes/lap_file.h"
#include "ap/lanes/lap_shape.h"
#include "ap/lanes/lap_store.h"
#include "tests/support/work_folder.h"

#include <cmath>
#include <cstring>
#include <functional>
#include <gtest/gtest.h>
#include <numbers>

namespace {
// A round lap. `gap`: share of the circle that is missing at the lap's end.
std::vector<LapSample> drive(int samples, double gap = 0.01, double radius = 4000) {
    std::vector<LapSample> lap;
    for (int i = 0; i < samples; ++i) {
        // Dividing by samples - 1 puts the last sample exactly where the gap begins. With the
        // default values the circle is about 25,133 units round, so 1 % leaves about 251 units
        // open. At least two samples are needed.
        const double angle = 2 * std::numbers::pi * (1 - gap) * i / (samples - 1);
        // Samples hold positions in 1/256 units: a radius of 4000 becomes 1,024,000.
        const auto place = [&](double value) { return i32(value * radius * 256); };
        // The last value is the zone, which goes up after every 50 samples. A lap with one zone
        // throughout would be refused by LapFile_Read.
        lap.push_back({{place(std::sin(angle)), place(0.05 * std::sin(angle)), place(std::cos(angle))}, i16(1024 + 4096 * i / samples), 0, u8(i / 50)});
    }
    return lap;
}

RecordedLap recorded(int samples) {
    auto shape = Lap_Decimate(drive(samples));
    RecordedLap lap{.frames = u32(samples), .samples = u32(samples), .shortcut = Shortcut::None, .masks = 0, .turbos = 3, .nodes = {}, .times = {}};
    // If the lap can't be decimated, the nodes stay empty and the tests fail later at what they
    // check.
    if (shape) lap.nodes = shape->nodes, lap.times = shape->times;
    return lap;
}

// The two laps differ in their number of samples, so that the second can't be mistaken for the
// first when it is read back.
LapFile fileOfDisc() { return {.track = {.level = 3}, .build = "v1", .driver = "ANN", .settings = {3, 80}, .mode = 5, .laps = {recorded(900), recorded(950)}}; }

std::vector<u8> written(const LapFile& file) {
    std::vector<u8> data;
    EXPECT_EQ(LapFile_Write(file, data), LapFileResult::Ok);
    return data;
}
// The last 8 bytes hold the Fnv1a64 of all bytes before them. The data must have at least these 8.
void sign(std::vector<u8>& data) {  // renews the digest at the end of the data, so that only the change itself is wrong
    const u64 hash = Fnv1a64({data.data(), data.size() - 8});
    std::memcpy(data.data() + data.size() - 8, &hash, sizeof hash);
}
// The type of the value sets how many bytes are written, so the offsets below need 7u and not a
// wider number. memcpy also works at offsets that aren't aligned for the type.
template <class T> void put(std::vector<u8>& data, std::size_t at, T value) { std::memcpy(data.data() + at, &value, sizeof value); }
template <class T> T get(const std::vector<u8>& data, std::size_t at) {
    T value;
    std::memcpy(&value, data.data() + at, sizeof value);
    return value;
}
}  // namespace

TEST(LapFiles, KeepEveryLapOfTheDiscAndOfCustomTracks) {
    LapFile file = fileOfDisc();
    for (const bool isCustom : {false, true}) {
        file.track.isCustom = isCustom;
        file.track.uuid = {1, 2, 3};
        file.track.revision = 77;
        LapFile read;
        ASSERT_EQ(LapFile_Read(written(file), read), LapFileResult::Ok);
        EXPECT_TRUE(read.track.matches(file.track));
        EXPECT_EQ(read.driver, "ANN");
        ASSERT_EQ(read.laps.size(), 2u);
        EXPECT_EQ(read.laps[1].times, file.laps[1].times);
        EXPECT_EQ(read.laps[1].turbos, 3);
        EXPECT_EQ(std::memcmp(read.laps[1].nodes.data(), file.laps[1].nodes.data(), read.laps[1].nodes.size() * sizeof(NavFrame)), 0);
    }
}

TEST(LapFiles, EachDamageHasItsCode) {
    // The lap records start here and are 32 bytes long. Within one, the node count is at 0, the
    // offset of the nodes at 12 and that of the times at 16.
    constexpr std::size_t FirstLap = 96;
    const std::vector<u8> good = written(fileOfDisc());
    // `isSigned` renews the digest after the damage, so that the reader gets past it to the fault
    // in question. Changes of size go without: their codes must come although the digest no longer
    // fits, so the size is checked before it.
    struct Case {
        LapFileResult result;
        std::function<void(std::vector<u8>&)> damage;
        bool isSigned = true;
    };
    // The large numbers test sums and products that don't fit into 32 bits: 0xFFFFFFF0 plus 16
    // would wrap round to 0 and look like a valid offset. Offset 4 lies inside the file but in its
    // header. For the overlap, the second lap is given the nodes of the first.
    const Case cases[] = {
        {LapFileResult::TooShort, [](auto& d) { d.resize(100); }, false},
        {LapFileResult::BadMagic, [](auto& d) { d[0] = 'X'; }},
        {LapFileResult::UnknownVersion, [](auto& d) { d[4] = 9; }},
        {LapFileResult::OtherLayout, [](auto& d) { d[86] = 24; }},
        {LapFileResult::SizeDiffers, [](auto& d) { d.push_back(0); }, false},
        {LapFileResult::LapCount, [](auto& d) { d[85] = 4; }},
        {LapFileResult::HashDiffers, [](auto& d) { d.back() ^= 1; }, false},
        {LapFileResult::NodeCount, [](auto& d) { put(d, FirstLap, 7u); }},
        {LapFileResult::NodeCount, [](auto& d) { put(d, FirstLap, 0xFFFFFFFFu); }},
        {LapFileResult::OffsetsOutside, [](auto& d) { put(d, FirstLap + 12, 0xFFFFFFF0u); }},
        {LapFileResult::OffsetsOutside, [](auto& d) { put(d, FirstLap + 16, 4u); }},
        {LapFileResult::SpansOverlap, [](auto& d) { put(d, FirstLap + 32 + 12, get<u32>(d, FirstLap + 12)); }},
        {LapFileResult::TimesNotMonotonic, [](auto& d) { put(d, get<u32>(d, FirstLap + 16), 5u); }},
        {LapFileResult::ConstantZone,
         [](auto& d) {
             // A node takes 20 bytes and has its zone at byte 18. All of them get zone 1, so the
             // lap never changes its zone.
             for (u32 i = 0, at = get<u32>(d, FirstLap + 12); i < get<u32>(d, FirstLap); ++i) d[at + 20 * i + 18] = 1;
         }},
    };
    for (const Case& c : cases) {
        std::vector<u8> data = good;
        c.damage(data);
        if (c.isSigned) sign(data);
        LapFile read;
        EXPECT_EQ(LapFile_Read(data, read), c.result) << LapFileResult_Text(c.result);
    }
    // Cuts the good file off at 0, 37, 74 bytes and so on. No shortened file may be read as whole.
    for (std::size_t size = 0; size < good.size(); size += 37) {
        LapFile read;
        EXPECT_NE(LapFile_Read({good.data(), size}, read), LapFileResult::Ok);
    }
}

TEST(LapShapes, ALapBecomesALoopWithoutAJump) {
    auto shape = Lap_Decimate(drive(900));
    ASSERT_TRUE(shape);
    EXPECT_EQ(shape->nodes.size(), 230u);
    // The lengths have to be worked out before the loop is checked and before airLength is read
    // below.
    NavPath_SegmentLengths(shape->nodes);
    EXPECT_TRUE(NavPath_IsClosedLoop(shape->nodes));
    const int before = shape->nodes.back().airLength;
    ASSERT_EQ(NavPath_CloseSeam(shape->nodes, true).status, SeamResult::Closed);
    EXPECT_LT(shape->nodes.back().airLength, before) << "the gap between the last and the first node was more than twice the others";
    // 230 nodes over 24,881 units lie about 109 apart, while the gap was about 251. Once the seam
    // is closed, no segment may be as long as 200 or as short as 40.
    for (const NavFrame& node : shape->nodes) {
        EXPECT_GT(node.airLength, 40);
        EXPECT_LT(node.airLength, 200);
    }
}

TEST(LapShapes, WhatIsNoLapIsRefused) {
    EXPECT_FALSE(Lap_Decimate(drive(3)));
    EXPECT_FALSE(Lap_Decimate(std::vector<LapSample>(100))) << "the kart stood still";
    // With 30 % of the circle missing, about 7,540 units lie between the ends. It still becomes
    // nodes, and is refused when the loop is checked and when the seam is to be closed.
    auto open = Lap_Decimate(drive(900, 0.3));
    NavPath_SegmentLengths(open->nodes);
    EXPECT_FALSE(NavPath_IsClosedLoop(open->nodes));
    EXPECT_EQ(NavPath_CloseSeam(open->nodes, false).status, SeamResult::TooWide);
    // The ends meet as well as in a good lap, but the whole circle is just about 1,885 units
    // round.
    auto small = Lap_Decimate(drive(900, 0.01, 300));
    NavPath_SegmentLengths(small->nodes);
    EXPECT_FALSE(NavPath_IsClosedLoop(small->nodes)) << "a turn on the spot";
}

TEST(LapStore, EveryRaceHasAFileOfItsOwnAndOthersAreLeftOut) {
    const WorkFolder folder;
    const std::vector<u8> data = written(fileOfDisc());
    EXPECT_EQ(NavRec_StoreFile(3, data), "ap-navpaths/navpath-3-001.navlap");
    EXPECT_EQ(NavRec_StoreFile(3, data), "ap-navpaths/navpath-3-002.navlap");
    // The next files are for the scan: one can't be read, one has a number without leading zeros,
    // and one holds a lap of track 3 under the name of track 5.
    WorkFolder::write("ap-navpaths/navpath-3-004.navlap", "damaged");
    WorkFolder::write("ap-navpaths/navpath-3-7.navlap", std::string(data.begin(), data.end()));
    WorkFolder::write("ap-navpaths/navpath-5-001.navlap", std::string(data.begin(), data.end()));
    // Counting goes by the names, so the damaged file is included. The pool reads the files and
    // keeps two of the four.
    EXPECT_EQ(NavRec_CountLapFiles(3), 4);
    EXPECT_EQ(NavRec_ScanPool({.level = 3}).entries.size(), 2u);
    EXPECT_EQ(NavRec_ScanPool({.level = 3}, "").entries.size(), 0u) << "a player without a name has recorded none of them";
    EXPECT_EQ(NavRec_ScanPool({.level = 3}, "BOB").entries.size(), 0u);
    EXPECT_EQ(NavRec_ScanPool({.level = 5}).skipped, 1u) << "the name says one track, the file another";
    // 001, 002, 004 and 999 are taken now. The next file fills the first hole and doesn't follow
    // the highest number.
    WorkFolder::write("ap-navpaths/navpath-3-999.navlap", "last");
    EXPECT_EQ(NavRec_StoreFile(3, data), "ap-navpaths/navpath-3-003.navlap") << "the next free number";
}
