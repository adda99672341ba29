/*
 * Turns the letter map into ground: a floor of 3 by 3 points for each square, and walls where a
 * neighbour stands higher. Floors, walls and `Arena_Height` take their heights from `heightIn`, so
 * that things placed by `Arena_Height` match the paved ground at its points.
 */
#include "arena.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr double Upper = 320, Block = 460;

// Squares outside the map, and those missing from a short row, count as '.' with height 0. The
// outer edge therefore gets no wall.
char letterAt(ArenaMap map, int column, int row) {
    const bool inside = row >= 0 && row < int(map.size()) && column >= 0 && column < int(map[std::size_t(row)].size());
    return inside ? map[std::size_t(row)][std::size_t(column)] : '.';
}

double heightIn(char letter, double x, double z) {  // `x`, `z`: place in the square, 0 to 1
    switch (letter) {
    case 'H': return Upper;
    case '#': return Block;
    case '>': return Upper * x;
    case '<': return Upper * (1 - x);
    case 'v': return Upper * z;
    case '^': return Upper * (1 - z);
    // The smaller of two ramps makes the slope meet its neighbours: along z = 1 this one rises
    // with x just as '>' does.
    case 'a': return Upper * std::min(x, z);
    case 'b': return Upper * std::min(1 - x, z);
    case 'c': return Upper * std::min(x, 1 - z);
    case 'd': return Upper * std::min(1 - x, 1 - z);
    default: return 0;
    }
}

Vec cornerOf(ArenaMap map, int column, int row) {
    return {(column - double(map.front().size()) / 2) * ArenaSquare, 0, (row - double(map.size()) / 2) * ArenaSquare};
}

struct Side {  // `column`, `row`: direction of the neighbouring square; the rest: left and right end, seen from inside
    int column, row;
    double fromX, fromZ, toX, toZ;
};
constexpr Side Sides[] = {{0, -1, 0, 0, 1, 0}, {1, 0, 1, 0, 1, 1}, {0, 1, 1, 1, 0, 1}, {-1, 0, 0, 1, 0, 0}};

// Adds a wall if the neighbouring square is higher anywhere along the common edge.
void closeSide(Ground& ground, ArenaMap map, int column, int row, const Side& side, u32 flags) {
    const char mine = letterAt(map, column, row), next = letterAt(map, column + side.column, row + side.row);
    GroundBlock wall;
    bool rises = false;
    for (int across = 0; across < 3; ++across) {
        const double x = side.fromX + (side.toX - side.fromX) * across / 2, z = side.fromZ + (side.toZ - side.fromZ) * across / 2;
        // The neighbour measures the same point from its own corner, so x = 1 here is x = 0 in the
        // square to the right. Where the neighbour is lower, `high` equals `low` and the wall
        // shrinks to nothing: from '.' to a '>' in the row before, the heights are 0, 160 and 320.
        const double low = heightIn(mine, x, z), high = std::max(low, heightIn(next, x - side.column, z - side.row));
        rises = rises || high > low;
        for (int down = 0; down < 3; ++down)
            wall.point[down][across] = cornerOf(map, column, row) + Vec{x * ArenaSquare, high + (low - high) * down / 2, z * ArenaSquare};
    }
    // An edge is tried from both of its squares. As a rule just the lower one adds a wall, but
    // where two slopes cross, each adds its part.
    if (!rises) return;
    wall.surface[0][0] = wall.surface[0][1] = {Material::Barrier};
    wall.surface[1][0] = wall.surface[1][1] = {Material::WallFoot};
    wall.flags = flags;
    ground.add(wall);
}
}  // namespace

double Arena_Height(ArenaMap map, const Vec& at) {
    if (map.empty()) return 0;
    const Vec inside = at - cornerOf(map, 0, 0);
    // Rounding down matters left of the map: -0.5 becomes -1 and so lies outside, while a plain
    // cast would give column 0.
    const double column = std::floor(inside.x / ArenaSquare), row = std::floor(inside.z / ArenaSquare);
    return heightIn(letterAt(map, int(column), int(row)), inside.x / ArenaSquare - column, inside.z / ArenaSquare - row);
}

void Arena_Pave(Ground& ground, ArenaMap map, Surface field, u32 floorFlags, u32 wallFlags) {
    // The first row sets the width for all rows. An empty map never reaches `front`, which needs a
    // row.
    for (int row = 0; row < int(map.size()); ++row)
        for (int column = 0; column < int(map.front().size()); ++column) {
            const char letter = letterAt(map, column, row);
            GroundBlock floor;
            for (int down = 0; down < 3; ++down)
                for (int across = 0; across < 3; ++across)
                    floor.point[down][across] =
                        cornerOf(map, column, row) + Vec{ArenaSquare * across / 2, heightIn(letter, across / 2., down / 2.), ArenaSquare * down / 2};
            for (auto& line : floor.surface) line[0] = line[1] = letter == '.' ? field : letter == '#' ? Surface{Material::Rock} : Surface{Material::Planks};
            floor.flags = floorFlags;
            floor.checkpoint = 255;
            ground.add(floor);
            for (const Side& side : Sides) closeSide(ground, map, column, row, side, wallFlags);
        }
}
