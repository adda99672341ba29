// The parts of a level are found by their shapes, because their places differ between discs.
#include "core/ids/archive.h"
#include "core/ids/character.h"
#include "core/ids/geometry.h"
#include "game/engine/formats/level_ghosts.h"
#include "game/engine/formats/level_places.h"
#include "game/engine/formats/nav_path.h"
#include "tests/support/level_scene.h"
#include "tests/support/test_level.h"

#include <array>
#include <chrono>
#include <cstring>
#include <gtest/gtest.h>

using namespace ids;

namespace {
constexpr int Levels = Level::IronspireKeep + 1;
// A level's own data is the second file of its group, and a third file exists only where
// levelFiles() says 3; other levels pass an empty span in its place. The returned copy owns the
// bytes, so it has to outlive every LevelData taken from it.
LevelCopy copyOf(int level) {
    const int first = Archive::level(level);
    return LevelCopy_Make(TestLevel_File(first + 1), Archive::levelFiles(level) == 3 ? TestLevel_File(first + 2) : std::span<const u8>()).value();
}

// Indices of the header's words whose places can differ between discs.
std::vector<u32> freeWords() {
    std::vector<u32> words;
    for (u32 at = 4; at < sizeof(LevelHeader); at += 4) {
        // These byte offsets stay fixed: 12 and 16, for instance, keep words 3 and 4 where they
        // are. The first free words are therefore 1, 2 and 5.
        const bool certain = (at >= 12 && at < 20) || at == 60 || (at >= 108 && at < 216) || at == 308 || at == 328 || at == 332 || at == 392;
        if (!certain) words.push_back(at / 4);
    }
    return words;
}

// Imitates another disc by moving words of the header and of the mesh.
void shuffle(const LevelData& level) {
    static const std::vector<u32> words = freeWords();
    u32* const header = level.at<u32>(0);
    const u32 last = header[words.back()];
    // Turns the free words round by one place, from the back so that each value is read before it
    // is overwritten. Word 1 moves to word 2, word 2 skips the fixed ones to word 5, and the saved
    // last word ends up in word 1.
    for (std::size_t i = words.size() - 1; i; --i) header[words[i]] = header[words[i - 1]];
    header[words[0]] = last;
    LevelMesh& mesh = *level.find(level.header()->mesh);
    // The inner exchange puts the node count where the node pointer was, and the old pointer goes
    // to spare8. The mesh is looked up through the header after the rotation, so its pointer has
    // to be in a fixed word.
    mesh.spare8 = std::exchange(mesh.nodes.raw, mesh.nodeCount);
    mesh.nodeCount = 0;
}
}  // namespace

// The slower ghost races first.
TEST(LevelPlaces, AGhostIsFoundByTheShapeOfItsTape) {
    const LevelScene track(Level::DustbowlGorge, 1);
    constexpr CharacterId Ghosts[] = {CharacterId::Tickard, CharacterId::Zyrox};
    for (int i = 0; i < 2; ++i) {
        GhostTape* const tape = Level_GhostTape(track.level, i);
        ASSERT_TRUE(tape);
        EXPECT_EQ(tape->character, num(Ghosts[i]));
        // The tape is changed inside the level and its time is not put back. Later lookups
        // therefore see tapes without a time and must still return the same ghosts in the same
        // order.
        const i32 time = std::exchange(tape->raceTime, 0);
        EXPECT_NEAR(Level_GhostTape(track.level, i)->raceTime, time, 2 * 960) << "without the time, the records tell how long the run takes";
    }

    // What only looks like a short tape belongs to the ground or a model.
    struct {
        // The lookalike has a plausible length, sizeof other.stream, and a stream that begins with
        // a Place code, so neither of these alone may make it a tape.
        GhostTape head;
        u8 stream[11];
    } other{{-4, sizeof other.stream, 0, 0, 0, 0, 0, {1}}, {GhostCode::Place, 0, 0, 0, 0, 0, 0, 9}};
    std::memcpy(static_cast<void*>(&track.level + 1), &other, sizeof other);
    EXPECT_EQ(Level_GhostTape(track.level, 1)->character, num(Ghosts[1]));
    // The lookup must not only pass over the lookalike but also leave its bytes untouched.
    EXPECT_EQ(std::memcmp(&track.level + 1, &other, sizeof other), 0);
    const LevelScene arena(Level::BlastYard, 1);
    EXPECT_FALSE(Level_GhostTape(arena.level, 0));
}

