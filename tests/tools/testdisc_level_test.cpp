// Checks that the parts of each level on the test disc fit together.
#include "core/ids/archive.h"
#include "core/ids/geometry.h"
#include "game/engine/formats/level_format.h"
#include "tests/support/test_disc.h"
#include "tests/tools/disc_reader.h"
#include <array>
#include <cmath>
#include <gtest/gtest.h>

namespace {
struct Vector {
    double x, y, z;
};
Vector operator-(const SVec3& a, const SVec3& b) { return {double(a.x - b.x), double(a.y - b.y), double(a.z - b.z)}; }
double length(const Vector& v) { return std::sqrt(v.x * v.x + v.y * v.y + v.z * v.z); }

// Three points, index in `normalScale`, and the shift that `normalOf` applies.
constexpr int Triangles[10][5] = {{0, 1, 2, 8, 2}, {1, 3, 2, 9, 2}, {0, 4, 5, 0, 0}, {4, 6, 5, 1, 0}, {6, 4, 1, 2, 0},
                                  {5, 6, 2, 3, 0}, {8, 6, 7, 4, 0}, {7, 3, 8, 5, 0}, {1, 7, 6, 6, 0}, {2, 6, 8, 7, 0}};

// Loads a level's mesh once for all checks. The members that end in At are offsets into the
// payload, and points[i] holds the nine positions of blocks[i].
class LevelReader {
public:
    // The header is read through the member file, so file must stay declared before it.
    explicit LevelReader(PayloadReader payload) : file(std::move(payload)), header(file.get<LevelHeader>(0)) {
        // A level without a mesh keeps an empty block list, by which the test recognises it.
        if (!header.mesh.raw) return;
        const u32 at = file.follow<LevelMesh>(offsetof(LevelHeader, mesh));
        mesh = file.get<LevelMesh>(at);
        // Given a count, follow also proves that the last record still lies inside the payload, so
        // the loop below can read each block.
        blocksAt = file.follow<LevelBlock>(at + offsetof(LevelMesh, blocks), mesh.blockCount);
        nodesAt = file.follow<CollNode>(at + offsetof(LevelMesh, nodes), mesh.nodeCount);
        const u32 vertices = file.follow<LevelVertex>(at + offsetof(LevelMesh, vertices), mesh.vertexCount);
        for (u32 i = 0; i < mesh.blockCount; ++i) {
            blocks.push_back(file.get<LevelBlock>(blocksAt + i * sizeof(LevelBlock)));
            points.emplace_back();
            for (int p = 0; p < 9; ++p) {
                // Without this check a wrong index could silently read some other part of the
                // payload as a position.
                if (blocks.back().vertex[p] >= mesh.vertexCount) throw std::out_of_range("a block has no vertex " + std::to_string(p));
                points.back()[std::size_t(p)] = file.get<LevelVertex>(vertices + blocks.back().vertex[p] * sizeof(LevelVertex)).position;
            }
        }
    }
    // Turns a payload offset into an index for blocks and points. The offset must not lie before
    // blocksAt.
    u32 blockAt(u32 offset) const { return (offset - blocksAt) / sizeof(LevelBlock); }

