// Good levels pass the gate with all their parts. Damaged levels that pass must be usable.
#include "core/ids/archive.h"
#include "core/ids/geometry.h"
#include "core/ids/level.h"
#include "game/draw/frame_passes.h"
#include "game/draw/sky.h"
#include "game/draw/tex_patterns.h"
#include "game/draw/view_visibility.h"
#include "game/engine/formats/camera_format.h"
#include "game/engine/formats/level_gate.h"
#include "game/engine/formats/mover_format.h"
#include "game/engine/loading/level_setup.h"
#include "game/world/collision/coll.h"
#include "game/world/robot/robot.h"
#include "tests/support/level_scene.h"
#include "tests/support/test_level.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <gtest/gtest.h>
#include <random>

using namespace ids;

namespace {
// Gives each caller its own copy to damage. A level of three files has a second part in the file
// after its main one; for the others that part is an empty span. value() throws if no copy could
// be made.
LevelCopy copyOf(int level) {
    const int first = Archive::level(level);
    const bool split = Archive::levelFiles(level) == 3;
    return LevelCopy_Make(TestLevel_File(first + 1), split ? TestLevel_File(first + 2) : std::span<const u8>()).value();
}

// Asserts nothing: a damaged level that should not have passed shows itself by a crash or a hang.
// The driver bit lists and the lanes are set up before the first view is built, then the ground is
// searched for under both eye positions.
void useLevel(LevelScene& scene) {
    GameState& game = scene.game;
    LevelHeader& level = scene.level;
    Level_AllocDriverBitLists(game);
    Vis_UpdateViews(game, &level);
    Robot_BindLanes(&level);
    AnimTex_AdvanceLevelLists(&level, 40);
    AnimTex_Advance(&level, level.animatedTextures, 40);
    TexPatterns_Step(&level, 40);
    for (const LVec3& eye : {LVec3{0, 300, -2560}, LVec3{0, 900, 2560}}) {
        scene.look(0, eye, {eye.x + 1000, eye.y - 200, eye.z + 100});
        scene.build();
        SVec3 point = {i16(eye.x), 2000, i16(eye.z)};
        Coll_FindGroundBelow(point);
    }
}

class Damager {
public:
    // A fixed seed makes a failing run repeatable.
    explicit Damager(u32 seed) : m_random(seed) {}
    // The limit must not be 0, since it is a divisor.
    u32 below(std::size_t limit) { return u32(m_random() % limit); }

    void damage(const LevelData& level) {
        const u32 words = u32(level.bytes.size() / 4), changes = 1 + below(4);
        for (u32 i = 0; i < changes; ++i) {
            // One change in three hits the header, because a few words there lead to all other
            // parts and would rarely be hit by chance in a large level.
            const u32 near = below(3) ? below(words) : below(sizeof(LevelHeader) / 4);
            u32& word = *level.at<u32>(u64(near) * 4);
            // Mixes extreme numbers, addresses inside the level and at its edge, and small changes
            // to the present word. The shift binds tighter than the xor, so one entry flips a
            // single bit. Both random entries are drawn even if another one is chosen, so a change
            // to this list alters all later damage for the same seed.
            const u32 nasty[] = {0,          1,
                                 0x7FFFFFFF, 0x80000000,
                                 0xFFFFFFFF, level.base + u32(level.bytes.size()) - 4,
                                 level.base, level.base + 4 * below(words),
                                 word + 4,   word ^ 1u << below(32),
                                 0x00400000, ConsoleBase + ConsoleSize - 4};
            word = nasty[below(std::size(nasty))];
        }
    }

private:
    std::mt19937 m_random;
};
}  // namespace

