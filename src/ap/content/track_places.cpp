#include "ap/content/track_places.h"

#include "core/ids/geometry.h"
#include "game/engine/fixed_math.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <optional>
#include <span>
#include <utility>

using namespace ids;

namespace {
constexpr i32 Clearance = 130, Narrow = 75;    // free ground around an object, in world units; `Narrow` or 0 is enough where the track has less
constexpr i32 ObjectDistance = 260;            // smallest distance from a new object to the level's own objects, to other new ones and to the starting grid
constexpr i32 Steepest = 70;                   // largest difference in height between an object and the ground at the edge of its clearance
constexpr i32 Above = 500, Below = 1600;       // ground is searched this far above and below the line through the checkpoints
constexpr i32 WallFoot = 20, WallReach = 300;  // walls count as obstacles only between these heights over the ground

template <class T> std::span<T> listOf(const LevelData& level, ConsolePtr<T> first, u32 count) {
    T* const list = level.find(first, count);
    return {list, list ? count : 0};
}

class Ground {
public:
    explicit Ground(const LevelData& level) {
        if (const LevelMesh* const mesh = level.find(level.header()->mesh)) {
            m_blocks = listOf(level, mesh->blocks, mesh->blockCount);
            m_vertices = listOf(level, mesh->vertices, mesh->vertexCount);
            findReached(level);
        }
    }
    std::span<const LevelBlock> blocks() const { return m_blocks; }

    // The highest ground between `low` and `high` on which an object can stand; empty: there is none.
    std::optional<i32> heightAt(i32 x, i32 z, i32 low, i32 high) const {
        std::optional<i32> best;
        for (std::size_t i = 0; i < m_blocks.size(); ++i)
            if (m_isReached[i] && isSafe(m_blocks[i])) best = std::max(best, heightOn(m_blocks[i], x, z, low, high));  // an empty one is less than any height
        return best;
    }

    // True if the ground around the place is nearly level and no wall is near.
    bool isFree(const SVec3& at, i32 clearance) const {
        constexpr i32 Around[][2] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}, {1, 1}, {1, -1}, {-1, 1}, {-1, -1}};
        for (const auto& [x, z] : Around)
            if (!heightAt(at.x + x * clearance, at.z + z * clearance, at.y - Steepest, at.y + Steepest)) return false;
        return std::ranges::none_of(m_blocks, [&](const LevelBlock& block) {
            return (block.quadFlags & QuadFlag::Wall) && covers(block, at.x, at.z, clearance) && block.boxMax.y > at.y + WallFoot &&
                   block.boxMin.y < at.y + WallReach;
        });
    }

