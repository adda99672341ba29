// How the level's drawers divide near quads.
#pragma once
#include "core/types.h"

#include <array>

// Points of a quad: 0 to 3 the corners in reading order, 4 to 8 the middles: top, left, centre, right, bottom.
// A quad of the points 0 to 3 is drawn as the triangles (0, 1, 2) and (1, 3, 2).
namespace Triangles {
inline constexpr u32 First = 4, Second = 8, Both = First | Second;
}

struct SplitPiece {
    u8 point[4];
    u8 triangles;
    u8 quarter;  // index in `SplitFamily::cell`
};
struct SplitShape {
    u8 count;
    bool cells;  // true: the pieces are equal parts of the quad, so a texture can have a cell for each piece
    SplitPiece piece[4];
    constexpr u32 points() const {  // bit n: a piece uses point n
        u32 bits = 0;
        for (int i = 0; i < count; ++i)
            for (u8 point : piece[i].point) bits |= 1u << point;
        return bits;
    }
};

namespace split_shapes {
inline constexpr u8 One = Triangles::First, Two = Triangles::Second, All = Triangles::Both;
inline constexpr SplitPiece Q0{{0, 4, 5, 6}, All, 0}, Q1{{4, 1, 6, 7}, All, 1}, Q2{{5, 6, 2, 8}, All, 2}, Q3{{6, 7, 8, 3}, All, 3};
inline constexpr SplitPiece Right{{4, 1, 6, 3}, All, 0}, Bottom{{5, 6, 2, 3}, All, 0}, Top{{0, 1, 6, 7}, All, 0}, Left{{0, 6, 2, 8}, All, 0};
inline constexpr SplitPiece TopFan{{5, 0, 6, 1}, All, 0}, RightFan{{1, 3, 6, 8}, All, 0}, LeftFan{{2, 0, 6, 4}, All, 0}, BottomFan{{2, 6, 3, 7}, All, 0};

constexpr SplitPiece only(SplitPiece piece, u8 triangles) {
    piece.triangles = triangles;
    return piece;
}
inline constexpr SplitShape Full{4, true, {Q0, Q1, Q2, Q3}};
inline constexpr SplitShape TopEdge{2, false, {{{0, 4, 2, 3}, All, 0}, {{1, 3, 4, 2}, One, 0}}};
inline constexpr SplitShape BottomEdge{2, false, {{{1, 8, 0, 2}, All, 0}, {{0, 1, 8, 3}, Two, 0}}};
inline constexpr SplitShape BothEdges{2, true, {{{0, 4, 2, 8}, All, 0}, {{4, 1, 8, 3}, All, 1}}};
}  // namespace split_shapes

// Index: near corners, bit n for corner n. Edges with a near end are divided, so that neighbours meet without a crack.
inline constexpr std::array<SplitShape, 16> InQuarters = [] {
    using namespace split_shapes;
    std::array<SplitShape, 16> shapes;
    shapes.fill(Full);
    shapes[1] = {3, false, {Right, Bottom, Q0}};
    shapes[2] = {3, false, {Q1, LeftFan, BottomFan}};
    shapes[3] = {4, false, {BottomFan, only(Q2, One), Q0, Q1}};
    shapes[4] = {3, false, {TopFan, Q2, RightFan}};
    shapes[5] = {4, false, {RightFan, only(Q1, One), Q0, Q2}};
    shapes[8] = {3, false, {Top, Left, Q3}};
    shapes[10] = {4, false, {LeftFan, only(Q2, Two), Q1, Q3}};
    shapes[12] = {4, false, {TopFan, only(Q1, Two), Q2, Q3}};
    return shapes;
}();
inline constexpr std::array<SplitShape, 16> InHalves = [] {  // like InQuarters, but only the upper and the lower edge of a quad are divided
    using namespace split_shapes;
    std::array<SplitShape, 16> shapes;
    shapes.fill(BothEdges);
    for (int top : {1, 2, 3}) shapes[top] = TopEdge;
    for (int bottom : {4, 8, 12}) shapes[bottom] = BottomEdge;
    return shapes;
}();

// How the near quads of a render list are divided.
struct SplitFamily {
    u8 quarteredLevels;  // number of divisions into quarters; later divisions are into halves
    bool centreOfEdges;  // true: the centre is the middle of points 4 and 8, not of corners 1 and 2
    u8 cell[4];          // offsets of texture cells, in bytes; for the first of two divisions they count twice
    u8 mirroredCells;    // offset of the cells for mirrored quads, in bytes
    u16 blockBytes;      // bytes of packet memory that must be free before a block is drawn
};
namespace split_families {
inline constexpr SplitFamily Fine{2, true, {0, 12, 48, 60}, 192, 6656};
inline constexpr SplitFamily Plain{2, false, {0, 12, 48, 60}, 192, 6656};
inline constexpr SplitFamily Mixed{1, false, {0, 12, 24, 36}, 96, 4992};
inline constexpr SplitFamily MixedManyViews{1, false, {0, 12, 24, 36}, 192, 4992};
inline constexpr SplitFamily Halves{0, false, {0, 12, 0, 0}, 48, 4160};
}  // namespace split_families
