#include "track.h"
#include "core/ids/geometry.h"
#include "hub.h"

namespace {
// `RowLength`: rough length of a row of ground blocks; `Shoulder`: strip between kerb and soft ground
constexpr double RowLength = 700, Shoulder = 170;
constexpr double FieldBlock = 1024;
constexpr std::size_t MostCheckpoints = 48;
// steps by which a pool's water is drawn earlier than usual, so that its waves don't cover floating things. The wet part of a kart is drawn 12 steps earlier, and
// a piece of water is about 5 steps long.
constexpr i8 BehindFloats = 7;
constexpr i8 BehindWetKarts = 24;  // the same for the ground under water
constexpr u32 Floor = ids::QuadFlag::Floor | ids::QuadFlag::CameraProbe, Wall = ids::QuadFlag::Wall;
constexpr u32 Drowns = ids::QuadFlag::Floor | ids::QuadFlag::FallOrGrid;  // ground from which the mask carries a kart back to the road
constexpr u8 NoCheckpoint = 255;

Line lineOf(const LevelPlan& plan) { return plan.oval ? Line_Around(*plan.oval) : Line_Through(plan.points, RowLength); }

std::vector<Surface> columnsOf(const Sides& sides) {
    const bool road = sides.surface == Material::Road;
    std::vector<Surface> left;
    for (int i = 0; i < 2 * sides.vergeBlocks; ++i) left.push_back({i < 2 * sides.vergeBlocks - 2 ? Material::Wild : Material::Verge, true});
    left.push_back({Material::Verge, true});
    left.push_back({Material::Kerb, true});
    left.push_back({road ? Material::RoadEdge : sides.surface, true});
    left.push_back({road ? Material::RoadLine : sides.surface, true});
    std::vector<Surface> all = left;
    for (auto column = left.rbegin(); column != left.rend(); ++column) all.push_back({column->material, false});
    return all;
}
}  // namespace

Track::Track(const LevelPlan& plan)
    : line(lineOf(plan)), m_plan(plan), m_columns(columnsOf(plan.sides)), m_rowsEach(int((line.rows() + MostCheckpoints - 1) / MostCheckpoints)) {
    if (!plan.oval) narrowSharpTurns();
    if (plan.hub)
        for (Station& s : line.stations) s.at = s.at + Hub(plan).centre();
}

// On the inner side of a turn the ground must end before the turn's centre, or the ground would overlap itself.
void Track::narrowSharpTurns() {
    constexpr double Widest = 0.8;  // share of the turn's radius
    constexpr int Around = 3;       // the ground is also narrowed at this many stations before a turn and after it
    const double shoulder = m_plan.sides.road + m_plan.sides.kerb + Shoulder, usual = shoulder + m_plan.sides.verge;
    const std::size_t count = line.stations.size();
    std::vector<double> room[2] = {std::vector<double>(count, usual), std::vector<double>(count, usual)};
    for (std::size_t i = 0; i < count; ++i) {
        const Station &before = line.station(i + count - 1), &after = line.station(i + 1);
        const double turn = toRadians(std::remainder(after.yaw - before.yaw, FullTurn)), way = length(after.at - before.at);
        if (turn == 0) continue;
        const double radius = way / std::abs(turn);
        if (radius * Widest < shoulder)
            throw std::invalid_argument(std::string(m_plan.name) + " turns too sharply at " + std::to_string(int(line.station(i).distance)));
        room[turn < 0][i] = std::min(usual, radius * Widest);  // `room[0]`: left side, the inner one if `turn` is above 0; `room[1]`: right side
    }
    for (std::size_t i = 0; i < count; ++i) {
        double least[2] = {usual, usual};
        for (std::size_t k = count + i - Around; k <= count + i + Around; ++k)
            for (int side : {0, 1}) least[side] = std::min(least[side], room[side][k % count]);
        line.stations[i].leftEnd = least[0];
        line.stations[i].rightEnd = -least[1];
    }
}

u8 Track::checkpointNear(const Vec& at) const {
    const auto closer = [&at](const Station& a, const Station& b) { return length(a.at - at) < length(b.at - at); };
    return u8(checkpointAt(std::size_t(std::min_element(line.stations.begin(), line.stations.end(), closer) - line.stations.begin())));
}
int Track::checkpoints() const { return (int(line.rows()) + m_rowsEach - 1) / m_rowsEach; }

std::size_t Track::rampRows(const Ramp& ramp) const { return std::size_t(std::max(1l, std::lround(ramp.length / (line.length / double(line.rows()))))); }

