#include "shortcut.h"
#include "core/ids/geometry.h"

namespace {
constexpr double RowLength = 600;

struct Curve {  // `start`, `end`: directions at the two points; the longer they are, the farther the curve swings out
    Vec from, to, start, end;
    Vec at(double t) const {
        const double u = t * t * (3 - 2 * t);
        return mix(from, to, u) + start * (t * (1 - t) * (1 - t)) - end * (t * t * (1 - t));
    }
};
}  // namespace

Shortcut::Section Shortcut::gap(std::size_t row, bool entrance) const {
    Section out;
    for (std::size_t i = 0; i < Points; ++i)  // the gap's points from left to right, as seen from a kart on the shortcut
        out[i] = m_track.edge(2 * row + (entrance == m_plan.left ? i : Points - 1 - i), m_plan.left);
    return out;
}

Shortcut::Shortcut(const Track& track) : m_track(track), m_plan(*track.plan().shortcut) {
    constexpr double Along = 0.55, Aside = 0.83;  // direction in which the shortcut leaves and joins the track: its parts along the track and to the side
    const std::size_t firstRow = track.rowAt(m_plan.from), lastRow = track.rowAt(m_plan.to);
    const Section first = gap(firstRow, true), last = gap(lastRow, false);
    const auto direction = [&](std::size_t row, double aside) {
        const double yaw = track.line.station(2 * row + 2).yaw;
        return Vec{std::sin(toRadians(yaw)), 0, std::cos(toRadians(yaw))} * Along + toLeft(yaw) * (m_plan.left ? aside : -aside);
    };
    const double reach = length(last[Points / 2] - first[Points / 2]) * m_plan.bow;
    const Vec start = direction(firstRow, Aside) * reach, end = direction(lastRow, -Aside) * reach;
    const Curve left{first.front(), last.front(), start, end}, right{first.back(), last.back(), start, end};

    double way = 0;
    for (int i = 0; i < 32; ++i) way += length(mix(left.at((i + 1) / 32.), right.at((i + 1) / 32.), 0.5) - mix(left.at(i / 32.), right.at(i / 32.), 0.5));
    const std::size_t steps = 2 * std::size_t(std::lround(way / RowLength));
    for (std::size_t s = 0; s <= steps; ++s) {
        const double t = double(s) / double(steps);
        Section& section = m_sections.emplace_back();
        for (std::size_t i = 0; i < Points; ++i) section[i] = mix(left.at(t), right.at(t), double(i) / (Points - 1));
    }
    m_sections.front() = first;  // exactly the points of the gaps, so that there is no crack between shortcut and track
    m_sections.back() = last;
}

void Shortcut::pave(Ground& ground) const {
    constexpr u32 Floor = ids::QuadFlag::Floor | ids::QuadFlag::CameraProbe, Wall = ids::QuadFlag::Wall;
    const double height = m_track.plan().sides.wall;
    for (std::size_t row = 0; row < rows(); ++row) {
        const Section* const at = &m_sections[2 * row];
        for (std::size_t column = 0; column + 2 < Points; column += 2) {
            GroundBlock block;
            for (std::size_t down = 0; down < 3; ++down)
                for (std::size_t across = 0; across < 3; ++across) block.point[down][across] = at[2 - down][column + across];
            for (auto& line : block.surface) line[0] = line[1] = {m_plan.surface};
            block.flags = Floor;
            block.checkpoint = u8(std::size_t(m_track.checkpoints()) + row);
            ground.add(block);
        }
        const Surface barrier{Material::Barrier}, foot{Material::WallFoot};
        ground.addWall(at[0].front(), at[1].front(), at[2].front(), height, barrier, foot, Wall);
        ground.addWall(at[2].back(), at[1].back(), at[0].back(), height, barrier, foot, Wall);
    }
}

std::vector<Vec> Shortcut::middle() const {
    std::vector<Vec> out;
    for (const Section& section : m_sections) out.push_back(section[Points / 2]);
    return out;
}

double Shortcut::distance(std::size_t row) const {
    const auto at = [this](double lap) { return m_track.line.station(2 * m_track.rowAt(lap) + 2).distance; };
    return mix({at(m_plan.from), 0, 0}, {at(m_plan.to), 0, 0}, double(row) / double(rows())).x;
}
