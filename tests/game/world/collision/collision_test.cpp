// Collisions with a course of the test disc, intact and damaged.
#include "core/ids/archive.h"
#include "core/ids/geometry.h"
#include "core/ids/object.h"
#include "game/engine/game_globals.h"
#include "game/engine/scratchpad.h"
#include "game/world/collision/coll.h"
#include "game/world/collision/collision_block.h"
#include "psx/gte/mat3d.h"
#include "tests/support/test_level.h"
#include <algorithm>
#include <cmath>
#include <cstring>
#include <gtest/gtest.h>
#include <random>

using namespace ids;

namespace {
// Each row picks three of a block's nine vertices. Their order matters: it decides which way the
// normal computed in trianglesOf points, and with it which side counts as the front.
constexpr int FineSet[8][3] = {{0, 4, 5}, {4, 6, 5}, {6, 4, 1}, {5, 6, 2}, {8, 6, 7}, {7, 3, 8}, {1, 7, 6}, {2, 6, 8}};

// One triangle of the reference geometry, with a normal of length 1 and the flags of the block it
// came from.
struct Triangle {
    Vec3d a, b, c, normal;
    u32 flags;
};
Vec3d wide(const SVec3& v) { return {double(v.x), double(v.y), double(v.z)}; }
Vec3d mix(const Vec3d& a, const Vec3d& b, double t) { return a + (b - a) * t; }
double lengthOf(const Vec3d& v) { return std::sqrt(Vec3d_Dot(v, v)); }

// Lists the triangles of all blocks, so that the tests can try each one without the tree that the
// real search walks.
std::vector<Triangle> trianglesOf(const LevelMesh& mesh) {
    std::vector<Triangle> out;
    for (u32 i = 0; i < mesh.blockCount; ++i) {
        const LevelBlock& block = mesh.blocks.get()[i];
        const auto point = [&](int v) { return wide(mesh.vertices.get()[block.vertex[v]].position); };
        for (const auto& t : FineSet) {
            const Vec3d a = point(t[0]), b = point(t[1]), c = point(t[2]);
            Vec3d normal = Vec3d_Cross(c - a, b - a);
            // A triangle whose normal can't be brought to length 1 is left out, because
            // closestPoint needs that length to project onto the plane.
            if (Vec3d_Normalize(normal)) out.push_back({a, b, c, normal, block.quadFlags});
        }
    }
    return out;
}
// Projects the point onto the triangle's plane and returns that foot if it lies within all three
// edges. Otherwise the answer is the nearest point on an edge.
Vec3d closestPoint(const Triangle& t, const Vec3d& p) {
    const Vec3d corners[3] = {t.a, t.b, t.c};
    const Vec3d flat = p - t.normal * Vec3d_Dot(p - t.a, t.normal);
    bool inside = true;
    Vec3d best = t.a;
    for (int i = 0; i < 3; ++i) {
        const Vec3d &from = corners[i], edge = corners[(i + 1) % 3] - from;
        // The normal is the cross product of c - a and b - a, so inside points give zero or less.
        // With a at the origin, b = (1, 0, 0) and c = (0, 0, 1) the normal is (0, 1, 0), and the
        // point (0.2, 0, 0.2) gives -0.2 for the first edge.
        inside = inside && Vec3d_Dot(Vec3d_Cross(edge, flat - from), t.normal) <= 0;
        // The clamp holds the foot between the two corners; beyond them the corner itself is
        // nearest.
        const Vec3d near = from + edge * std::clamp(Vec3d_Dot(p - from, edge) / Vec3d_Dot(edge, edge), 0., 1.);
        if (lengthOf(p - near) < lengthOf(p - best)) best = near;
    }
    return inside ? flat : best;
}

// Loads the level anew for each test, which matters because one of them overwrites it. The query
// lives in the global scratch memory and outlasts a test, so SetUp empties it before filling in
// the mesh and the fine search.
class Collision : public testing::Test {
protected:
    void SetUp() override {
        level = TestLevel_Load(Archive::level(2) + 1);  // a course that climbs and falls
        Game().level = level;
        Game().playerCount = 1;
        mesh = level->mesh;
        query = {};
        query.mesh = mesh;
        query.searchFlags = CollSearch::Fine;
    }
    void TearDown() override {
        Game().level = nullptr;
        Game().playerCount = 0;
    }
    SVec3 somewhere(std::mt19937& random, int height) const {  // a random place near one of the level's vertices
        // Gives -range to range inclusive: for 300 the remainder of 601 less 300. A plain
        // remainder, unlike the standard distributions, yields the same numbers with each standard
        // library, so a seed repeats its places.
        const auto spread = [&random](int range) { return int(random() % u32(2 * range + 1)) - range; };
        const SVec3 v = mesh->vertices.get()[random() % mesh->vertexCount].position;
        return {i16(v.x + spread(300)), i16(v.y + spread(height)), i16(v.z + spread(300))};
    }
    LevelHeader* level = nullptr;
    LevelMesh* mesh = nullptr;
    CollQuery& query = Scratch().collision.query;
};
}  // namespace