TEST(LevelGate, EveryLevelOfTheDiscPassesUnchanged) {
    for (int number = 0; number < LevelCount; ++number) {
        LevelCopy copy = copyOf(number);
        const std::vector<u8> before = copy.bytes;
        const auto start = std::chrono::steady_clock::now();
        const GateVerdict verdict = LevelGate_Pass(copy.data(), isDrivenLevel(number));
        const auto micros = std::chrono::duration_cast<std::chrono::microseconds>(std::chrono::steady_clock::now() - start).count();
        if (std::getenv("VEK_TEST_GATE_TIMES")) std::printf("level %d: %zu bytes, %ld us\n", number, copy.bytes.size(), long(micros));
        EXPECT_FALSE(verdict.refusal) << number << verdict.refusal;
        // The message is evaluated only on failure, when leftOut has a first element.
        EXPECT_TRUE(verdict.leftOut.empty()) << number << ": " << verdict.leftOut[0];
        copy.data().header()->visibility = reinterpret_cast<const LevelHeader*>(before.data())->visibility;  // the gate always clears this pointer
        // The bound of at + 8 keeps the read of the following word inside the file.
        for (std::size_t at = 0; at + 8 <= before.size(); at += 4) {
            const auto wordOf = [](const std::vector<u8>& bytes, std::size_t place) { return *reinterpret_cast<const u32*>(bytes.data() + place); };
            // A table of textures that starts where the colours start has no entries. The two
            // pointers stand side by side and are equal, and the gate clears the first. No other
            // difference is accepted.
            const bool isEmptyTable = !wordOf(copy.bytes, at) && wordOf(before, at) == wordOf(before, at + 4);  // of textures; leads to the model's colours
            ASSERT_TRUE(isEmptyTable || wordOf(copy.bytes, at) == wordOf(before, at)) << "level " << number << ", byte " << at;
        }
    }
}

TEST(LevelGate, TakesOutWhatLeadsAstray) {
    // Pairs a kind of damage with the one name that the gate must then report. The functions
    // capture nothing, so plain function pointers suffice.
    struct Case {
        const char* leftOut;
        void (*damage)(const LevelData& level);
    };
    // Staying inside the level is not enough: the second case points the moving vertices at the
    // objects, and the list of objects is shifted by 4 bytes so that it no longer meets the start
    // of a record. Other cases use indices far beyond what they refer to.
    const Case cases[] = {
        {"moving vertices", [](const LevelData& l) { l.find(l.header()->animatedVertices)->vertex.raw = 0x00401000; }},
        {"moving vertices", [](const LevelData& l) { l.find(l.header()->animatedVertices)->vertex.raw = l.header()->instances.raw; }},
        {"sky", [](const LevelData& l) { l.find(l.find(l.header()->sky)->sectors[0].triangles)->depth = 5000; }},
        {"sky", [](const LevelData& l) { l.find(l.find(l.header()->sky)->sectors[3].triangles)->vertex[1] = 5000; }},
        {"objects", [](const LevelData& l) { l.find(l.header()->instances)->model.raw = 0x1000; }},
        {"list of objects", [](const LevelData& l) { l.find(l.header()->objects)->raw += 4; }},
        {"pieces of ground", [](const LevelData& l) { l.find(l.find(l.header()->mesh)->blocks)->vertex[8] = 0xFFFF; }},
        {"lanes", [](const LevelData& l) { l.find(l.header()->lanes)[1].raw = 0xFFFFFFF0; }},
    };
    int seen = 0;
    for (int number = 0; number < 18; ++number) {
        LevelCopy good = copyOf(number);
        const LevelHeader& header = *good.data().header();
        // The cases need a level with both moving vertices and a sky. The first one found serves
        // for all of them, then the loop ends.
        if (!header.animatedVertexCount || !header.sky) continue;
        for (const Case& one : cases) {
            LevelCopy copy = copyOf(number);
            one.damage(copy.data());
            const GateVerdict verdict = LevelGate_Pass(copy.data());
            EXPECT_FALSE(verdict.refusal) << one.leftOut;
            // Comparing the whole list also proves that nothing else was left out along with the
            // damaged part.
            EXPECT_EQ(verdict.leftOut, std::vector<std::string>{one.leftOut});
            ++seen;
        }
        break;
    }
    // Without this the test would pass without a single check if no level had both parts.
    EXPECT_GT(seen, 0);

    LevelCopy empty = copyOf(0);
    empty.data().header()->mesh = nullptr;
    // Missing ground is a reason to refuse the level, not a part to leave out. The second argument
    // decides whether ground is required, and it is unless the caller says otherwise.
    EXPECT_STREQ(LevelGate_Pass(empty.data()).refusal, "The level has no ground.");
    EXPECT_EQ(LevelGate_Pass(empty.data(), false).refusal, nullptr) << "a scene needs none";
}