double Track::lift(std::size_t row, double share) const {
    for (const Ramp& ramp : m_plan.ramps) {
        const std::size_t start = rowAt(ramp.at), rows = rampRows(ramp);
        if (row >= start && row < start + rows) return ramp.height * (double(row - start) + share) / double(rows);
    }
    return 0;
}

Vec Track::point(std::size_t row, int step, double side, double above) const {
    const Station& s = line.station(2 * row + std::size_t(step));
    return s.at + toLeft(s.yaw) * side + Vec{0, above + lift(row, step / 2.), 0};
}

Vec Track::ground(double distance, double side) const {
    const auto [station, share] = line.place(distance);
    const Station s = line.at(distance);
    const Vec at = s.at + toLeft(s.yaw) * side;
    return at + Vec{0, lift(station / 2, (double(station % 2) + share) / 2) + Arena_Height(m_plan.arena, at), 0};
}

double Track::hillHeight(double distance, bool left, double out) const {  // height above the road, `out` units beyond the wall
    if (m_plan.sea) {
        constexpr double UnderWater = 500;  // depth of the land's outer edge below the sea; deep enough even where a ramp lifts the land
        return std::lerp(m_plan.sides.wall * 0.95, *m_plan.sea - UnderWater - line.at(distance).at.y, out / m_plan.sides.hills);
    }
    const double turns = toRadians(FullTurn) * distance / line.length, bumps = std::sin(5 * turns) + std::sin(11 * turns + left);
    return m_plan.sides.wall * 0.95 + out * m_plan.sides.rise * (1 + 0.25 * bumps);
}

Vec Track::beyondWall(double distance, double side) const {
    const Station s = line.at(distance);
    const Edges edges = edgesAt(line.place(distance).station);
    Vec at = s.at + toLeft(s.yaw) * (side > 0 ? edges.front() + side : edges.back() + side);
    if (m_plan.sides.hills > 0) at.y += hillHeight(distance, side > 0, std::min(std::abs(side), m_plan.sides.hills));
    if (m_plan.sea && std::abs(side) > m_plan.sides.hills) at.y = *m_plan.sea;
    return at;
}

Vec Track::edge(std::size_t station, bool left) const {
    const Edges edges = edgesAt(station);
    return point(station / 2, int(station % 2), left ? edges.front() : edges.back());
}

Station Track::start(int place) const {
    constexpr double Behind = 500, RowApart = 350;
    // Index: start place. The second row is shifted, so that a player in fifth place sees the second row's karts on both sides.
    constexpr double Side[Starts] = {300, -300, 520, 60, 300, -300, 300, -300, 300};
    Station out = line.at(-Behind - RowApart * (place / 2));
    out.at = ground(out.distance, Side[place]);
    if (m_plan.hub) {
        const auto [at, yaw] = Hub(m_plan).start();
        out.at = at - Vec{512. * (place % 4), 0, 768. * (place / 4)}, out.yaw = yaw;
        return out;
    }
    if (m_plan.field) out.at = {512. * (place % 4) - 768, 0, 768. * (place / 4) - 768}, out.yaw = FullTurn / 4;
    return out;
}

Track::Edges Track::edgesAt(std::size_t station) const {
    const Sides& sides = m_plan.sides;
    const Station& s = line.station(station);
    const double shoulder = sides.road + sides.kerb + Shoulder;
    const int verge = 2 * sides.vergeBlocks;
    const auto half = [&](double end) {  // the column edges on one side, from the ground's end inwards, as distances from the centre line
        Edges out;
        for (int i = 0; i < verge; ++i) out.push_back(end + (shoulder - end) * i / verge);
        out.insert(out.end(), {shoulder, sides.road + sides.kerb, sides.road, sides.road / 2});
        return out;
    };
    Edges edges = half(s.leftEnd ? s.leftEnd : shoulder + sides.verge);
    edges.push_back(0);
    const Edges right = half(s.rightEnd ? -s.rightEnd : shoulder + sides.verge);
    for (auto edge = right.rbegin(); edge != right.rend(); ++edge) edges.push_back(-*edge);
    return edges;
}