// Compares a downward probe with the highest floor found by trying all triangles. A few
// disagreements are tolerated, since the probe works in integers and the reference in doubles.
TEST_F(Collision, ProbesFindTheGroundThatGeometryFinds) {
    const std::vector<Triangle> triangles = trianglesOf(*mesh);
    std::mt19937 random(1);
    const int count = std::getenv("VEK_TEST_SOAK") ? 100000 : 2000;
    int missed = 0, invented = 0, apart = 0, hits = 0;
    double worst = 0;
    for (int i = 0; i < count; ++i) {
        // The probe starts 256 above the place and ends 1024 below it.
        const SVec3 place = somewhere(random, 100), top = {place.x, i16(place.y + 256), place.z}, bottom = {place.x, i16(place.y - 1024), place.z};
        double expected = -1e9;
        for (const Triangle& t : triangles) {
            // Leaving out normals that don't point upwards also keeps the division below from
            // meeting zero.
            if (!(t.flags & QuadFlag::Floor) || (t.flags & QuadFlag::Trigger) || t.normal.y <= 0) continue;
            // Solves the plane for y at the probe's x and z. With a = (0, 100, 0), normal (-0.6,
            // 0.8, 0) and x = 40 that is 100 + 24 / 0.8 = 130.
            const double y = t.a.y - ((top.x - t.a.x) * t.normal.x + (top.z - t.a.z) * t.normal.z) / t.normal.y;
            const Vec3d p{double(top.x), y, double(top.z)};
            // A probe from above meets the highest floor first, hence the comparison with
            // `expected`. The small tolerance keeps points on an edge from being lost to rounding.
            if (y <= top.y && y >= bottom.y && y > expected && lengthOf(closestPoint(t, p) - p) < 1e-6) expected = y;
        }
        query.stepLimit = QueryMask::Ground;
        query.excludeMask = QueryMask::Exclude;
        Coll_StartSphereQuery(bottom, top, query, 0);
        const bool found = query.quadHits, there = expected > -1e9;
        hits += there;
        missed += there && !found;
        invented += found && !there;
        // Heights can be compared only where both sides found ground; the other cases are already
        // counted.
        if (!found || !there) continue;
        const double off = std::abs(query.hitPoint.y - expected);
        worst = std::max(worst, off);
        apart += off > 4;
    }
    RecordProperty("hits", hits);
    std::printf("%d probes, %d on ground: %d missed, %d invented, %d more than 4 apart, worst %.1f\n", count, hits, missed, invented, apart, worst);
    // Makes sure that enough probes meet ground for the limits below to say something; with 2000
    // probes those limits are 4 each.
    EXPECT_GT(hits, count / 3);
    EXPECT_LE(missed, count / 500);
    EXPECT_LE(invented, count / 500);
    EXPECT_LE(apart, count / 500);
}

