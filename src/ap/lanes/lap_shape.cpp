/*
 * Places at most 230 nodes at equal flat distances along the samples of a lap, notes when each was
 * passed, and joins the ends to a loop. The segment lengths have to be computed before the loop
 * test and before the seam is closed, since both use their mean. Closing the seam spreads the gap
 * over a few nodes at each end and computes the lengths again. Separately, the corridor sorts the
 * places of the track's own lanes into a grid, so that each node of a lap is compared only with
 * places nearby.
 */
#include "ap/lanes/lap_shape.h"

#include "game/engine/formats/level_format.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr double One = 256;  // positions of samples are in 1/256 of a world unit
constexpr int MostNodes = 230;
constexpr std::size_t FewestNodes = 8, FewestSamples = 4;
constexpr u16 NoBranch = 0x7FFF;

double flatWay(const LapSample& a, const LapSample& b) { return std::hypot(b.position.x - a.position.x, b.position.z - a.position.z) / One; }
i16 rounded(double value) { return i16(std::clamp(std::lround(value), -0x8000l, 0x7FFFl)); }

// `part` runs from 0 at `a` to 1 at `b`. Only the position is mixed; heading, flags and zone are
// those of `a`.
NavFrame nodeBetween(const LapSample& a, const LapSample& b, double part) {
    const auto mean = [part](i32 from, i32 to) { return i16((from + (to - from) * part) / One); };
    NavFrame node{};
    node.position = {mean(a.position.x, b.position.x), mean(a.position.y, b.position.y), mean(a.position.z, b.position.z)};
    // A full turn is 4096 in `heading` and 256 in `yaw`: 1024 becomes 64, and -1024 is masked to
    // 3072 and becomes 192.
    node.yaw = u8((a.heading & 0xFFF) / 16);
    node.flags = a.flags & u16(~NavFlag::NoRescue);
    node.branch = NoBranch;
    node.zone = a.zone;
    return node;
}

struct Flat {
    double x, z;
    double length() const { return std::hypot(x, z); }
};
Flat between(const NavFrame& from, const NavFrame& to) { return {double(to.position.x - from.position.x), double(to.position.z - from.position.z)}; }

double meanLength(LapNodes path) {
    double sum = 0;
    for (const NavFrame& node : path) sum += node.airLength;
    return sum / double(path.size());
}

// Moves a node by a share of the gap (dx, dy, dz) between the lap's two ends, and turns its heading towards that of `other`, the shorter way.
void shift(NavFrame& node, const NavFrame& other, double dx, double dy, double dz, double share) {
    node.position = {rounded(node.position.x + dx * share), rounded(node.position.y + dy * share), rounded(node.position.z + dz * share)};
    // The cast to `i8` picks the shorter way round: from 250 to 10 the difference of -240 becomes
    // 16, and a share of 0.5 gives 258, which wraps to 2.
    node.yaw = u8(node.yaw + std::lround(i8(other.yaw - node.yaw) * std::abs(share)));
}
}  // namespace

std::optional<LapShape> Lap_Decimate(std::span<const LapSample> samples) {
    if (samples.size() < FewestSamples) return {};
    double length = 0;
    for (std::size_t i = 1; i < samples.size(); ++i) length += flatWay(samples[i - 1], samples[i]);
    if (length < 1) return {};
    // Nodes lie at 0 to 229 times this spacing, so the last one is a step short of the lap's end,
    // as a loop needs.
    const double spacing = length / MostNodes;
    LapShape lap;
    double behind = 0;
    for (std::size_t i = 1; i < samples.size(); ++i) {
        const double way = flatWay(samples[i - 1], samples[i]);
        // One pair of samples can yield several nodes or none. With a spacing of 10, node 3 is due
        // at 30; if 24 lie behind and this pair covers 8, `part` is 6 / 8 = 0.75. A pair without
        // movement would divide by zero, hence the check of `way`.
        while (lap.nodes.size() < MostNodes && double(lap.nodes.size()) * spacing <= behind + way) {
            const double part = way > 0 ? std::clamp((double(lap.nodes.size()) * spacing - behind) / way, 0., 1.) : 0;
            lap.nodes.push_back(nodeBetween(samples[i - 1], samples[i], part));
            const u32 time = u32(double(i - 1) + part);
            lap.times.push_back(lap.times.empty() ? 0 : std::max(lap.times.back(), time));
        }
        behind += way;
    }
    return lap.nodes.size() < FewestNodes ? std::nullopt : std::optional(std::move(lap));
}

void NavPath_SegmentLengths(LapNodes path) {
    for (std::size_t i = 0; i < path.size(); ++i) {
        // The last node is measured to the first, so the lengths include the seam.
        const NavFrame& next = path[(i + 1) % path.size()];
        const double flat = between(path[i], next).length(), y = next.position.y - path[i].position.y;
        path[i].airLength = i16(std::min(flat, 32767.));
        path[i].groundLength = i16(std::min(std::hypot(flat, y), 32767.));
    }
}

bool NavPath_IsClosedLoop(LapNodes path) {
    constexpr double Shortest = 4000, WidestGap = 500;
    if (path.empty()) return false;
    const double mean = meanLength(path), gap = between(path.back(), path.front()).length();
    // The gap may be 500, or two mean steps if that is more: 600 for a mean of 300.
    return mean * double(path.size()) >= Shortest && gap <= std::max(WidestGap, 2 * mean);
}