void Track::paveRow(Ground& ground, std::size_t row) const {
    const Edges edges[3] = {edgesAt(2 * row), edgesAt(2 * row + 1), edgesAt(2 * row + 2)};
    const std::size_t verge = std::size_t(2 * m_plan.sides.vergeBlocks);
    for (std::size_t column = 0; column < m_columns.size(); column += 2) {
        GroundBlock block;
        for (int down = 0; down < 3; ++down)
            for (int across = 0; across < 3; ++across) block.point[down][across] = point(row, 2 - down, edges[2 - down][column + std::size_t(across)]);
        for (std::size_t across = 0; across < 2; ++across) {
            // true: one of the two columns in the road's middle, where turbo pads are
            const bool beside = column + across + 1 == m_columns.size() / 2 || column + across == m_columns.size() / 2;
            block.surface[0][across] = block.surface[1][across] = beside && padAt(row) ? Unseen : m_columns[column + across];
        }
        const bool onRoad = column >= verge + 2 && column + 2 < m_columns.size() - verge;
        if (row == 0 && onRoad) block.surface[1][0].material = block.surface[1][1].material = Material::Finish;
        const bool soft = column < verge || column >= m_columns.size() - verge;
        block.flags = Floor;
        block.terrain = u8(isUnderWater(row) ? ids::Terrain::Water : soft ? ids::Terrain::SoftGround1 : ids::Terrain::Track);
        block.checkpoint = u8(checkpointAt(2 * row));
        if (isUnderWater(row)) block.depthBias = BehindWetKarts;
        ground.add(block);
    }
}

bool Track::hasGap(std::size_t row, bool left) const {
    const auto opens = [&](double lap) { return row == rowAt(lap) || row == rowAt(lap) + 1; };
    return m_plan.shortcut && m_plan.shortcut->left == left && (opens(m_plan.shortcut->from) || opens(m_plan.shortcut->to));
}

bool Track::isBesideShortcut(std::size_t row, bool left) const {
    return m_plan.shortcut && m_plan.shortcut->left == left && row + 2 >= rowAt(m_plan.shortcut->from) && row <= rowAt(m_plan.shortcut->to) + 1;
}

void Track::paveSide(Ground& ground, std::size_t row, bool left) const {
    if (hasGap(row, left)) return;
    const Sides& sides = m_plan.sides;
    // Points of a wall go from left to right as seen from the road.
    const auto step = [left](int across) { return left ? across : 2 - across; };
    const auto edge = [&](int s) {
        const Edges all = edgesAt(2 * row + std::size_t(s));
        return left ? all.front() : all.back();
    };
    const auto foot = [&](int across) { return point(row, step(across), edge(step(across))); };
    const Surface barrier{Material::Barrier};
    ground.addWall(foot(0), foot(1), foot(2), sides.wall, sides.railing ? Unseen : barrier, sides.railing ? barrier : Surface{Material::WallFoot}, Wall);
    const bool hasLand = sides.hills > 0 && !isBesideShortcut(row, left);
    if (m_plan.sea && !hasLand) {  // the outer side of a road over the sea, where no land lies beside the road
        GroundBlock outside;
        const double height[3] = {sides.wall / 2, 0, 0};
        for (int down = 0; down < 3; ++down)
            for (int across = 0; across < 3; ++across) outside.point[down][across] = foot(2 - across) + Vec{0, height[down], 0};
        for (Vec& below : outside.point[2]) below.y = sides.deck > 0 ? below.y - sides.deck : *m_plan.sea;
        for (auto& line : outside.surface) line[0] = line[1] = {Material::Planks};
        ground.add(outside);
    }
    if (!hasLand) return;

    GroundBlock hill;
    for (int across = 0; across < 3; ++across) {
        const int s = step(across);
        for (int down = 0; down < 3; ++down) {
            const double out = sides.hills * (2 - down) / 2, side = edge(s) + (left ? out : -out);
            hill.point[down][across] = point(row, s, side, hillHeight(line.station(2 * row + std::size_t(s)).distance, left, out));
        }
    }
    hill.surface[0][0] = hill.surface[0][1] = {sides.farHill};
    hill.surface[1][0] = hill.surface[1][1] = {sides.nearHill};
    ground.add(hill);
}

// The inside of an oval track is a pond, since on a lawn karts could drive small circles that count as laps.
void Track::paveInside(Ground& ground) const {
    constexpr double Depth = 64, UnderWater = 32;  // `UnderWater`: depth of the bank's foot, which waves must not uncover
    const Oval& oval = *m_plan.oval;
    const Vec corner{oval.half + oval.pond, 0, oval.pond}, water{0, Depth, 0}, foot{0, Depth + UnderWater, 0};
    ground.addField(corner * -1 - water, corner - water, FieldBlock, {Material::Water}, Drowns, [](const Vec&) { return NoCheckpoint; });
    ground.addFence(corner * -1 - foot, corner - foot, FieldBlock, foot.y, {Material::WallFoot}, 0);
}