private:
    // The four quarters of a block, as indexes in LevelBlock::vertex. The first three and the last three corners of a quarter are its two triangles.
    static constexpr int Pieces[4][4] = {{0, 4, 5, 6}, {4, 1, 6, 7}, {5, 6, 2, 8}, {6, 7, 8, 3}};

    // An object on a roof could not be reached. So only ground counts that is connected to a start or a checkpoint; if there is none below them, all ground does.
    void findReached(const LevelData& level) {
        m_isReached.assign(m_blocks.size(), false);
        std::vector<std::size_t> open;  // reached blocks whose neighbours have not been looked for
        const auto reach = [&](std::size_t block) {
            if (!m_isReached[block]) open.push_back(block);
            m_isReached[block] = true;
        };
        const auto reachBelow = [&](const SVec3& point) {
            if (const auto block = blockBelow(point)) reach(*block);
        };
        const LevelHeader& header = *level.header();
        for (const StartPosition& start : header.start) reachBelow(start.position);
        for (const Checkpoint& checkpoint : listOf(level, header.checkpoints, header.checkpointCount)) reachBelow(checkpoint.position);
        if (open.empty()) return m_isReached.assign(m_blocks.size(), true);

        std::map<std::array<i16, 3>, std::vector<std::size_t>> meeting;  // by their common corner: blocks that karts drive on
        const auto forEachCorner = [&](std::size_t block, const auto& visit) {
            for (const u16 vertex : m_blocks[block].vertex)
                if (vertex < m_vertices.size()) visit(meeting[{m_vertices[vertex].position.x, m_vertices[vertex].position.y, m_vertices[vertex].position.z}]);
        };
        for (std::size_t i = 0; i < m_blocks.size(); ++i)
            if (isGround(m_blocks[i])) forEachCorner(i, [&](auto& blocks) { blocks.push_back(i); });
        while (!open.empty()) {
            const std::size_t block = open.back();
            open.pop_back();
            forEachCorner(block, [&](auto& blocks) {
                for (const std::size_t neighbour : std::exchange(blocks, {})) reach(neighbour);
            });
        }
    }
    // The nearest ground counts, since a tunnel's roof may be low.
    std::optional<std::size_t> blockBelow(const SVec3& point) const {
        constexpr i32 Higher = 256, Deepest = 8192;  // starts and checkpoints may lie a little below the ground
        std::optional<std::size_t> found;
        i32 nearest = Deepest + 1;
        for (std::size_t i = 0; i < m_blocks.size(); ++i) {
            if (!isGround(m_blocks[i])) continue;
            const auto y = heightOn(m_blocks[i], point.x, point.z, point.y - Deepest, point.y + Higher);
            if (y && std::abs(*y - point.y) < nearest) nearest = std::abs(*y - point.y), found = i;
        }
        return found;
    }

    static bool isGround(const LevelBlock& block) { return (block.quadFlags & QuadFlag::Floor) && !(block.quadFlags & (QuadFlag::NotSolid | QuadFlag::Wall)); }
    static bool isSafe(const LevelBlock& block) {
        constexpr u32 Unsafe = QuadFlag::NotSolid | QuadFlag::FallOrGrid | QuadFlag::Wall | QuadFlag::Trigger | QuadFlag::Water;
        const bool isWet = block.terrain == Terrain::DeepWater || block.terrain == Terrain::Water || block.terrain == Terrain::Void4;
        return (block.quadFlags & QuadFlag::Floor) && !(block.quadFlags & Unsafe) && !isWet;
    }
    static bool covers(const LevelBlock& block, i32 x, i32 z, i32 margin) {
        return x >= block.boxMin.x - margin && x <= block.boxMax.x + margin && z >= block.boxMin.z - margin && z <= block.boxMax.z + margin;
    }
    std::optional<i32> heightOn(const LevelBlock& block, i32 x, i32 z, i32 low, i32 high) const {  // the highest between `low` and `high`
        std::optional<i32> best;
        if (!covers(block, x, z, 0) || block.boxMax.y < low || block.boxMin.y > high) return best;
        for (const auto& piece : Pieces)
            for (int half = 0; half < 2; ++half)
                if (const auto y = heightOf(block, piece + half, x, z); y && *y >= low && *y <= high) best = std::max(best, y);
        return best;
    }
    std::optional<i32> heightOf(const LevelBlock& block, const int* corner, i32 x, i32 z) const {
        const SVec3* point[3];
        for (int i = 0; i < 3; ++i) {
            if (block.vertex[corner[i]] >= m_vertices.size()) return {};
            point[i] = &m_vertices[block.vertex[corner[i]]].position;
        }
        const SVec3 &a = *point[0], &b = *point[1], &c = *point[2];
        const auto cross = [](i64 ax, i64 az, i64 bx, i64 bz) { return ax * bz - az * bx; };
        const i64 area = cross(b.x - a.x, b.z - a.z, c.x - a.x, c.z - a.z);
        if (!area) return {};
        const i64 toB = cross(x - a.x, z - a.z, c.x - a.x, c.z - a.z), toC = cross(b.x - a.x, b.z - a.z, x - a.x, z - a.z);
        const bool isInside = area > 0 ? toB >= 0 && toC >= 0 && toB + toC <= area : toB <= 0 && toC <= 0 && toB + toC >= area;
        if (!isInside) return {};
        return i32(a.y + (toB * (b.y - a.y) + toC * (c.y - a.y)) / area);
    }

    std::span<const LevelBlock> m_blocks;
    std::span<const LevelVertex> m_vertices;
    std::vector<bool> m_isReached;  // for each block
};

i64 squaredDistance(const SVec3& a, const SVec3& b) {
    const i64 x = a.x - b.x, y = a.y - b.y, z = a.z - b.z;
    return x * x + y * y + z * z;
}

class Search {
public:
    Search(const LevelData& level, int count) : m_ground(level), m_count(count) {
        const LevelHeader& header = *level.header();
        for (const InstanceDef& object : listOf(level, header.instances, header.instanceCount)) m_taken.push_back(object.position);
        for (const StartPosition& start : header.start) m_taken.push_back(start.position);
    }

    bool isDone() const { return i32(m_places.size()) >= m_count; }
    std::vector<LevelPlace> take() { return std::move(m_places); }
    const Ground& ground() const { return m_ground; }

    bool tryAt(i32 x, i32 z, i32 low, i32 high, i16 angle, i32 clearance = Clearance) {
        const auto y = m_ground.heightAt(x, z, low, high);
        if (!y || std::abs(x) > Farthest || std::abs(z) > Farthest) return false;
        const SVec3 at = {i16(x), i16(*y), i16(z)};
        const auto isNear = [&](const SVec3& other) { return squaredDistance(at, other) < i64(ObjectDistance) * ObjectDistance; };
        if (std::ranges::any_of(m_taken, isNear) || !m_ground.isFree(at, clearance)) return false;
        m_taken.push_back(at);
        m_places.push_back({at, angle});
        return true;
    }

private:
    static constexpr i32 Farthest = 0x7F00;