TEST(LevelPlaces, AreFoundOnTheTestDisc) {
    LevelPlaceSearch search;
    for (int level = 0; level < Levels; ++level) {
        LevelCopy copy = copyOf(level);
        search.look(copy.data());
    }
    // The description is built only if the check fails, so at(0) is not reached when the order is
    // our own and there may be nothing to describe.
    EXPECT_TRUE(search.result().ownOrder) << LevelPlaces_Describe(search.result()).at(0);
}

TEST(LevelPlaces, OfAnotherDiscComeInOurOrder) {
    LevelPlaceSearch search;
    for (int level = 0; level < Levels; ++level) {
        LevelCopy copy = copyOf(level);
        // Every level is shuffled in the same way, because the search gathers what it sees in all
        // of them and has to arrive at one set of places.
        shuffle(copy.data());
        search.look(copy.data());
    }
    const LevelPlaces places = search.result();
    EXPECT_FALSE(places.ownOrder);
    for (int part = 0; part < LevelParts; ++part)
        EXPECT_TRUE(places.place[part] != LevelPlaces::Unknown || LevelPart(part) == LevelPart::Background) << part;  // none of these levels has a background

    for (int level = 0; level < Levels; ++level) {
        LevelCopy intact = copyOf(level), other = copyOf(level);
        shuffle(other.data());
        Level_ArrangeHeader(other.data(), places);
        const LevelHeader &a = *intact.data().header(), &b = *other.data().header();
        // Raw words can be compared between the two copies, since both come from the same file and
        // hold the same values wherever the copies lie in memory.
        EXPECT_EQ(a.models.raw, b.models.raw) << level;
        EXPECT_EQ(a.modelCount, b.modelCount) << level;
        EXPECT_EQ(a.objects.raw, b.objects.raw) << level;
        EXPECT_EQ(a.animatedTextures.raw, b.animatedTextures.raw) << level;
        EXPECT_EQ(a.animatedVertices.raw, b.animatedVertices.raw) << level;
        EXPECT_EQ(a.sky.raw, b.sky.raw) << level;
        EXPECT_EQ(a.background.raw, b.background.raw) << level;
        EXPECT_EQ(a.horizon.raw, b.horizon.raw) << level;
        EXPECT_EQ(a.flight.raw, b.flight.raw) << level;
        EXPECT_EQ(a.paths.raw, b.paths.raw) << level;
        EXPECT_EQ(a.pathCount, b.pathCount) << level;
        EXPECT_EQ(a.anglePaths.raw, b.anglePaths.raw) << level;
        EXPECT_EQ(a.anglePathCount, b.anglePathCount) << level;
        // The mesh was shuffled apart from the header, so this shows that the node pointer came
        // back from spare8 and the count from the place of the pointer.
        const LevelMesh &mesh = *intact.data().find(a.mesh), &found = *other.data().find(b.mesh);
        EXPECT_EQ(mesh.nodes.raw, found.nodes.raw) << level;
        EXPECT_EQ(mesh.nodeCount, found.nodeCount) << level;
    }
}

TEST(LevelPlaces, CheckpointsLeadForwards) {
    LevelCopy intact = copyOf(Level::MarlinBay), other = copyOf(Level::MarlinBay);
    const auto pointsOf = [](LevelCopy& copy) {
        const LevelHeader& header = *copy.data().header();
        return std::span(copy.data().find(header.checkpoints, header.checkpointCount), header.checkpointCount);
    };
    // Swapping both pairs makes the whole track run backwards. The intact copy goes through the
    // same arranging below, which must leave a track that already runs forwards alone.
    for (Checkpoint& point : pointsOf(other)) std::swap(point.next, point.previous), std::swap(point.otherNext, point.otherPrevious);
    for (LevelCopy* const copy : {&intact, &other}) {
        Level_ArrangeHeader(copy->data(), g_levelPlaces);
        EXPECT_EQ(pointsOf(*copy)[1].next, 2);
        EXPECT_EQ(pointsOf(*copy)[1].previous, 0);
    }
}