SeamResult NavPath_CloseSeam(LapNodes path, bool blend) {
    constexpr std::size_t Shortest = 16, MostBlended = 8;
    constexpr double Widest = 500;
    SeamResult result;
    result.status = SeamResult::TooShort;
    if (path.size() <= Shortest) return result;
    NavFrame &first = path.front(), &last = path.back();
    const Flat after = between(first, path[1]), before = between(path[path.size() - 2], last);
    const Flat tangent = {(after.x + before.x) / 2, (after.z + before.z) / 2};
    const double length = tangent.length(), mean = meanLength(path);
    // Without a clear driving direction at the seam, for example when its two steps point opposite
    // ways, the gap can't be split into along and sideways.
    if (length < 1 || mean < 1) return result;

    // In a closed loop the last node is one step before the first, so only the rest of the gap has to be closed.
    const Flat gap = between(last, first);
    const double x = tangent.x / length, z = tangent.z / length, ahead = gap.x * x + gap.z * z;
    // The step left at the seam stays between half and one and a half mean steps. With a mean of
    // 100, 120 ahead is kept whole, while 260 ahead leaves a step of 150 and 110 to be closed.
    const double step = std::clamp(ahead, mean / 2, mean * 1.5);
    const double dx = gap.x - x * step, dz = gap.z - z * step, dy = first.position.y - last.position.y;
    result.sideways = gap.x * z - gap.z * x;
    result.along = ahead - step;
    result.height = dy;
    result.status = std::hypot(dx, dz) > Widest ? SeamResult::TooWide : SeamResult::Closed;
    if (result.status != SeamResult::Closed || !blend) return result;
    const std::size_t count = std::min(path.size() / 8, MostBlended);
    result.blend = i32(count);
    // Copies, because the first pass already moves both end nodes, and later passes need their
    // former headings.
    const NavFrame start = first, end = last;
    for (std::size_t i = 0; i < count; ++i) {
        // Each end takes half of the gap, fading inwards: with 8 nodes the shares are 0.5, 0.4375
        // and so on down to 0.0625.
        const double share = 0.5 * double(count - i) / double(count);
        shift(path[path.size() - 1 - i], start, dx, dy, dz, share);
        shift(path[i], end, dx, dy, dz, -share);
    }
    NavPath_SegmentLengths(path);
    return result;
}

void LapCorridor::build(const LevelHeader* level) {
    constexpr std::size_t MostPoints = 3072, Lanes = 3;
    *this = {};
    const ConsolePtr<NavPath>* const lanes = level ? Level_Part(level, level->lanes, Lanes) : nullptr;
    for (std::size_t i = 0; lanes && i < Lanes; ++i) {
        const NavPath* const lane = Level_Part(level, lanes[i]);
        if (!lane || lane->magic != NavMagic || lane->frameCount < 1) continue;
        const auto* const frames =
            static_cast<const NavFrame*>(Level_Pointer(level, lanes[i].raw + u32(sizeof(NavPath)), std::size_t(lane->frameCount) * sizeof(NavFrame)));
        for (i32 frame = 0; frames && frame < lane->frameCount && m_points.size() < MostPoints; ++frame)
            m_points.push_back({0, frames[frame].position.x, frames[frame].position.z});
    }
    if (m_points.empty()) return;
    const auto [west, east] = std::ranges::minmax(m_points, {}, &Point::x);
    const auto [south, north] = std::ranges::minmax(m_points, {}, &Point::z);
    m_x = west.x, m_z = south.z;
    m_columns = (east.x - m_x) / Cell + 1;
    m_rows = (north.z - m_z) / Cell + 1;
    // Needs the origin and the number of columns set above. `isNear` relies on the sorting for its
    // binary search.
    for (Point& point : m_points) point.cell = cellOf(point.x, point.z);
    std::ranges::sort(m_points, {}, &Point::cell);
}

bool LapCorridor::isNear(const SVec3& place) const {
    for (i32 row = -1; row <= 1; ++row)
        for (i32 column = -1; column <= 1; ++column) {
            const i32 x = place.x + column * Cell, z = place.z + row * Cell;
            // Places outside the grid must be left out before `cellOf`: 5 units west of the origin
            // would round to column 0, and a column too far east would count as a cell of the next
            // row. Nine cells are enough because the search radius is one cell.
            if (x < m_x || z < m_z || (x - m_x) / Cell >= m_columns || (z - m_z) / Cell >= m_rows) continue;
            for (const Point& point : std::ranges::equal_range(m_points, cellOf(x, z), {}, &Point::cell))
                if (std::hypot(point.x - place.x, point.z - place.z) <= Cell) return true;
        }
    return false;
}

bool LapCorridor::isLeftBy(std::span<const NavFrame> lap) const {
    constexpr int InARow = 8;
    int away = 0;
    for (const NavFrame& node : lap) {
        // A single node near a lane starts the count again, and a run isn't continued from the
        // last node to the first.
        away = isNear(node.position) ? 0 : away + 1;
        if (away == InARow) return true;
    }
    return false;
}