// Moves small spheres a short way and compares the share of the way until contact with one found
// by sampling the movement against the triangles.
TEST_F(Collision, SpheresStopWhereGeometryStopsThem) {
    const std::vector<Triangle> triangles = trianglesOf(*mesh);
    std::mt19937 random(2);
    const int count = std::getenv("VEK_TEST_SOAK") ? 100000 : 1000;
    constexpr double Radius = 25;
    int hits = 0, missed = 0, invented = 0, apart = 0;
    for (int i = 0; i < count; ++i) {
        const SVec3 start = somewhere(random, 60);
        const auto step = [&random] { return int(random() % 121) - 60; };
        const SVec3 end = {i16(start.x + step()), i16(start.y + step()), i16(start.z + step())};
        const Vec3d from = wide(start), to = wide(end);
        double expected = 2;  // share of the way until contact; 2: no contact
        bool buried = false;
        for (const Triangle& t : triangles) {
            if (!(t.flags & QueryMask::Kart) || (t.flags & (QuadFlag::Trigger | QuadFlag::NotSolid))) continue;
            // Saves time. A movement is at most 104 long and the radius 25, so a skipped triangle
            // would have to reach over 1370 units from its first corner to matter.
            if (lengthOf(t.a - from) > 1500) continue;
            const double before = Vec3d_Dot(from - t.a, t.normal), after = Vec3d_Dot(to - t.a, t.normal);
            // This comes before the check of the sides, so that a triangle the sphere already
            // touches from behind rules the case out as well.
            buried = buried || lengthOf(closestPoint(t, from) - from) < Radius + 1;  // spheres that begin in contact, or nearly so, aren't tested
            // Only a sphere that starts in front of the plane and doesn't move away from it can be
            // stopped by it.
            if (before < 0 || after > before) continue;
            // 61 samples from start to end; the first one in contact decides. Neighbours are less
            // than 2 units apart, well within the 8 allowed below.
            for (int s = 0; s <= 60; ++s) {
                const Vec3d p = mix(from, to, s / 60.);
                if (lengthOf(closestPoint(t, p) - p) > Radius) continue;
                expected = std::min(expected, s / 60.);
                break;
            }
        }
        if (buried) continue;
        // `query` refers to this same object. It must be emptied for each sphere, or the hits of
        // the last one would still be counted.
        Scratch().collision.query = {};
        query.mesh = mesh;
        query.searchFlags = CollSearch::Fine;
        query.stepLimit = QueryMask::Kart;
        // The search below is called directly, so the radius, its square, the full fraction and
        // the box are all filled in by hand and must agree with each other.
        query.radius = i16(Radius), query.radiusSq = i32(Radius * Radius);
        query.origin = start, query.target = end;
        query.hitFraction = 4096;
        // The box spans the whole movement, widened on each side by the radius of 25.
        query.boxMin = {i16(std::min(start.x, end.x) - 25), i16(std::min(start.y, end.y) - 25), i16(std::min(start.z, end.z) - 25)};
        query.boxMax = {i16(std::max(start.x, end.x) + 25), i16(std::max(start.y, end.y) + 25), i16(std::max(start.z, end.z) + 25)};
        Coll_SearchBspTree(mesh->nodes, Coll_LeafTestSphere, query);
        const bool found = query.quadHits, there = expected <= 1;
        hits += there;
        missed += there && !found;
        invented += found && !there;
        // Turns the difference in shares into a distance: 2048 is a share of 0.5, and against an
        // expected 0.4 on a way of 60 that makes 6, which still passes.
        apart += found && there && std::abs(query.hitFraction / 4096. - expected) * lengthOf(to - from) > 8;
    }
    std::printf("%d spheres, %d in contact: %d missed, %d invented, %d more than 8 apart\n", count, hits, missed, invented, apart);
    EXPECT_GT(hits, count / 25);
    EXPECT_LE(missed, count / 50);
    EXPECT_LE(invented, count / 50);
    EXPECT_LE(apart, count / 50);
}

TEST_F(Collision, FastSphereDoesNotSlipThroughAWall) {  // the step ends so far behind the wall that the sphere no longer touches the wall
    for (u32 i = 0; i < mesh->blockCount; ++i) {
        LevelBlock& block = mesh->blocks.get()[i];
        if (!(block.quadFlags & QuadFlag::Wall)) continue;
        query.stepLimit = QueryMask::Kart;
        query.radius = 25, query.radiusSq = 625;
        query.hitFraction = 4096;
        query.searchFlags |= CollSearch::Fine;
        // The widest possible box, so that the block can't be ruled out by its bounds.
        query.boxMin = {-32768, -32768, -32768}, query.boxMax = {32767, 32767, 32767};
        query.origin = query.target = {32767, 32767, 32767};
        CollisionBlock_TestSegment(block, query);  // fills `query.vertices`, and hits nothing, since the movement has no length
        const PreparedVertex &centre = query.vertices[6], &first = query.vertices[4];  // two corners of one of the block's triangles
        // Gives a point a quarter of the way from `centre` to `first`, moved off the wall along
        // the normal, whose unit is 4096. From 100 towards 200 that is 125, and with a normal of
        // 4096 a distance of 30 makes it 155.
        const auto beside = [&](i32 distance) {
            const auto at = [distance](i16 place, i16 towards, i16 normal) { return i16((place * 3 + towards) / 4 + normal * distance / 4096); };
            return SVec3{at(centre.position.x, first.position.x, first.normal.x), at(centre.position.y, first.position.y, first.normal.y),
                         at(centre.position.z, first.position.z, first.normal.z)};
        };
        query.origin = beside(30), query.target = beside(-80);
        query.boxMin = {-32768, -32768, -32768}, query.boxMax = {32767, 32767, 32767};
        CollisionBlock_TestSphere(block, query);
        ASSERT_GT(query.quadHits, 0);
        // The way runs from 30 before the wall to 80 behind it, 110 in all. A sphere of radius 25
        // touches after 5 of them, and 4096 * 5 / 110 is about 186.
        EXPECT_NEAR(query.hitFraction, 4096 * 5 / 110, 80);
        return;
    }
    FAIL() << "the level has no wall";
}