    Ground m_ground;
    int m_count;
    std::vector<SVec3> m_taken;
    std::vector<LevelPlace> m_places;
};

struct Line {  // one lap through the checkpoints, without side roads
    std::vector<SVec3> points;
    std::vector<i64> lengths;  // distance along the line from the first point to each point
    i64 length = 0;

    explicit Line(const LevelData& level) {
        const auto all = listOf(level, level.header()->checkpoints, level.header()->checkpointCount);
        for (std::size_t i = 0; i < all.size() && points.size() < all.size() && (i || points.empty()); i = all[i].next) points.push_back(all[i].position);
        for (std::size_t i = 0; i < points.size(); ++i) {
            lengths.push_back(length);
            length += i64(std::sqrt(double(squaredDistance(points[i], points[(i + 1) % points.size()]))));
        }
    }
};

// way: distance along the line from the first checkpoint. Left and right are swapped for every second object.
bool tryAcross(Search& search, const Line& line, i64 way, int number, i32 clearance) {
    constexpr i32 Sides[] = {220, -220, 0, 420, -420, 640, -640};  // in a bend the line can lie beside the road, hence the large values
    const std::size_t i = std::size_t(std::ranges::upper_bound(line.lengths, way) - line.lengths.begin() - 1);
    const SVec3 &from = line.points[i], &to = line.points[(i + 1) % line.points.size()];
    const i64 part = way - line.lengths[i];
    const i32 x = to.x - from.x, y = to.y - from.y, z = to.z - from.z;
    const i64 length = std::max<i64>(i64(std::sqrt(double(squaredDistance(from, to)))), 1);
    const i32 height = i32(from.y + y * part / length);
    for (const i32 side : Sides) {
        const i64 left = number % 2 ? -side : side;
        if (search.tryAt(i32(from.x + (x * part + z * left) / length), i32(from.z + (z * part - x * left) / length), height - Below, height + Above,
                         i16(Math_Atan2(x, z) & 0xFFF), clearance))
            return true;
    }
    return false;
}
}  // namespace

std::vector<LevelPlace> LevelPlaces_AlongTrack(const LevelData& level, int count, int phase) {
    constexpr i64 Steps = 12;  // steps in each object's own part of the lap
    if (!level.header()) return {};
    const Line line(level);
    if (line.points.size() < 2 || !line.length || count <= 0) return {};
    Search search(level, count);
    const auto findFrom = [&](int i, i32 clearance, i64 steps) {
        for (i64 step = 0; step < steps; ++step) {
            const i64 way = line.length * ((2 * i + 1) * Steps + 2 * step + phase) / (2 * Steps * count);
            if (tryAcross(search, line, way % line.length, i, clearance)) return true;
        }
        return false;
    };
    const i64 wholeLap = Steps * count;
    bool isFull = false;
    // An object that finds no place in its own part of the lap may stand anywhere on the lap.
    for (int i = 0; i < count; ++i) {
        const bool isFound = findFrom(i, Clearance, Steps) || findFrom(i, Narrow, Steps) || findFrom(i, 0, Steps);
        if (!isFound && !isFull) isFull = !findFrom(i, Narrow, wholeLap);
    }
    return search.take();
}

std::vector<LevelPlace> LevelPlaces_InArena(const LevelData& level, int count) {
    constexpr double Turn = 2.399963;  // golden angle: spreads points evenly
    constexpr int Tries = 600;
    if (!level.header()) return {};
    Search search(level, count);
    const std::span<const LevelBlock> blocks = search.ground().blocks();
    if (blocks.empty()) return {};
    i32 low[3] = {INT16_MAX, INT16_MAX, INT16_MAX}, high[3] = {INT16_MIN, INT16_MIN, INT16_MIN};
    for (const LevelBlock& block : blocks) {
        if (!(block.quadFlags & QuadFlag::Floor)) continue;
        const i32 least[] = {block.boxMin.x, block.boxMin.y, block.boxMin.z}, most[] = {block.boxMax.x, block.boxMax.y, block.boxMax.z};
        for (int axis = 0; axis < 3; ++axis) low[axis] = std::min(low[axis], least[axis]), high[axis] = std::max(high[axis], most[axis]);
    }
    // Tries few points first, so that the objects spread over the whole arena.
    for (const int seeds : {count + count / 2, 3 * count, Tries})
        for (int i = 0; i < seeds && !search.isDone(); ++i) {
            const double out = std::sqrt((i + 0.5) / seeds), x = out * std::cos(Turn * i), z = out * std::sin(Turn * i);
            search.tryAt((low[0] + high[0]) / 2 + i32(x * (high[0] - low[0]) / 2), (low[2] + high[2]) / 2 + i32(z * (high[2] - low[2]) / 2), low[1], high[1],
                         0);
        }
    return search.take();
}
