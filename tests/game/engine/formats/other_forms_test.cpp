// Levels that differ from those of the usual test disc.
#include "core/ids/archive.h"
#include "game/engine/formats/level_gate.h"
#include "game/engine/formats/level_places.h"
#include "game/engine/formats/sky_form.h"
#include "tests/support/test_level.h"

#include <cstring>
#include <gtest/gtest.h>

using namespace ids;

namespace {
LevelCopy copyOf(int level) { return LevelCopy_Make(TestLevel_File(Archive::level(level) + 1)).value(); }

// Calls change for each triangle of every sector of the sky, by reference, so that the level
// itself is altered. The level must have a sky.
template <class Change> void eachTriangle(const LevelData& level, Change&& change) {
    for (const SkySector& sector : level.find(level.header()->sky)->sectors)
        for (u32 i = 0; i < sector.triangleCount; ++i) change(level.find(sector.triangles, sector.triangleCount)[i]);
}
void cornersToWays(const LevelData& level) {
    eachTriangle(level, [](SkyTriangle& one) {
        // Turns the index of a corner into its distance in bytes from the start of the vertex
        // list, so index 2 becomes twice the size of a vertex.
        for (u16& corner : one.vertex) corner = u16(corner * sizeof(SkyVertex));
    });
}
void depthsToWays(const LevelData& level) {
    // Here the step is 4 bytes: depth 5 becomes 20.
    eachTriangle(level, [](SkyTriangle& one) { one.depth = u16(one.depth * 4); });
}
IconHeader& icons(const LevelData& level) { return *level.find(level.header()->icons); }
}  // namespace

TEST(OtherForms, BecomeTheUsualOne) {
    struct Case {
        const char* what;
        void (*change)(const LevelData& level);
    };
    constexpr Case Cases[] = {
        {"ways to the corners of the sky", cornersToWays},
        {"ways to its places in the picture", depthsToWays},
        {"both", [](const LevelData& l) { cornersToWays(l), depthsToWays(l); }},
        {"groups of icons before their count", [](const LevelData& l) { std::swap(icons(l).groupCount, icons(l).groups.raw); }},
    };
    LevelCopy usual = copyOf(0);
    // The usual level passes the gate as well, so the comparison below is between two levels that
    // have both been through it.
    ASSERT_FALSE(LevelGate_Pass(usual.data()).refusal);
    for (const Case& one : Cases) {
        LevelCopy other = copyOf(0);
        one.change(other.data());
        EXPECT_TRUE(LevelGate_Pass(other.data()).leftOut.empty()) << one.what;
        EXPECT_EQ(other.bytes, usual.bytes) << one.what;
    }
}

TEST(OtherForms, TheRecordOfASkyMayHaveShortCountsBeforeItsLists) {
    LevelCopy copy = copyOf(0);
    const LevelData level = copy.data();
    const u32 at = level.offsetOf(level.header()->sky.raw);
    // Taken by value, because the words written next overlay the same record.
    const Skybox usual = *level.at<Skybox>(at);
    u32* word = level.at<u32>(at);
    *word++ = usual.vertexCount;
    *word++ = usual.vertices.raw;
    // Two counts share a word, with the even sector in the low half: counts 3 and 5 give 3 + 5 *
    // 65536 = 327683. The eight counts thus take four words, and the triangle pointers follow
    // them.
    for (int i = 0; i < 8; i += 2) *word++ = usual.sectors[i].triangleCount | usual.sectors[i + 1].triangleCount << 16;
    for (const SkySector& sector : usual.sectors) *word++ = sector.triangles.raw;
    EXPECT_TRUE(LevelGate_Pass(level).leftOut.empty());
    // Reading the record back in the form chosen for this header must give the usual Skybox byte
    // for byte, so no count or pointer may end up with the wrong sector.
    const Skybox found = SkyForm_Read(level.at<u32>(at), Level_SkyForm(*level.header()));
    EXPECT_EQ(std::memcmp(&found, &usual, sizeof usual), 0);
}

TEST(OtherForms, GroupsOfIconsWithoutACountAreCounted) {
    LevelCopy copy = copyOf(0);
    const LevelData level = copy.data();
    const u32 count = std::exchange(icons(level).groupCount, 0);
    LevelGate_Pass(level);
    EXPECT_GE(icons(level).groupCount, count);  // may be more, since the following data can look like another group
}

TEST(OtherForms, SomeDamagedLevelsCostTheOthersNothing) {
    LevelPlaceSearch search;
    for (int number = 0; number < 25; ++number) {
        LevelCopy copy = copyOf(number);
        Skybox* const sky = copy.data().find(copy.data().header()->sky);
        if (sky) sky->sectors[3].triangleCount = 0;  // an empty sector with a valid pointer
        // Levels 0, 4, 8 and so on lose their vertex count too, where they have a sky. The
        // evidence of the remaining levels must outweigh these.
        if (sky && number % 4 == 0) sky->vertexCount = 0;
        search.look(copy.data());
    }
    EXPECT_TRUE(search.result().ownOrder);
}

TEST(OtherForms, TheZoneOfABlockIsFoundByTheLanes) {
    for (const std::size_t place : {0, 1, 2}) {
        LevelPlaceSearch search;
        // Builds a level whose blocks keep their checkpoint in one of the spare bytes. The swap
        // loses nothing, so arranging can restore the level completely.
        const auto other = [&](int number) {
            LevelCopy copy = copyOf(number);
            const LevelMesh& mesh = *copy.data().find(copy.data().header()->mesh);
            for (u32 i = 0; i < mesh.blockCount; ++i) {
                LevelBlock& block = copy.data().find(mesh.blocks, mesh.blockCount)[i];
                std::swap(block.checkpoint, block.spare57[place]);
            }
            return copy;
        };
        // Each copy is gone once its call to look() ends, so the search has to keep its findings
        // rather than pointers into the level.
        for (int number = 0; number < 18; ++number) search.look(other(number).data());
        const LevelPlaces places = search.result();
        // The header was not touched, so the order still counts as our own even though the byte in
        // the blocks has moved.
        EXPECT_TRUE(places.ownOrder);
        LevelCopy arranged = other(5);
        Level_ArrangeHeader(arranged.data(), places);
        EXPECT_EQ(arranged.bytes, copyOf(5).bytes) << place;
    }
}