TEST_F(Collision, FindsTheGroundFarBelow) {
    const LevelBlock* block = mesh->blocks;
    while (!(block->quadFlags & QuadFlag::Floor)) ++block;
    // Vertex 6 belongs to six of the eight triangles in FineSet, so a point above it has the
    // block's own ground around it.
    SVec3 point = mesh->vertices.get()[block->vertex[6]].position;
    const i16 ground = point.y;
    point.y = i16(point.y + 3000);
    EXPECT_TRUE(Coll_FindGroundBelow(point));
    EXPECT_NEAR(point.y, ground, 4);
    // Far from the course there is nothing below, and the point must then keep its height.
    point = {32000, 0, 32000};
    EXPECT_FALSE(Coll_FindGroundBelow(point));
    EXPECT_EQ(point.y, 0);
}

// Any result is right, but each search must end.
TEST_F(Collision, DamagedLevelsEndEverySearch) {
    // The level's size in bytes stands in the word just before it.
    const std::size_t size = reinterpret_cast<u32*>(level)[-1];
    const std::vector<u8> whole(reinterpret_cast<u8*>(level), reinterpret_cast<u8*>(level) + size);
    // Runs the searches one after another with almost nothing filtered out, along a line from one
    // far corner to the other. Their results are ignored: the test passes by coming to an end.
    const auto searchAll = [this] {
        query = {};
        query.mesh = Coll_LevelMesh();
        query.searchFlags = CollSearch::Fine | CollSearch::Instances;
        query.stepLimit = 0xFFFF;
        query.radius = 25;
        Coll_StartSphereQuery({30000, -30000, 30000}, {-30000, 30000, -30000}, query, 25);
        // The tree is reached through the mesh here, so without a mesh this one call is left out.
        if (query.mesh) Coll_SearchBspTree(query.mesh->nodes, Coll_LeafTestSphere, query);
        Coll_StartSweptQuery({30000, -30000, 30000}, {-30000, 30000, -30000}, query);
    };
    // Taken while the mesh is whole, because its header is overwritten further down.
    const auto nodes = mesh->nodes;
    const u32 nodeCount = mesh->nodeCount;
    // Bit 0 of the flags marks nodes without children; only the others have child entries to
    // redirect.
    for (u32 i = 0; i < nodeCount; ++i)
        if (!(nodes.get()[i].flags & 1)) nodes.get()[i].inner.child[0] = nodes.get()[i].inner.child[1] = 0;  // each branch leads back to the root
    searchAll();
    std::mt19937 random(3);
    const int rounds = std::getenv("VEK_TEST_SOAK") ? 1000 : 10;
    for (int round = 0; round < rounds; ++round) {
        // Restores the whole level, so that each round has only its own damage and the looping
        // branches from above are gone.
        std::memcpy(static_cast<void*>(level), whole.data(), size);
        u8* const tree = reinterpret_cast<u8*>(nodes.get());
        for (int i = 0; i < 60; ++i) tree[random() % (nodeCount * sizeof(CollNode))] = u8(random());
        u8* const blocks = reinterpret_cast<u8*>(mesh->blocks.get());
        for (int i = 0; i < 200; ++i) blocks[random() % (mesh->blockCount * sizeof(LevelBlock))] = u8(random());
        searchAll();
    }
    // From here on the header itself is spoilt, in steps that build on each other: all zero, then
    // filled with 0x7F, then a mesh reference to an arbitrary value, and at last no level at all.
    // Nothing restores it afterwards, so these steps must come last.
    std::memset(static_cast<void*>(mesh), 0, sizeof *mesh);
    searchAll();
    std::memset(static_cast<void*>(mesh), 0x7F, sizeof *mesh);
    searchAll();
    level->mesh.raw = 0x12345678;
    searchAll();
    Game().level = nullptr;
    searchAll();
}