int Track::padAt(std::size_t row) const {
    const auto lies = [&](const std::vector<double>& laps) { return std::any_of(laps.begin(), laps.end(), [&](double lap) { return rowAt(lap) == row; }); };
    return lies(m_plan.turboPads) ? ids::PadByte::Turbo : lies(m_plan.superPads) ? ids::PadByte::SuperTurbo : 0;
}
void Track::paveTurboPad(Ground& ground, std::size_t row) const {  // the pad has the same place as the road's middle, which has no texture there
    GroundBlock pad;
    for (int down = 0; down < 3; ++down)
        for (int across = 0; across < 3; ++across) pad.point[down][across] = point(row, 2 - down, m_plan.sides.road / 2 * (1 - across));
    const Material look = padAt(row) == ids::PadByte::Turbo ? Material::TurboPad : Material::SuperPad;
    for (auto& line : pad.surface) line[0] = {look, true}, line[1] = {look};
    pad.flags = ids::QuadFlag::Floor | ids::QuadFlag::Trigger;  // karts drive on the road in the same place, not on the pad
    pad.terrain = u8(padAt(row));
    pad.checkpoint = u8(checkpointAt(2 * row));
    ground.add(pad);
}

// A pool's water is at height 0 and reaches from wall to wall.
bool Track::isUnderWater(std::size_t row) const {
    const double lowest = std::min({line.station(2 * row).at.y, line.station(2 * row + 1).at.y, line.station(2 * row + 2).at.y});
    return m_plan.pool && lowest < 0;
}
void Track::pavePool(Ground& ground, std::size_t row) const {
    const Edges edges[3] = {edgesAt(2 * row), edgesAt(2 * row + 1), edgesAt(2 * row + 2)};
    for (std::size_t column = 0; column < m_columns.size(); column += 2) {
        GroundBlock water;
        for (int down = 0; down < 3; ++down)
            for (int across = 0; across < 3; ++across) {
                water.point[down][across] = point(row, 2 - down, edges[2 - down][column + std::size_t(across)]);
                water.point[down][across].y = 0;
            }
        for (auto& line : water.surface) line[0] = line[1] = {Material::Water};
        water.clear = true;
        water.depthBias = BehindFloats;
        ground.add(water);
    }
}

void Track::paveRampEnd(Ground& ground, const Ramp& ramp) const {
    const std::size_t next = rowAt(ramp.at) + rampRows(ramp);
    const Edges edges = edgesAt(2 * next);
    const auto foot = [&](std::size_t column) { return point(next, 0, edges[column]); };
    for (std::size_t column = 0; column < m_columns.size(); column += 2)
        ground.addWall(foot(column + 2), foot(column + 1), foot(column), ramp.height, {Material::Planks}, Wall);
}

void Track::paveSea(Ground& ground) const {
    constexpr double Reach = 16000, Block = 1600;
    const double height = *m_plan.sea;
    ground.addField({-Reach, height, -Reach}, {Reach, height, Reach}, Block, {Material::Water}, Drowns, [this](const Vec& at) { return checkpointNear(at); });
}

void Track::pave(Ground& ground) const {
    if (m_plan.hub) return Hub(m_plan).pave(ground);
    if (m_plan.field) {
        const Oval& oval = *m_plan.oval;
        const Vec corner{oval.half + oval.fence, 0, oval.fence};
        m_plan.arena.empty() ? ground.addField(corner * -1, corner, FieldBlock, {*m_plan.field}, Floor, [](const Vec&) { return NoCheckpoint; })
                             : Arena_Pave(ground, m_plan.arena, {*m_plan.field}, Floor, Wall);
        ground.addFence(corner * -1, corner, FieldBlock, m_plan.sides.wall, {Material::Barrier}, Wall);
        return;
    }
    for (std::size_t row = 0; row < line.rows(); ++row) {
        paveRow(ground, row);
        paveSide(ground, row, true);
        if (!m_plan.oval) paveSide(ground, row, false);
        if (padAt(row)) paveTurboPad(ground, row);
        if (isUnderWater(row)) pavePool(ground, row);
    }
    if (m_plan.oval) paveInside(ground);
    if (m_plan.sea) paveSea(ground);
    for (const Ramp& ramp : m_plan.ramps) paveRampEnd(ground, ramp);
}