    PayloadReader file;
    LevelHeader header;
    LevelMesh mesh = {};
    u32 blocksAt = 0, nodesAt = 0;
    std::vector<LevelBlock> blocks;
    std::vector<std::array<SVec3, 9>> points;
};

// Calculates the normal as the game does. Throws if a value needs more than 32 bits.
Vector normalOf(const LevelReader& level, u32 block, const int (&t)[5]) {
    const auto& p = level.points[block];
    // The order of the two edges decides the sign. With point 1 along x and point 2 along z from
    // point 0, the cross product points to positive y, which is up.
    const Vector d = p[std::size_t(t[2])] - p[std::size_t(t[0])], e = p[std::size_t(t[1])] - p[std::size_t(t[0])];
    const double cross[3] = {d.y * e.z - d.z * e.y, d.z * e.x - d.x * e.z, d.x * e.y - d.y * e.x};
    double out[3];
    for (int i = 0; i < 3; ++i) {
        // The first two triangles span the corners and have about four times the area of the
        // others, which their shift by 2 makes up for. For example, edges of 256 give 65,536;
        // times a scale of 16 and shifted down by 8, that is 4,096.
        const i64 scaled = (i64(cross[i]) >> t[4]) * level.blocks[block].normalScale[t[3]];
        if (scaled != i32(scaled)) throw std::overflow_error("a normal leaves 32 bits");
        out[i] = double(scaled >> level.blocks[block].normalShift);
    }
    return {out[0], out[1], out[2]};
}

// With flat set, the ground must be exactly level, not just within the permitted slope.
void checkBlocks(const LevelReader& level, bool flat) {
    for (u32 i = 0; i < level.blocks.size(); ++i) {
        const LevelBlock& block = level.blocks[i];
        for (const auto& triangle : Triangles) {
            const Vector normal = normalOf(level, i, triangle);
            // A normal of length one is stored as 4096. The shifts drop fractions, so a few units
            // of error are accepted.
            ASSERT_NEAR(length(normal), 4096, 6) << "block " << i << " triangle " << triangle[3];
            if (!(block.quadFlags & ids::QuadFlag::Floor)) continue;
            // Half of 4096 is the cosine of 60 degrees, so steeper ground fails. A triangle with
            // its points in the wrong order has a negative y and fails too.
            ASSERT_GT(normal.y, 2048) << "ground that is too steep or upside down, block " << i;
            if (flat) { ASSERT_EQ(normal.y, 4096) << i; }
        }
        for (const SVec3& p : level.points[i])
            ASSERT_TRUE(p.x >= block.boxMin.x && p.x <= block.boxMax.x && p.y >= block.boxMin.y && p.y <= block.boxMax.y && p.z >= block.boxMin.z &&
                        p.z <= block.boxMax.z);
        // The numbers run backwards within each group of 32: block 0 has 31, block 31 has 0, and
        // block 33 has 62.
        EXPECT_EQ(block.visibility, (i & ~31u) + 31 - (i & 31));
        const u32 at = level.blocksAt + i * u32(sizeof(LevelBlock));
        for (u32 t = 0; t < 4; ++t) {
            constexpr u32 Animated = 1;
            const u32 place = at + u32(offsetof(LevelBlock, texture)) + 4 * t;
            if (!level.file.get<u32>(place)) continue;  // this part of the block has no texture
            // Only one byte is asked for, because the lowest bit may be a mark and the kind of
            // record is not known yet.
            u32 texture = level.file.follow<u8>(place);
            // An animated texture is marked by the lowest bit of its pointer. Taking the mark off
            // gives the record's true offset, and its target pointer then leads to the layouts.
            if (texture & Animated) texture = level.file.follow<TextureLayout>(texture - Animated + u32(offsetof(AnimatedTexture, target)), 4);
            const TextureLayout layout = level.file.get<TextureLayout>(texture);
            ASSERT_LT(layout.page, TexturePageLimit);
        }
        // Unlike the four textures above, this pointer may not be null: follow throws if it is not
        // listed.
        level.file.follow<TextureLayout>(at + offsetof(LevelBlock, farTexture), 4);
    }
}

// Checks the collision tree: each block must be in exactly one leaf, and seen from above each node must be inside its parent.
void checkTree(const LevelReader& level) {
    // Counts how many times the leaves name each block.
    std::vector<int> seen(level.blocks.size());
    // A lambda cannot call itself by name, so it receives itself as the first argument. A failed
    // ASSERT leaves just the current call, and the walk goes on with the next child.
    const auto walk = [&](const auto& self, u32 index, const CollNode* parent) -> void {
        ASSERT_LT(index, level.mesh.nodeCount);
        const u32 at = level.nodesAt + index * u32(sizeof(CollNode));
        const CollNode node = level.file.get<CollNode>(at);
        if (parent) {
            // Heights are left out of this comparison, so a child may reach above or below its
            // parent.
            ASSERT_TRUE(node.boxMin.x >= parent->boxMin.x && node.boxMax.x <= parent->boxMax.x && node.boxMin.z >= parent->boxMin.z &&
                        node.boxMax.z <= parent->boxMax.z);
        }
        if (node.flags & 1) {
            const u32 first = level.blockAt(level.file.follow<LevelBlock>(at + offsetof(CollNode, leaf.blocks.first), node.leaf.blocks.count));
            // The checked access throws if a leaf's range runs past the last block.
            for (u32 i = 0; i < node.leaf.blocks.count; ++i) ++seen.at(first + i);
            // A leaf may have no colliders. If it has some, their list ends at a record whose
            // first word is zero, and each one before that must have an owner.
            if (node.leaf.colliders.raw)
                for (u32 c = level.file.follow<InstanceCollider>(at + offsetof(CollNode, leaf.colliders)); level.file.get<u32>(c);
                     c += sizeof(InstanceCollider))
                    level.file.follow<InstanceDef>(c + offsetof(InstanceCollider, owner));
            return;
        }
        for (u16 child : node.inner.child) {
            // This must be tested before the bits are taken apart, or the missing child would be
            // read as node 0x3FFF.
            if (child == 0xFFFF) continue;
            // The low 14 bits are the node's index and bit 0x4000 says that it is a leaf, so
            // 0x4005 is leaf 5. The mark must agree with the node's own flag.
            const u32 next = child & 0x3FFF;
            ASSERT_EQ(bool(child & 0x4000), bool(level.file.get<CollNode>(level.nodesAt + next * u32(sizeof(CollNode))).flags & 1));
            self(self, next, &node);
        }
    };
    walk(walk, 0, nullptr);
    // A count of 0 is a block that the walk did not reach, and 2 or more is a block that leaves
    // share.
    for (int count : seen) ASSERT_EQ(count, 1);
}

// The very low start height lets the first ground that is found replace it.
struct Ground {
    bool found = false;
    double y = -1e9;
    u8 checkpoint = 255;
};
Ground groundBelow(const LevelReader& level, const SVec3& at) {  // the highest ground that is below the point or a little above
    Ground out;
    for (u32 i = 0; i < level.blocks.size(); ++i) {
        const LevelBlock& block = level.blocks[i];
        // Blocks that are also triggers do not count as ground here, even with the floor flag.
        if (!(block.quadFlags & ids::QuadFlag::Floor) || block.quadFlags & ids::QuadFlag::Trigger) continue;
        if (at.x < block.boxMin.x || at.x > block.boxMax.x || at.z < block.boxMin.z || at.z > block.boxMax.z) continue;
        // The first two triangles are skipped, because the eight small ones cover the same block
        // in finer detail.
        for (int t = 2; t < 10; ++t) {
            const auto& p = level.points[i];
            const SVec3 a = p[std::size_t(Triangles[t][0])], b = p[std::size_t(Triangles[t][1])], c = p[std::size_t(Triangles[t][2])];
            const Vector u = b - a, v = c - a, w = at - a;
            // Finds the point's share of each edge, seen from above. With edges of 100 along x and
            // z, the point (25, 50) gives s = 0.25 and r = 0.5; their sum is below 1, so it lies
            // inside. An upright triangle has area 0, and the infinities or NaNs that follow are
            // turned away by the tests below.
            const double area = u.x * v.z - u.z * v.x, s = (w.x * v.z - w.z * v.x) / area, r = (u.x * w.z - u.z * w.x) / area;
            // Widens each triangle a little, so that rounding does not lose a point on the seam
            // between two of them.
            constexpr double Edge = 0.02;
            if (s < -Edge || r < -Edge || s + r > 1 + Edge) continue;
            const double y = a.y + s * u.y + r * v.y;
            // The margin of 100 finds ground even if the point has sunk slightly into it. Of
            // several layers, such as a bridge over a road, the highest within reach wins.
            if (y < at.y + 100 && y > out.y) out = {true, y, block.checkpoint};
        }
    }
    return out;
}

class Route {  // the level's checkpoints: a ring, and side roads that leave it and return
public:
    explicit Route(const LevelReader& level) {
        const u32 count = level.header.checkpointCount, at = level.file.follow<Checkpoint>(offsetof(LevelHeader, checkpoints), count);
        for (u32 i = 0; i < count; ++i) points.push_back(level.file.get<Checkpoint>(at + i * u32(sizeof(Checkpoint))));
    }
    // If points 4 and 9 both lead to 5, a step from 4 to 9 is accepted: it changes between a road
    // and the one beside it.
    bool follows(u8 next, u8 point) const {  // also true if both points lead to the same next point
        const Checkpoint& here = points.at(point);
        return here.next == next || here.otherNext == next || here.next == points.at(next).next;
    }
    std::vector<Checkpoint> points;
};

void checkCheckpoints(const LevelReader& level) {
    const Route route(level);
    const std::vector<Checkpoint>& points = route.points;
    // With at most 255 points the highest index is 254, which leaves 255 free to mean that there
    // is no other next point.
    ASSERT_TRUE(points.size() >= 2 && points.size() < 256);
    // Distances are stored in units of 8 and count down along the lap, so point 0 carries the
    // length of the whole lap.
    const int lap = points[0].distance * 8;
    u32 ring = 1;
    // The ring must be numbered 1, 2, 3 and so on until it returns to 0. The rising counter also
    // ends the loop if the links circle without reaching 0. Afterwards ring is the number of
    // points on the main road.
    for (u8 i = points[0].next; i; i = points.at(i).next) ASSERT_EQ(i, ring++);
    for (u32 i = 0; i < points.size(); ++i) {
        const Checkpoint &here = points[i], &next = points.at(here.next);
        ASSERT_TRUE(next.previous == i || next.otherPrevious == i) << i;
        if (here.otherNext != 255) { ASSERT_GE(here.otherNext, ring) << i; }
        // Adding a lap before the remainder handles the finish line. With a lap of 8,000, the step
        // from 8,000 to 7,000 gives 1,000, and so does the step from the last point at 1,000 back
        // to point 0.
        const double apart = length(next.position - here.position), said = std::fmod(here.distance * 8 - next.distance * 8 + lap, lap);
        ASSERT_LT(apart, 4096);
        if (i < ring) {
            ASSERT_NEAR(said, apart, apart * 0.1 + 16) << i;
        } else {
            ASSERT_TRUE(said > apart * 0.5 && said < apart * 4) << "a way beside the track that gains or loses too much, at " << i;
        }
    }
}

void checkLanes(const LevelReader& level, bool race) {
    const Route route(level);
    // The header points to an array of three pointers, one for each lane, so two steps lead to a
    // path.
    const u32 lanes = level.file.follow<u32>(offsetof(LevelHeader, lanes), 3);
    for (u32 lane = 0; lane < 3; ++lane) {
        const u32 at = level.file.follow<NavPath>(lanes + 4 * lane);
        const NavPath path = level.file.get<NavPath>(at);
        const u32 count = u32(path.frameCount), frames = at + u32(sizeof(NavPath));
        ASSERT_EQ(path.magic, 0xECFD);
        ASSERT_TRUE(count >= 2 && count <= 1024);
        // The frames come directly after the path's header, and the end pointer must name the
        // place behind the last one. Here follow also demands that one more frame would fit there.
        ASSERT_EQ(level.file.follow<NavFrame>(at + offsetof(NavPath, end)), frames + count * sizeof(NavFrame));
        u8 last = 0;
        for (u32 i = 0; i < count; ++i) {
            const NavFrame frame = level.file.get<NavFrame>(frames + i * u32(sizeof(NavFrame)));
            const Ground ground = groundBelow(level, frame.position);
            ASSERT_TRUE(ground.found) << "lane " << lane << " frame " << i;
            ASSERT_NEAR(ground.y, frame.position.y, 30) << "lane " << lane << " frame " << i;
            ASSERT_GT(frame.groundLength, 0);
            // The order of checkpoints matters just for a race; other levels are done with the
            // ground checks.
            if (!race) continue;
            // A frame may stay in the zone of the one before it or move on by one step. Since last
            // starts at 0, the first frame must be in zone 0 or in one that follows it.
            ASSERT_TRUE(frame.zone == last || route.follows(frame.zone, last)) << "lane " << lane << " meets a checkpoint out of order at " << i;
            last = frame.zone;
        }
    }
}

void checkStarts(const LevelReader& level) {
    for (u32 i = 0; i < 8; ++i) {
        const StartPosition start = level.header.start[i];
        const Ground ground = groundBelow(level, start.position);
        // The search also accepts ground slightly above the point, so the start must be compared
        // with it again: it has to be above the ground, but by less than 64.
        ASSERT_TRUE(ground.found && start.position.y > ground.y && start.position.y < ground.y + 64) << i;
        for (u32 j = 0; j < i; ++j) ASSERT_GT(length(start.position - level.header.start[j].position), 200);
    }
}

void checkMapAndSky(const LevelReader& level) {
    // Follows three pointers in a row: from the header to the spawn records, from there to the map
    // record.
    const MapRecord map =
        level.file.get<MapRecord>(level.file.follow<MapRecord>(level.file.follow<SpawnRecords>(offsetof(LevelHeader, spawns)) + offsetof(SpawnRecords, map)));
    EXPECT_TRUE(map.maxX > map.minX && map.maxZ > map.minZ && map.width > 0 && map.height > 0 && map.orientation <= 3);
    if (!level.file.get<LevelHeader>(0).sky) {
        level.file.follow<ModelRecord>(offsetof(LevelHeader, background));  // a level without a sky must have a background model
        return;
    }
    const u32 at = level.file.follow<Skybox>(offsetof(LevelHeader, sky));
    const Skybox sky = level.file.get<Skybox>(at);
    level.file.follow<SkyVertex>(at + offsetof(Skybox, vertices), sky.vertexCount);
    // Each of the eight sectors has its own triangle list. An empty sector still needs a listed
    // pointer, because a count of 0 skips just the check for space.
    for (u32 s = 0; s < 8; ++s) {
        const u32 triangles = level.file.follow<SkyTriangle>(at + u32(offsetof(Skybox, sectors) + s * sizeof(SkySector) + offsetof(SkySector, triangles)),
                                                             sky.sectors[s].triangleCount);
        for (u32 t = 0; t < sky.sectors[s].triangleCount; ++t)
            for (u16 vertex : level.file.get<SkyTriangle>(triangles + t * u32(sizeof(SkyTriangle))).vertex) ASSERT_LT(vertex, sky.vertexCount);
    }
}

// The reader lives until the program ends, which the LevelReader objects need, as their payloads
// are views into it.
const ArchiveReader& archive() {
    static const ArchiveReader reader(DiscReader(TestDisc_Image()).file("BIGFILE.BIG").value());
    return reader;
}
LevelReader levelOf(int id) {
    // The first entry of a level holds its images and the second its data. With three files, the
    // third is the pointer list; otherwise that list is at the end of the data.
    const int first = ids::Archive::level(id);
    if (ids::Archive::levelFiles(id) == 3) return LevelReader(PayloadReader(archive().entry(first + 1), archive().entry(first + 2)));
    return LevelReader(PayloadReader(archive().entry(first + 1)));
}
}  // namespace