TEST(LevelGate, GroundMayBeUndivided) {
    LevelScene garage(Level::Garage, 1);
    // A single node means that the root of the collision tree is itself a leaf, so the search has
    // no inner node to start from.
    ASSERT_EQ(garage.level.mesh->nodeCount, 1u);
    // The search starts at height 900 above the start position and writes the height it finds back
    // to point.y.
    SVec3 point = {garage.level.start[0].position.x, 900, garage.level.start[0].position.z};
    ASSERT_TRUE(Coll_FindGroundBelow(point));
    EXPECT_NEAR(point.y, garage.level.start[0].position.y, 16);
}

// Each case runs on the first level in which its damage is possible.
TEST(LevelGate, RemovesPathsThatLeadOutside) {
    constexpr u32 IntoTheProgram = 0x00401000;
    // The header declares this pointer with another type, so it is reinterpreted before find can
    // yield a MoverTable.
    const auto movers = [](const LevelData& l) { return l.find(reinterpret_cast<ConsolePtr<MoverTable>&>(l.header()->movers)); };
    // Returns null if no mover has a path, which makes the case below move on to the next level.
    const auto firstPath = [=](const LevelData& l) -> MoverPath* {
        const MoverTable* const table = movers(l);
        for (u32 i = 0; table && i < table->count; ++i)
            if (const MoverParameters* const p = l.find(l.find(table->entries, table->count)[i].parameters); p && p->path.raw) return l.find(p->path);
        return nullptr;
    };
    // Each function damages a level and returns true, or returns false if the level lacks the
    // part. The assignment after && does both: it runs only when the part exists, and its value is
    // not zero. The count of 0x40000000 is chosen for its size: times 4 it is 2^32, which is 0 in
    // 32 bits, so a careless size check would accept it.
    const std::vector<std::pair<const char*, std::function<bool(const LevelData&)>>> cases = {
        {"paths",
         [](const LevelData& l) {
             LevelPath* const path = l.find(l.header()->paths);
             return path && (path->points.raw = IntoTheProgram);
         }},
        {"map", [](const LevelData& l) { return l.find(l.header()->spawns) && (l.find(l.header()->spawns)->map.raw = IntoTheProgram); }},
        {"movers", [=](const LevelData& l) { return movers(l) && (movers(l)->entries.raw = IntoTheProgram); }},
        {"movers", [=](const LevelData& l) { return movers(l) && (movers(l)->count = 0x40000000); }},
        {"paths of movers", [=](const LevelData& l) { return firstPath(l) && (firstPath(l)->points.raw = IntoTheProgram); }},
        {"zones", [](const LevelData& l) { return l.header()->gates.raw = IntoTheProgram; }},
        {"cameras of zones", [](const LevelData& l) { return l.header()->cameraZones.raw = IntoTheProgram; }},
        {"flight", [](const LevelData& l) { return l.header()->flight.raw = IntoTheProgram; }},
        {"flight to the start", [](const LevelData& l) { return l.header()->flyIn.raw = IntoTheProgram; }},
        {"places of scenes", [](const LevelData& l) { return l.header()->podiumPlace.raw = IntoTheProgram; }},
        {"table of objects", [](const LevelData& l) { return l.header()->objectTable.raw = IntoTheProgram; }},
    };
    for (const auto& [leftOut, damage] : cases) {
        int level = 0;
        for (; level < LevelCount; ++level) {
            LevelCopy copy = copyOf(level);
            // The function changed nothing here, so the copy is dropped and the next level tried.
            // If none fits, level reaches LevelCount and the check after the loop fails.
            if (!damage(copy.data())) continue;
            EXPECT_EQ(LevelGate_Pass(copy.data()).leftOut, std::vector<std::string>{leftOut});
            break;
        }
        EXPECT_LT(level, LevelCount) << "no level has " << leftOut;
    }
}

