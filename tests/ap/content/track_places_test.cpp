/*
 * Checks where boxes and crystals are put on the levels, and how box placements are stored in
 * files. The first tests load real levels and require enough places, well apart and the same on
 * every run. A copied level with a second floor shows that a roof doesn't attract boxes. The file
 * tests work in a `WorkFolder` and send placements through writing, export and loading; the
 * placements are global, so a load or a set replaces what the previous step left.
 */
#include "ap/content/track_places.h"
#include "ap/runtime/box_placements.h"
#include "core/ids/archive.h"
#include "core/ids/level.h"
#include "game/engine/formats/level_places.h"
#include "tests/support/test_level.h"
#include "tests/support/work_folder.h"

#include <cmath>
#include <gtest/gtest.h>

namespace {
double distance(const SVec3& a, const SVec3& b) { return std::hypot(a.x - b.x, a.y - b.y, a.z - b.z); }
}  // namespace

TEST(TrackPlaces, EveryTrackHasRoomForItsBoxes) {
    for (int level = 0; level < ids::ApTrackCount; ++level) {
        LevelHeader* const header = TestLevel_Load(ids::Archive::level(level) + 1);
        const LevelData data = LevelData_Of(header);
        const std::vector<LevelPlace> places = LevelPlaces_AlongTrack(data, 15);
        ASSERT_EQ(places.size(), 15u) << level;
        EXPECT_EQ(places, LevelPlaces_AlongTrack(data, 15)) << "the same every time";
        for (std::size_t i = 0; i < places.size(); ++i) {
            // Comparing with the earlier places only is enough, because distance works both ways,
            // and it keeps a place from being compared with itself.
            for (std::size_t j = 0; j < i; ++j) EXPECT_GT(distance(places[i].position, places[j].position), 250) << level;
            for (u32 object = 0; object < header->instanceCount; ++object)
                EXPECT_GT(distance(places[i].position, header->instances[object].position), 250) << level;
        }
    }
}

TEST(TrackPlaces, ArenasHaveRoomForTwentyCrystals) {
    for (int level = 18; level < 25; ++level)
        EXPECT_EQ(LevelPlaces_InArena(LevelData_Of(TestLevel_Load(ids::Archive::level(level) + 1)), 20).size(), 20u) << level;
}

class RoofedTrack : public testing::TestWithParam<i32> {};  // the roof's height

// Puts a raised copy of the whole mesh above the track and expects exactly the places that were
// found without it.
TEST_P(RoofedTrack, HasNothingOnItsRoof) {
    LevelData data = LevelData_Of(TestLevel_Load(ids::Archive::level(ids::Level::MarlinBay) + 1));
    const std::vector<LevelPlace> open = LevelPlaces_AlongTrack(data, 15);
    const LevelMesh& mesh = *data.find(data.header()->mesh);
    const std::span blocks(data.find(mesh.blocks, mesh.blockCount), mesh.blockCount);
    const std::span vertices(data.find(mesh.vertices, mesh.vertexCount), mesh.vertexCount);

    // A copy with a second, higher floor over the whole track.
    const i32 up = GetParam();
    // Rounded up to a multiple of 4, so that the blocks behind the file are aligned: 101 bytes
    // would become 104.
    const std::size_t size = (data.bytes.size() + 3) / 4 * 4;
    std::vector<u8> bytes(size + 2 * blocks.size_bytes() + 2 * vertices.size_bytes());
    std::ranges::copy(data.bytes, bytes.begin());
    // The copy keeps the old base address, so the addresses inside the file now lead into the
    // copy.
    const LevelData roofed = {bytes, data.base};
    LevelBlock* const allBlocks = roofed.at<LevelBlock>(size);
    LevelVertex* const allVertices = roofed.at<LevelVertex>(size + 2 * blocks.size_bytes());
    // Floor 0 is copied as well, because the mesh has one address and one count for each array,
    // and both floors have to lie in a row.
    for (int floor = 0; floor < 2; ++floor) {
        for (std::size_t i = 0; i < vertices.size(); ++i) {
            // The reference is to the new vertex, so raising it leaves the source as it was.
            LevelVertex& vertex = allVertices[floor * vertices.size() + i] = vertices[i];
            vertex.position.y = i16(vertex.position.y + floor * up);
        }
        for (std::size_t i = 0; i < blocks.size(); ++i) {
            LevelBlock& block = allBlocks[floor * blocks.size() + i] = blocks[i];
            // Blocks refer to vertices by index. With 1000 vertices, index 5 of the upper floor
            // becomes 1005; without this the roof would reuse the ground's vertices. The block's
            // box has to rise with them.
            for (u16& vertex : block.vertex) vertex = u16(vertex + floor * vertices.size());
            block.boxMin.y = i16(block.boxMin.y + floor * up), block.boxMax.y = i16(block.boxMax.y + floor * up);
        }
    }
    // Changed last and only in the copy, since `blocks` and `vertices` were read through the
    // original mesh.
    LevelMesh& both = *roofed.find(roofed.header()->mesh);
    both.blockCount *= 2, both.vertexCount *= 2;
    both.blocks.raw = u32(data.base + size), both.vertices.raw = u32(both.blocks.raw + 2 * blocks.size_bytes());
    EXPECT_EQ(LevelPlaces_AlongTrack(roofed, 15), open);
}
INSTANTIATE_TEST_SUITE_P(Low, RoofedTrack, testing::Values(200, 400));