TEST(LevelPlaces, NoLevelIsSlowAsAWhole) {
    // Each case mixes three kinds of ground and states whether the snow has to give way. Snow on
    // everything does, with lanes to judge by; snow on a third of the blocks beside Track stays,
    // with or without lanes.
    constexpr struct {
        int level;
        std::array<u8, 3> kinds;  // of the ground, in turn along the lanes
        bool hasLanes, isRoad;
    } Cases[] = {{Level::MarlinBay, {Terrain::Snow, Terrain::Snow, Terrain::Snow}, true, true},
                 {Level::MarlinBay, {Terrain::Snow, Terrain::PackedEarth, Terrain::Mud}, true, true},
                 {Level::MarlinBay, {Terrain::Snow, Terrain::Snow, Terrain::Water}, true, true},
                 {Level::MarlinBay, {Terrain::Snow, Terrain::Track, Terrain::Track}, true, false},
                 {Level::BlastYard, {Terrain::Snow, Terrain::PackedEarth, Terrain::PackedEarth}, false, true},
                 {Level::BlastYard, {Terrain::Snow, Terrain::Track, Terrain::Track}, false, false}};
    for (const auto& [number, kinds, hasLanes, isRoad] : Cases) {
        LevelCopy copy = copyOf(number);
        const LevelData level = copy.data();
        const LevelMesh& mesh = *level.find(level.header()->mesh);
        const std::span blocks(level.find(mesh.blocks, mesh.blockCount), mesh.blockCount);
        // Kinds are dealt out in turn, so blocks 0, 3 and 6 get the first one. Trigger blocks keep
        // their terrain, yet the counts below include them.
        for (std::size_t i = 0; i < blocks.size(); ++i)
            if (!(blocks[i].quadFlags & QuadFlag::Trigger)) blocks[i].terrain = kinds[i % kinds.size()];
        for (int lane = 0; hasLanes && lane < 3; ++lane) {
            NavPath* const path = level.find(level.find(level.header()->lanes, 3)[lane]);
            // The frames of a lane follow directly behind its NavPath record.
            NavFrame* const frames = reinterpret_cast<NavFrame*>(path + 1);
            for (int i = 0; i < path->frameCount; ++i) frames[i].flags |= u16(kinds[std::size_t(i) % kinds.size()] << NavFlag::TerrainShift);
        }
        // Without lanes the decision has to come from the ground blocks alone.
        if (!hasLanes) level.header()->lanes.raw = 0;
        Level_ArrangeHeader(level, g_levelPlaces);
        // For a road not a single block may still be snow; otherwise at least one must have kept
        // it.
        EXPECT_EQ(std::ranges::count(blocks, u8(Terrain::Snow), &LevelBlock::terrain) == 0, isRoad) << number << hasLanes;
        EXPECT_EQ(std::ranges::count(blocks, u8(Terrain::Water), &LevelBlock::terrain) > 0, kinds[2] == Terrain::Water) << "a pool stays";
    }
}

TEST(LevelPlaces, WhatIsNoLaneStaysAsItIs) {
    LevelCopy copy = copyOf(Level::MarlinBay);
    const LevelData level = copy.data();
    for (int lane = 0; lane < 3; ++lane) {
        NavPath* const path = level.find(level.find(level.header()->lanes, 3)[lane]);
        // Without the magic number the record is no lane, although its frames now claim snow
        // throughout. Arranging must neither trust these frames nor write to them, hence the
        // comparison of all bytes.
        path->magic = 0;
        for (int i = 0; i < path->frameCount; ++i) reinterpret_cast<NavFrame*>(path + 1)[i].flags |= Terrain::Snow << NavFlag::TerrainShift;
    }
    const std::vector<u8> before = copy.bytes;
    Level_ArrangeHeader(level, g_levelPlaces);
    EXPECT_TRUE(copy.bytes == before);
}