// The game changes the colours of vertices, so icons must not overlap vertices.
TEST(LevelGate, IconsDoNotLieInWhatTheGameWrites) {
    LevelCopy copy = copyOf(Level::WyrmQuarry);
    const LevelData level = copy.data();
    const IconHeader* const icons = level.find(level.header()->icons);
    ASSERT_TRUE(icons && icons->groupCount && icons->count);
    IconGroup* const group = level.find(level.find(icons->groups)[0]);
    const LevelMesh* const mesh = level.find(level.header()->mesh);
    // The group now takes its list of icons from the start of the vertices, and the first word
    // there is made to point at a real icon. Every pointer therefore resolves, and the overlap
    // alone is wrong. The gate must empty the group but keep the level.
    group->icons.raw = mesh->vertices.raw;
    group->count = 1;
    *level.find(group->icons) = icons->entries;
    EXPECT_EQ(LevelGate_Pass(level).refusal, nullptr);
    EXPECT_EQ(group->count, 0);
}

// Each block leads to one of two very long lists of objects. Drawing all objects of such a list would take too long.
TEST(LevelGate, LongListsAreWalkedOnce) {
    constexpr u32 Entries = 200000;
    LevelCopy copy = copyOf(Level::WyrmQuarry);
    // The old size is where the added data begins. The instance pointer is read now because a
    // copy.data() taken before the resize may refer to memory that the vector has since given up.
    const u32 lists = u32(copy.bytes.size()), instance = copy.data().header()->instances.raw;
    // Room for two visibility records followed by two lists. The extra entry of each list stays
    // zero, as resize fills with zeros, and so ends the list.
    copy.bytes.resize(lists + 2 * (sizeof(LevelVisibility) + 4 * (Entries + 1)));
    const LevelData level = copy.data();
    const LevelMesh& mesh = *level.find(level.header()->mesh);
    const u32 first = lists + 2 * u32(sizeof(LevelVisibility));
    for (u32 i = 0; i < 2; ++i) {
        const u32 list = first + i * 4 * (Entries + 1);
        level.at<LevelVisibility>(lists + i * sizeof(LevelVisibility))->instances.raw = level.base + list;
        // Every entry names the same real object, so no single entry is wrong and only the length
        // can be objected to.
        std::fill_n(level.at<u32>(list, Entries), Entries, instance);
    }
    LevelBlock* const blocks = level.find(mesh.blocks, mesh.blockCount);
    // Even blocks get the first record and odd ones the second, so a gate that walked the list
    // anew for each block would take very long.
    for (u32 i = 0; i < mesh.blockCount; ++i) blocks[i].lists.raw = level.base + lists + i % 2 * u32(sizeof(LevelVisibility));
    const GateVerdict verdict = LevelGate_Pass(level);
    EXPECT_EQ(verdict.refusal, nullptr);
    EXPECT_EQ(verdict.leftOut, std::vector<std::string>{"what a place sees"});
    EXPECT_FALSE(blocks[1].lists);
}

// Each leaf contains the whole ground, which would make a search for collisions far too slow.
TEST(LevelGate, LeavesShareTheirGroundWithinReason) {
    // A full binary tree with 8191 inner nodes has 8192 leaves, 16383 nodes in all. The highest
    // index, 16382, still fits the 14 bits that are used below to read a child.
    constexpr u32 Inner = 8191, Nodes = 2 * Inner + 1;
    constexpr u16 Leaf = 1;
    LevelCopy copy = copyOf(Level::WyrmQuarry);
    const u32 tree = u32(copy.bytes.size());
    copy.bytes.resize(tree + Nodes * sizeof(CollNode));
    const LevelData level = copy.data();
    LevelMesh& mesh = *level.find(level.header()->mesh);
    CollNode* const nodes = level.at<CollNode>(tree, Nodes);
    for (u32 i = 0; i < Nodes; ++i) {
        // Every node gets the box of the old root, so no box can rule out a branch during a
        // search. mesh.nodes must still lead to the old tree here and is therefore replaced only
        // after the loop.
        nodes[i].boxMin = level.find(mesh.nodes)->boxMin;
        nodes[i].boxMax = level.find(mesh.nodes)->boxMax;
        nodes[i].flags = i < Inner ? 0 : Leaf;
        if (i < Inner)
            nodes[i].inner.child[0] = u16(2 * i + 1), nodes[i].inner.child[1] = u16(2 * i + 2);
        else
            nodes[i].leaf.blocks = {mesh.blockCount, mesh.blocks};
    }
    mesh.nodes.raw = level.base + tree;
    mesh.nodeCount = Nodes;
    const GateVerdict verdict = LevelGate_Pass(level);
    EXPECT_EQ(verdict.refusal, nullptr);
    EXPECT_EQ(verdict.leftOut, std::vector<std::string>{"pieces of ground"});
    u32 leaves = 0;
    // 0xFFFF marks a child that was taken out. It has to be tested first, since masked with 0x3FFF
    // it becomes 16383, one past the last node.
    for (u32 i = 0; i < Inner; ++i)
        for (const u16 child : nodes[i].inner.child) leaves += child != 0xFFFF && nodes[child & 0x3FFF].flags & Leaf;
    EXPECT_EQ(leaves, 2u) << "what one leaf has may stand in another one";
}