TEST(BoxPlacementFile, IsReadLineByLine) {
    const WorkFolder folder;
    // The second entry lacks a coordinate and the last one lacks its level, so both are dropped.
    // The third has no angle and gets 0. The missing comma before the last line does no harm to
    // the entry before it.
    WorkFolder::write(BoxFileName, "{\n"
                                   "  {\"level_id\": 3, \"pos\": [1, -2, 3], \"rot_y\": 1024},\n"
                                   "  {\"level_id\": 3, \"pos\": [1, 2]},\n"
                                   "  {\"level_id\": 4, \"pos\": [7,8,9]}\n"
                                   "  {\"pos\": [7, 8, 9]}");
    ApBoxPlacements_Load(false);
    const std::vector<BoxPlacement>& all = BoxPlacements_Get().all;
    ASSERT_EQ(all.size(), 2u);
    EXPECT_EQ(all[0].position.y, -2);
    EXPECT_EQ(all[0].angle, 1024);
    EXPECT_EQ(all[1].angle, 0);
    EXPECT_EQ(BoxPlacements_Of(3).size(), 1u);
}

TEST(BoxPlacementFile, AnAuthorsFileComesBackAndIsHandedInByTrack) {
    const WorkFolder folder;
    WorkFolder::write("box-submissions/retail-OF_NO_TRACK.json", "old");
    // The list names the files of an earlier export, which the next export clears away when they
    // are out of date. The second name leads out of the folder, and that file has to survive
    // although it is listed.
    WorkFolder::write("box-submissions/exported.txt", "box-submissions/retail-OF_NO_TRACK.json\nbox-submissions/../other.json\n");
    WorkFolder::write("other.json", "not ours");
    const std::vector<BoxPlacement> placed = {{5, {1, 2, 3}, 4}, {18, {-7, -8, -9}, 0}};
    BoxPlacements_Set(placed);
    ASSERT_TRUE(ApBoxPlacements_WriteAuthoring());
    const BoxExport result = ApBoxPlacements_ExportSubmissions();
    EXPECT_TRUE(result.isWhole);
    EXPECT_EQ(WorkFolder::read("other.json"), "not ours");
    EXPECT_EQ(WorkFolder::read("box-submissions/retail-OF_NO_TRACK.json"), "") << "no longer current";
    // Level 18 goes to the file named after its track, and an angle of 0 is written out too.
    EXPECT_NE(WorkFolder::read("box-submissions/retail-BLAST_YARD.json").find("{\"pos\": [-7, -8, -9], \"rot_y\": 0}\n"), std::string::npos);
    // Reads back what `ApBoxPlacements_WriteAuthoring` wrote, in the same order.
    ApBoxPlacements_Load(true);
    ASSERT_EQ(BoxPlacements_Get().all.size(), 2u);
    EXPECT_EQ(BoxPlacements_Get().all[1].level, 18);
    EXPECT_EQ(BoxPlacements_Get().all[1].position.z, -9);
    ApBoxPlacements_Load(false);
}
