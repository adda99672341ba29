/*
 * Draws a level from above in two sizes. `Map_View` chooses a square of the world, and a
 * `MapPainter` turns world x and z into picture points, so that the painting functions can work in
 * world units. `Map_Small` draws the centre line or a hub's squares at four times the size and
 * shrinks the result. `Map_Large` paves the track into a `Ground`, samples its blocks with their
 * textures, and lays lanes, checkpoints, objects and start places on top; what is painted later
 * covers what came before.
 */
#include "level_map.h"
#include "core/ids/geometry.h"
#include "core/ids/level.h"
#include "hub.h"
#include "level_objects.h"
#include "shortcut.h"

// A hub's square has a fixed size around the hub's centre. Other levels get the box around their
// stations, widened to a square by its longer side: with x from 0 to 10000 and z from 0 to 4000
// the size is 11600, `minX` is -800 and `minZ` is -3800, so the track lies in the middle.
MapView Map_View(const Track& track) {
    constexpr double Margin = 1.16, HubSize = 18 * Hub::Cell;
    if (track.plan().hub) {
        const double vault = track.plan().hub == ids::Level::PrismHollow ? 5 * Hub::Cell : 0;
        const Vec centre = Hub(track.plan()).centre();
        // The vault's extra room is shared between both sides in x, but in z it all lies at the
        // far end, because `minZ` ignores it.
        return {centre.x - (HubSize + vault) / 2, centre.z - HubSize / 2, HubSize + vault};
    }
    double minX = 1e9, minZ = 1e9, maxX = -1e9, maxZ = -1e9;
    for (const Station& s : track.line.stations)
        minX = std::min(minX, s.at.x), maxX = std::max(maxX, s.at.x), minZ = std::min(minZ, s.at.z), maxZ = std::max(maxZ, s.at.z);
    const double size = std::max(maxX - minX, maxZ - minZ) * Margin;
    return {(minX + maxX - size) / 2, (minZ + maxZ - size) / 2, size};
}

namespace {
// Holds a reference to the picture, which must outlive the painter. Positions are in world units,
// but thicknesses and radii are in picture points and don't scale with the view.
class MapPainter {
public:
    MapPainter(Picture& picture, const MapView& view) : m_picture(picture), m_view(view) {}
    float x(const Vec& p) const { return float((p.x - m_view.minX) / m_view.size * m_picture.width); }
    // The picture's y comes from the world's z and grows with it; the height of a place has no
    // influence.
    float y(const Vec& p) const { return float((p.z - m_view.minZ) / m_view.size * m_picture.height); }
    void line(const Vec& a, const Vec& b, float thickness, const Colour& colour) { m_picture.line(x(a), y(a), x(b), y(b), thickness, colour); }
    // Fills from `low` up to but not including `high`, so that blocks with a common edge don't
    // overlap. Parts outside the picture are cut off.
    void block(const Vec& low, const Vec& high, const Colour& colour) {
        for (int j = std::max(int(y(low)), 0); j < std::min(int(y(high)), m_picture.height); ++j)
            for (int i = std::max(int(x(low)), 0); i < std::min(int(x(high)), m_picture.width); ++i) m_picture.set(i, j, colour);
    }
    void disc(const Vec& at, float radius, const Colour& colour) { m_picture.disc(x(at), y(at), radius, colour); }
    void closedLine(const std::vector<Vec>& points, float thickness, const Colour& colour) {
        for (std::size_t i = 0; i < points.size(); ++i) line(points[i], points[(i + 1) % points.size()], thickness, colour);
    }

private:
    Picture& m_picture;
    MapView m_view;
};

// Samples each block in 128 by 128 places, 64 by 64 for each of its four quads, and keeps the
// highest sample for each point of the map. Blocks can therefore come in any order of height.
void paintGround(Picture& map, const MapPainter& painter, const Ground& ground, const Theme& theme) {
    std::vector<Picture> textures;
    for (int m = 0; m < int(Material::Count); ++m) textures.push_back(Material_Paint(Material(m), theme));
    std::vector<double> shown(map.texels.size(), -1e9);  // for each point of the map the height of the highest ground that was painted there so far
    constexpr int Dots = 64;
    for (const GroundBlock& block : ground.blocks()) {
        // Walls would hide the ground beside them, since they reach higher.
        if (block.flags & ids::QuadFlag::Wall) continue;
        for (int down = 0; down < 2 * Dots; ++down)
            for (int across = 0; across < 2 * Dots; ++across) {
                // `j` and `i` choose the quad within the block, `v` and `u` the place within the
                // quad. For `across` = 70, `i` is 1 and `u` is 6.
                const int j = down / Dots, i = across / Dots, v = down % Dots, u = across % Dots;
                const Vec top = mix(block.point[j][i], block.point[j][i + 1], double(u) / Dots),
                          low = mix(block.point[j + 1][i], block.point[j + 1][i + 1], double(u) / Dots);
                const Vec at = mix(top, low, double(v) / Dots);
                const Surface surface = block.surface[j][i];
                const int x = int(painter.x(at)), y = int(painter.y(at));
                if (surface.material == Unseen.material || x < 0 || y < 0 || x >= map.width || y >= map.height) continue;
                double& height = shown[std::size_t(y * map.width + x)];
                if (at.y < height) continue;  // hidden by higher ground, like the sea under a road
                height = at.y;
                // Makes high ground brighter: 0.8 at height 0, 1.05 at height 1000, and between
                // 0.5 and 1.2 at the extremes.
                const float light = 0.8f + float(std::clamp(at.y / 4000, -0.3, 0.4));
                const Picture& texture = textures[std::size_t(surface.material)];
                map.set(x, y, texture.at((surface.mirrored ? Dots - 1 - u : u) % texture.width, v) * light);
            }
    }
}
}  // namespace