// The second record names a checkpoint that the level lacks.
TEST(LevelGate, CamerasOfZonesEndAtTheFirstDamagedRecord) {
    // The first value is the number of records. They differ in length: the first two take ten
    // values each, the third only three.
    constexpr i16 Records[] = {3, 0, CameraRulePath, 1, 64, 0, 0, 0, 0, 0, 0, 1, CameraRulePath, 9999, 64, 0, 0, 0, 0, 0, 0, 2, 0, 0};
    LevelCopy copy = copyOf(0);
    const u32 at = u32(copy.bytes.size());
    copy.bytes.resize(at + sizeof Records);
    std::memcpy(copy.bytes.data() + at, Records, sizeof Records);
    const LevelData level = copy.data();
    level.header()->cameraZones.raw = level.base + at;
    EXPECT_EQ(LevelGate_Pass(level).leftOut, std::vector<std::string>{"cameras of zones"});
    // The count was 3 and is now 1: the record before the damaged one stays, and the one after it
    // goes too.
    EXPECT_EQ(*level.at<i16>(at), 1);
}

TEST(LevelGate, ABadPointerLeavesTheRestOfTheFile) {
    std::vector<u8> file(TestLevel_File(Archive::level(0) + 1).begin(), TestLevel_File(Archive::level(0) + 1).end());
    constexpr u32 Nonsense = 0x7FFFFFF0;
    // The level must have had this part, or the zero expected below would prove nothing.
    ASSERT_NE(copyOf(0).data().header()->spawns.raw, 0u);
    // The header starts 4 bytes into the file, hence the added 4.
    std::memcpy(file.data() + 4 + offsetof(LevelHeader, spawns), &Nonsense, 4);
    auto copy = LevelCopy_Make(file);
    ASSERT_TRUE(copy);
    // LevelCopy_Make has already cleared the pointer, before the gate sees the level.
    EXPECT_EQ(copy->data().header()->spawns.raw, 0u);
    EXPECT_FALSE(LevelGate_Pass(copy->data()).refusal);
}

TEST(ModelGate, RefusesARacerThatLeadsIntoTheProgram) {
    const auto copy = [] { return LevelCopy_Make(TestLevel_File(Archive::SingleModel0), {}, sizeof(ModelRecord)).value(); };
    // Damages every level of detail and tells whether the model still passes. The span is formed
    // once before the loop, so a function may overwrite model.lods or lodCount without disturbing
    // the iteration.
    const auto passes = [&](void (*damage)(ModelRecord & model, ModelLod & lod)) {
        LevelCopy racer = copy();
        ModelRecord& model = *racer.data().at<ModelRecord>(0);
        for (ModelLod& lod : std::span(racer.data().find(model.lods), std::size_t(model.lodCount))) damage(model, lod);  // a sound one would replace the others
        return ModelGate_PassAlone(racer.data());
    };
    EXPECT_TRUE(passes([](ModelRecord&, ModelLod&) {}));
    EXPECT_FALSE(passes([](ModelRecord& model, ModelLod&) { model.lods.raw = 0x00401000; }));
    EXPECT_FALSE(passes([](ModelRecord& model, ModelLod&) { model.lodCount = 30000; }));
    // Pointer and count must vanish together. If either is zero the model still passes, but the
    // gate clears the other one as well, so later code may rely on either.
    LevelCopy unseen = copy();
    unseen.data().at<ModelRecord>(0)->lods = nullptr;
    EXPECT_TRUE(ModelGate_PassAlone(unseen.data()));
    EXPECT_EQ(unseen.data().at<ModelRecord>(0)->lodCount, 0) << "nobody may look for them";
    LevelCopy uncounted = copy();
    uncounted.data().at<ModelRecord>(0)->lodCount = 0;
    EXPECT_TRUE(ModelGate_PassAlone(uncounted.data()));
    EXPECT_FALSE(uncounted.data().at<ModelRecord>(0)->lods) << "nor follow them uncounted";
    EXPECT_FALSE(passes([](ModelRecord&, ModelLod& lod) { lod.commands.raw = 0x00401000; }));
    EXPECT_FALSE(passes([](ModelRecord&, ModelLod& lod) { lod.colours.raw = 0xFFFFFFF0; }));
}