TEST(TestDiscLevels, EveryLevelHoldsTogether) {
    std::set<const u8*> seen;
    for (int id = 0; id < ids::LevelCount; ++id) {
        SCOPED_TRACE("level " + std::to_string(id));
        const int first = ids::Archive::level(id);
        const std::span<const u8> vram = archive().entry(first), data = archive().entry(first + 1);
        // Levels can share an entry, which then has the same address, and its data is checked
        // once.
        if (!seen.insert(data.data()).second) continue;
        EXPECT_LE(vram.size(), 458'808u);
        EXPECT_LE(data.size(), 780'288u);
        if (ids::Archive::levelFiles(id) == 3) {
            EXPECT_LE(data.size(), 0x68800u);
            EXPECT_LE(archive().entry(first + 2).size(), 65'536u);
        }
        const LevelReader level = levelOf(id);
        EXPECT_GE(level.header.instanceCount, 3u) << "the title scene waits for them";
        EXPECT_LE(level.header.instanceCount, 96u) << "karts and weapons need instances too";
        // The result is not needed: the call throws if the pointer is not listed or the instances
        // do not fit.
        level.file.follow<InstanceDef>(offsetof(LevelHeader, instances), level.header.instanceCount);
        if (level.blocks.empty()) {
            EXPECT_FALSE(ids::isDrivenLevel(id));
            continue;
        }
        const bool race = ids::LevelTable[std::size_t(id)].kind == ids::LevelKind::Race;
        // A failed ASSERT inside a helper leaves that helper alone, so the next ones still run. An
        // exception ends the whole test, with the levels that remain.
        checkBlocks(level, id == 0);
        checkTree(level);
        checkCheckpoints(level);
        checkLanes(level, race);
        checkStarts(level);
        checkMapAndSky(level);
    }
}