static void paintHub(MapPainter& painter, const Hub& hub) {
    constexpr double Cell = Hub::Cell, Border = Cell / 4;
    // Two passes over all squares: the borders reach a quarter of a cell into the neighbouring
    // squares, so every floor must be painted after the last border. What remains visible is a
    // dark rim around the whole group.
    for (const bool border : {true, false})
        for (const auto& [square, floor] : hub.squares()) {
            const double wide = border ? Border : 0;
            const Vec low{square.x * Cell - wide, 0, square.z * Cell - wide}, high = low + Vec{Cell + 2 * wide, 0, Cell + 2 * wide};
            painter.block(low, high, border ? rgb(0x282828) : floor.road ? rgb(0xB0B8C0) : rgb(0x40566C));
        }
}

Picture Map_Small(const Track& track) {
    // Lines are drawn four times too large, and shrinking smooths their edges. A thickness of 22
    // here becomes 5.5 points in the result.
    constexpr int Fine = 4;
    Picture fine(MapWidth * Fine, MapHeight * Fine);
    const MapView view = Map_View(track);
    MapPainter painter(fine, view);
    if (track.plan().hub) {
        paintHub(painter, Hub(track.plan()));
        return fine.shrunk(Fine);
    }
    std::vector<Vec> line;
    for (const Station& s : track.line.stations) line.push_back(s.at);
    if (track.plan().shortcut) {
        const std::vector<Vec> way = Shortcut(track).middle();
        // Painted before the track, so that the track covers both ends of the shortcut. It is an
        // open line, hence the start at 1.
        for (std::size_t i = 1; i < way.size(); ++i) painter.line(way[i - 1], way[i], 7, rgb(0xB0B0B0));
    }
    painter.closedLine(line, 22, rgb(0x282828));
    painter.closedLine(line, 13, rgb(0xE8E8E8));
    // Half of the finish line; the whole line is a twelfth of the view's size, whatever the length
    // of the track.
    const Vec side = toLeft(track.line.stations.front().yaw) * (view.size / 24);
    painter.line(line.front() - side, line.front() + side, 7, rgb(0xFFFFFF));
    return fine.shrunk(Fine);
}

Picture Map_Large(const LevelPlan& plan) {
    const Track track(plan);
    constexpr int Size = 1000;
    // The view encloses the centre line, but the ground reaches farther to both sides. The default
    // `Sides` add 2390 at each edge.
    const double edge = plan.sides.road + plan.sides.kerb + plan.sides.verge + plan.sides.hills;
    MapView view = Map_View(track);
    view = {view.minX - edge, view.minZ - edge, view.size + 2 * edge};
    Picture map(Size, Size, plan.theme->wild * 0.4f);
    MapPainter painter(map, view);
    Ground ground;
    track.pave(ground);
    if (plan.shortcut) Shortcut(track).pave(ground);
    paintGround(map, painter, ground, *plan.theme);

    for (double side : Track::LaneSides) {
        std::vector<Vec> lane;
        for (const Station& s : track.line.stations) lane.push_back(track.ground(s.distance, side));
        painter.closedLine(lane, 1.5f, side == 0 ? rgb(0xFFE020) : rgb(0x40E0FF));
    }
    for (int i = 0; i < track.checkpoints(); ++i) {
        const Station& s = track.line.station(std::size_t(track.firstStation(i)));
        // The label lies to the left of the road, at 1.35 times the road's half width from the
        // centre line. Checkpoint 0 gets a thicker, white line.
        const Vec across = toLeft(s.yaw) * plan.sides.road, label = s.at + across * 1.35;
        painter.line(s.at - across, s.at + across, i ? 2.f : 5.f, i ? rgb(0xFF60C0) : rgb(0xFFFFFF));
        map.text(std::to_string(i), int(painter.x(label)) - 4, int(painter.y(label)) - 3, rgb(0xFFFFFF));
    }
    for (const LevelObject& thing : LevelObjects_Of(plan, track))
        painter.disc(thing.at, thing.touchable ? 3 : 5, thing.touchable ? rgb(0xFF9020) : rgb(0x104010));
    for (int i = 0; i < Track::Starts; ++i) painter.disc(track.start(i).at, 4, rgb(0xFF2020));
    map.text(plan.name, 12, 12, rgb(0xFFFFFF));
    return map;
}