TEST(ModelGate, AnEmptyTableOfTexturesLeadsNowhere) {
    LevelCopy racer = LevelCopy_Make(TestLevel_File(Archive::SingleModel0), {}, sizeof(ModelRecord)).value();
    // This refers into the bytes of the copy, so the change made by the gate shows up here.
    const ModelLod& lod = *racer.data().find(racer.data().at<ModelRecord>(0)->lods);
    // The precondition: textures and colours start at the same address, so there are no textures
    // in between.
    ASSERT_EQ(lod.textures.raw, lod.colours.raw);
    ASSERT_TRUE(ModelGate_PassAlone(racer.data()));
    EXPECT_FALSE(lod.textures) << "a colour would be taken for a texture";
}

// A second pass must change nothing. A change would mean that the repair of one part had damaged another.
TEST(LevelGate, WhatHasPassedPassesAgainUnchanged) {
    Damager damager(2);
    int passed = 0;
    for (int i = 0; i < 2000; ++i) {
        LevelCopy copy = copyOf(i % 18);
        damager.damage(copy.data());
        // A refused level is not used, so nothing is asked of its contents.
        if (LevelGate_Pass(copy.data()).refusal) continue;
        const std::vector<u8> before = copy.bytes;
        EXPECT_FALSE(LevelGate_Pass(copy.data()).refusal);
        ASSERT_TRUE(copy.bytes == before) << i;
        ++passed;
    }
    // More than half must pass, or the comparison above would have tested too little.
    EXPECT_GT(passed, 1000);
}

// VEK_FUZZ_SECONDS=900 lets this test run for 900 seconds.
TEST(LevelGate, WhatPassesCanBeDrawnAndDriven) {
    const char* const wanted = std::getenv("VEK_FUZZ_SECONDS");
    // Without the variable the end is now, which leaves the minimum of four rounds.
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(wanted ? std::atoi(wanted) : 0);
    Damager damager(1);
    int passed = 0;
    for (int round = 0; round < 4 || std::chrono::steady_clock::now() < end; ++round) {
        // Every fourth round, the first included, takes the garage, and the others pick one of the
        // first 18 levels. The pick draws from the damager too, so the seed fixes both level and
        // damage.
        const int number = round % 4 ? int(damager.below(18)) : int(Level::Garage);
        LevelScene scene(number, 1);
        // A view of the level inside the scene, not a copy, so the damage reaches what useLevel
        // draws.
        const LevelData level = LevelData_Of(&scene.level);
        const std::vector<u8> intact(level.bytes.begin(), level.bytes.end());
        for (int i = 0; i < 40; ++i) {
            // Damage and gate both write to the level, so each of the 40 tries has to start from
            // the intact bytes.
            std::copy(intact.begin(), intact.end(), level.bytes.begin());
            damager.damage(level);
            if (LevelGate_Pass(level, isDrivenLevel(number)).refusal) continue;
            ++passed;
            useLevel(scene);
        }
    }
    // Four rounds make 160 tries, so about a third must pass even in the shortest run.
    EXPECT_GT(passed, 50);
}
