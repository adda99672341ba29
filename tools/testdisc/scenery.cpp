/*
 * Builds each kind of scenery from simple solids and textured panels, with fixed sizes and y
 * pointing up. Each builder appends its parts to the mesh it gets; `board`, `arch`, `word`,
 * `stars` and `show` are helpers that several models or parts share. Parts that repeat around an
 * axis are built once in place, then turned from a mark onwards. `Kinds` ties a name and a builder
 * to each value of `Scenery`, and `Scenery_Mesh` runs the chosen builder on an empty mesh.
 */
#include "scenery.h"
#include "font.h"
#include "skins.h"

namespace {
const Colour Wood = rgb(0x9A6A38), Steel = rgb(0xA0A8B4), White = rgb(0xF4F4F4), Dark = rgb(0x282830), Red = rgb(0xD83028), Leaf = rgb(0x48A03C),
             Sandstone = rgb(0xD0BC90);

// `sides`: 1: visible only when looking in direction +z; 2: visible from both sides
void board(Mesh& m, double x, double width, double low, double high, double z, Skin skin, int sides = 2) {
    // For a viewer who looks in direction +z, +x is on the left, so `left` is the larger x. A
    // panel's corners go top left, top right, bottom left, bottom right, as seen from its visible
    // side.
    const double left = x + width / 2, right = x - width / 2;
    m.panel({{left, high, z}, {right, high, z}, {left, low, z}, {right, low, z}}, Skin_Layout(skin));
    // Swapping left and right turns the panel round and keeps its picture from being mirrored. The
    // distance of 1 keeps the two sides out of the same plane.
    if (sides > 1) m.panel({{right, high, z + 1}, {left, high, z + 1}, {right, low, z + 1}, {left, low, z + 1}}, Skin_Layout(skin));
}

// The crown is three balls that overlap, each in its own shade, so that their outlines stay
// visible against each other.
void tree(Mesh& m) {
    m.column({0, 0, 0}, 36, 24, 260, 6, Wood);
    m.ball({0, 360, 0}, {200, 150, 200}, Leaf * 0.9f, 9);
    m.ball({60, 460, 40}, {130, 120, 130}, Leaf * 1.15f, 7);
    m.ball({-90, 430, -30}, {110, 100, 110}, Leaf, 7);
}
void pine(Mesh& m) {
    m.column({0, 0, 0}, 30, 26, 120, 6, Wood * 0.8f);
    // Each layer starts 150 above the last but is 260 high, so its foot is hidden in the layer
    // below.
    for (int i = 0; i < 3; ++i) {
        m.column({0, 100. + 150 * i, 0}, 190 - 45. * i, 0, 260, 8, rgb(0x28703C) * float(1 + 0.12 * i));
        // The snow's foot lies on the surface of the green cone: 115 above its base, the lowest
        // cone has shrunk from 190 to 190 * 145 / 260, about 106. The snow's tip is at 365, just
        // above the green one at 360, so the green doesn't poke through.
        m.column({0, 215. + 150 * i, 0}, 106 - 25. * i, 0, 150, 8, rgb(0xE8F0F8));
    }
}
void palm(Mesh& m) {
    // The trunk leans to x = 30 halfway up and comes back, which gives it a bend. Both parts are
    // 26 wide where they meet.
    m.tube({0, 0, 0}, {30, 260, 0}, 32, 26, 6, rgb(0xB08850));
    m.tube({30, 260, 0}, {0, 520, 0}, 26, 20, 6, rgb(0xC09860));
    for (int i = 0; i < 7; ++i) {
        // Each leaf is built in direction +z, rising to 580 and then drooping to 500. Only the
        // parts added since the mark are turned, so the trunk and the earlier leaves stay where
        // they are.
        const std::size_t leaf = m.mark();
        m.tube({0, 515, 0}, {0, 580, 130}, 8, 34, 4, rgb(0x58B848));
        m.tube({0, 580, 130}, {0, 500, 270}, 34, 0, 4, rgb(0x40A040));
        m.turn(leaf, {0, 0, 0}, FullTurn / 7 * i);
    }
    for (double side : {-1., 1.}) m.ball({side * 24, 500, 14}, {22, 22, 22}, rgb(0x704820), 5, 2);
}
void rock(Mesh& m) {
    m.ball({0, 50, 0}, {180, 140, 150}, rgb(0xA09080), 7);
    m.ball({130, 30, 60}, {100, 90, 90}, rgb(0x8C7C70), 6);
    m.ball({-110, 20, 70}, {70, 60, 70}, rgb(0x948478), 5);
}
void bush(Mesh& m) {
    // The middle ball is higher and brighter, and the outer two stand 20 further back, so the bush
    // has a clear front towards -z.
    for (int i = -1; i <= 1; ++i) m.ball({i * 80., 40, i ? 20. : 0.}, {80, i ? 70. : 100., 70}, Leaf * (i ? 0.9f : 1.1f), 7);
    // The flowers sit only on the side towards -z, alternating between heights 80 and 120.
    for (int i = 0; i < 5; ++i) m.ball({-110. + 55 * i, 80. + 40 * (i % 2), -62}, {12, 12, 12}, i % 2 ? rgb(0xF86080) : rgb(0xF8E060), 4, 1);
}
void cactus(Mesh& m) {
    const Colour green = rgb(0x4C9848);
    m.column({0, 0, 0}, 44, 40, 330, 7, green);
    m.ball({0, 330, 0}, {40, 34, 40}, green, 7);
    for (double side : {-1., 1.}) {
        // The arms start at different heights, 120 and 170, so that the cactus isn't symmetrical.
        const double low = side > 0 ? 120 : 170;
        m.tube({side * 30, low, 0}, {side * 120, low + 20, 0}, 24, 26, 6, green);
        m.tube({side * 112, low, 0}, {side * 112, low + 140, 0}, 26, 20, 6, green);
    }
    m.ball({0, 372, 0}, {18, 14, 18}, rgb(0xF86090), 5, 2);
}
void snowman(Mesh& m) {
    m.ball({0, 70, 0}, {95, 85, 95}, White);
    m.ball({0, 195, 0}, {68, 62, 68}, White);
    m.ball({0, 290, 0}, {48, 46, 48}, White);
    // The nose points in direction -z, so this is the snowman's front; the eyes below lie on the
    // same side.
    m.tube({0, 290, -40}, {0, 284, -100}, 11, 0, 5, rgb(0xF08020));
    m.column({0, 322, 0}, 52, 52, 8, 8, Dark);
    m.column({0, 330, 0}, 34, 32, 46, 8, Dark);
    m.tube({0, 238, 0}, {0, 258, 0}, 46, 46, 8, Red);
    for (double side : {-1., 1.}) {
        m.ball({side * 17, 302, -42}, {7, 7, 6}, Dark, 4, 1);
        m.tube({side * 60, 205, 0}, {side * 150, 260, 0}, 7, 3, 4, Wood * 0.7f);
    }
}

void hill(Mesh& m) {  // an island with a beach
    // The foot is 60 below zero, so the island's edge doesn't float when the ground or water is a
    // little lower. The green part starts at 180, inside the beach, which ends at 200.
    m.column({0, -60, 0}, 900, 520, 260, 10, rgb(0xE0C888));
    m.column({0, 180, 0}, 560, 240, 420, 9, rgb(0x58A048));
    m.ball({0, 560, 0}, {250, 170, 250}, rgb(0x68B050), 9);
    m.column({-420, 60, 160}, 340, 60, 380, 8, rgb(0x4C9444));
}
void pyramid(Mesh& m) {
    constexpr int Steps = 6;
    for (int i = 0; i < Steps; ++i) {
        // Half the width shrinks from 900 to 175 in six steps, which leaves a ledge around each
        // block.
        const double half = 900 - 145. * i;
        // Each block reaches 40 down into the one below, so no gap shows between them. The last
        // two numbers narrow the block towards its top.
        m.block({-half, 170. * i - 40, -half}, {half, 170. * (i + 1), half}, Sandstone * (i % 2 ? 0.82f : 0.94f), 26, 26);
    }
    // Starts at 1010, slightly inside the highest step, which ends at 1020.
    m.block({-120, 1010, -120}, {120, 1240, 120}, rgb(0xC8A050), 50, 50);
}
void spires(Mesh& m) {
    constexpr double Foot = 700;  // the spires reach this far down, so that they don't float above a slope
    constexpr struct {
        double x, z, width, height;
        u32 colour;
    } All[] = {{0, 0, 260, 1250, 0x8050E0}, {-420, 120, 200, 900, 0x40C0E0}, {400, -60, 220, 1100, 0xD050C0}, {160, 380, 150, 620, 0x50E0B0}};
    // The lower part widens upwards and ends at 0.7 of the height minus 60, where the tip starts
    // with the same width. For a height of 1250, that is at 815, and the tip ends at 815 + 437.5 =
    // 1252.5.
    for (const auto& one : All) {
        m.column({one.x, -Foot, one.z}, one.width * 0.7, one.width, one.height * 0.7 + Foot - 60, 6, rgb(one.colour));
        m.column({one.x, one.height * 0.7 - 60, one.z}, one.width, 0, one.height * 0.35, 6, rgb(one.colour) * 1.25f);
    }
}
void mountain(Mesh& m) {
    m.column({0, -60, 0}, 950, 360, 900, 7, rgb(0x7080A0));
    // The snow starts at 830, 10 below the top of the rock, and is 372 wide there against the
    // rock's 360. So it covers the edge of the rock.
    m.column({0, 830, 0}, 372, 0, 560, 7, rgb(0xF0F4FC));
    m.column({-560, -60, 220}, 420, 0, 760, 6, rgb(0x8090B0));
}

void post(Mesh& m) {
    m.column({0, 0, 0}, 24, 24, 60, 7, Red);
    m.column({0, 60, 0}, 24, 24, 40, 7, White);
    m.column({0, 100, 0}, 24, 18, 50, 7, Red);
}
void lamp(Mesh& m) {
    m.column({0, 0, 0}, 26, 18, 40, 6, Dark);
    m.column({0, 40, 0}, 12, 9, 500, 6, Steel);
    m.tube({0, 540, 0}, {0, 575, -110}, 9, 8, 5, Steel);
    m.ball({0, 560, -130}, {44, 24, 54}, rgb(0xFFF4B0), 7);
}
void stand(Mesh& m) {  // a grandstand full of people who look in direction +z
    constexpr int Tiers = 4, Pieces = 4;
    constexpr double Width = 1000, Piece = Width / Pieces;
    for (int i = 0; i < Tiers; ++i) {
        // Each tier is 90 higher and 120 further back than the one before. The blocks all start at
        // the ground, so there is no hollow under the seats.
        const double top = 120 + 90. * i, front = -120. * i;
        m.block({-Width / 2, 0, front - 120}, {Width / 2, top, front}, i % 2 ? rgb(0x3060C0) : rgb(0xC8CCD4));
        for (int p = 0; p < Pieces; ++p) {
            // `right` and `left` are meant from the view of the people. Somebody who looks at the
            // stand from the front sees `right` on the left, so the corners start there.
            const double right = -Width / 2 + Piece * p, left = right + Piece;
            m.panel({{right, top + 100, front - 50}, {left, top + 100, front - 50}, {right, top, front - 50}, {left, top, front - 50}},
                    Skin_Layout(Skin::Crowd));
        }
    }
    for (int p = 0; p < Pieces; ++p) {
        const double x = -Width / 2 + Piece * p;
        // The order of the corners makes the roof visible from below, as from a track in front of
        // the stand. It slopes from 640 at the back to 580 at the front.
        m.panel({{x + Piece, 640, -540}, {x, 640, -540}, {x + Piece, 580, 60}, {x, 580, 60}}, Skin_Layout(Skin::Awning));
        m.panel({{x, 580, 60}, {x + Piece, 580, 60}, {x, 530, 66}, {x + Piece, 530, 66}}, Skin_Layout(Skin::Chequers));
    }
    // The posts end just under the sloping roof: at z = -470 it is 633 high, and at z = 50 it is
    // 581.
    for (double x : {-490., 490.}) m.column({x, 0, -470}, 16, 16, 630, 5, Steel);
    for (double x : {-490., 490.}) m.column({x, 0, 50}, 12, 12, 580, 5, Steel);
}
void gate(Mesh& m) {  // in small pieces, because triangles that are too large on the screen aren't drawn
    constexpr int Pieces = 8;
    constexpr double Reach = 950, Piece = 2 * Reach / Pieces;
    for (double x : {-Reach, Reach}) {
        m.block({x - 50, 0, -50}, {x + 50, 60, 50}, Dark);
        for (int i = 0; i < 4; ++i) m.column({x, 60. + 130 * i, 0}, 30, 30, 130, 6, i % 2 ? White : Red);
        m.ball({x, 790, 0}, {40, 40, 40}, rgb(0xF8D040), 6);
    }
    for (int i = 0; i < Pieces; ++i) {
        // The middle of a piece, since `board` expects its centre: the first of the eight is at
        // -950 + 237.5 / 2 = -831.25.
        const double x = -Reach + Piece * (i + 0.5);
        board(m, x, Piece, 570, 740, 0, i % 2 ? Skin::Banner : Skin::Chequers);
    }
}
void sign(Mesh& m) {
    for (double x : {-130., 130.}) m.column({x, 0, 10}, 12, 12, 240, 5, Steel);
    board(m, 0, 340, 90, 250, 0, Skin::Chevrons);
}
void column(Mesh& m) {
    m.block({-90, 0, -90}, {90, 50, 90}, Sandstone * 0.88f, 8, 8);
    m.column({0, 50, 0}, 62, 52, 440, 10, Sandstone);
    m.column({0, 490, 0}, 54, 78, 34, 10, Sandstone * 0.95f);
    m.block({-84, 524, -84}, {84, 560, 84}, Sandstone * 0.88f);
}
void torch(Mesh& m) {
    m.column({0, 0, 0}, 50, 26, 60, 6, Sandstone * 0.8f);
    m.column({0, 60, 0}, 20, 20, 210, 6, Sandstone * 0.9f);
    m.column({0, 270, 0}, 24, 60, 46, 8, rgb(0xB07830));
    // Two flames, one in the other: the inner one is thinner but 50 higher, so its bright tip
    // comes out of the orange one.
    m.column({0, 312, 0}, 50, 0, 120, 7, rgb(0xFF9020));
    m.column({0, 312, 0}, 28, 0, 170, 5, rgb(0xFFE060));
}
void tent(Mesh& m) {
    m.crate({-160, 0, -160}, {160, 170, 160}, Skin_Layout(Skin::Awning), Skin_Layout(Skin::Awning));
    // The roof must reach over the corners of the square walls, which are about 226 from the
    // middle. With eight sides and a radius of 245, even the middles of its sides are that far
    // out.
    m.column({0, 165, 0}, 245, 0, 170, 8, Red);
    m.column({0, 330, 0}, 5, 5, 70, 4, Steel);
    m.block({0, 368, -2}, {70, 400, 2}, rgb(0xF8D040));
}
void balloon(Mesh& m) {
    m.ball({0, 1500, 0}, {260, 290, 260}, Red, 10, 5);
    // Only 6 wider than the balloon but much flatter, so it shows as a yellow band around the
    // middle.
    m.ball({0, 1500, 0}, {266, 70, 266}, rgb(0xF8D040), 10, 3);
    m.column({0, 1190, 0}, 40, 110, 80, 8, White);
    // The negative numbers widen the basket towards its top.
    m.block({-50, 1040, -50}, {50, 1110, 50}, Wood, -8, -8);
    for (double x : {-46., 46.}) m.tube({x, 1105, 0}, {x * 2, 1260, 0}, 4, 4, 4, Dark);
}
void tower(Mesh& m) {
    constexpr double Storey = 420;
    for (int i = 0; i < 3; ++i) {
        // Each storey is 40 narrower on every side than the one below, from 260 to 180.
        const double half = 260 - 40. * i;
        m.crate({-half, Storey * i, -half}, {half, Storey * (i + 1), half}, Skin_Layout(Skin::Windows), Skin_Layout(Skin::Windows));
    }
    m.column({0, 3 * Storey, 0}, 14, 4, 240, 5, Steel);
    m.ball({0, 3 * Storey + 250, 0}, {20, 20, 20}, Red, 5, 2);
}
void boat(Mesh& m) {
    // The hull widens from 110 to 140 across and from 240 to 290 along, so the red edge above,
    // with 146 and 296, sticks out a little all round.
    m.block({-110, -70, -240}, {110, 60, 240}, White, -30, -50);
    m.block({-146, 50, -296}, {146, 74, 296}, Red);
    m.block({-70, 70, -120}, {70, 180, 60}, rgb(0x60A8E0), 10, 16);
    m.column({0, 70, 110}, 12, 8, 560, 5, Wood);
    // The sails are thin blocks that narrow almost to a point: half the length of the white one
    // goes from 140 to 10, that of the yellow one from 70 to 10.
    for (int i = 0; i < 2; ++i) m.block({-3, 150, i ? -180. : 120.}, {3, 600, i ? 100. : 260.}, i ? White : rgb(0xF8D040), 0, i ? 130 : 60);
}
void raft(Mesh& m) {  // in small pieces, which can be sorted in front of or behind a kart
    constexpr int Planks = 6, Pieces = 6;
    constexpr double Half = RaftHalfWidth, Plank = 2 * Half / Planks, Piece = 2 * Half / Pieces, Deep = 44;
    // Three shades, 0.95, 1.1 and 1.25, take turns, so neighbouring planks stay distinguishable.
    // The sides use the same shades, only darker.
    const auto wood = [](int plank) { return Wood * float(0.95 + 0.15 * (plank % 3)); };
    for (int plank = 0; plank < Planks; ++plank)
        for (int i = 0; i < Pieces; ++i) {
            const double right = -Half + Plank * plank, left = right + Plank, near = -Half + Piece * i, far = near + Piece;
            // The second piece from either end has a light colour on every plank, which looks like
            // two beams across the raft without further triangles.
            const bool beam = i == 1 || i == Pieces - 2;
            m.panel({{left, RaftHeight, far}, {right, RaftHeight, far}, {left, RaftHeight, near}, {right, RaftHeight, near}},
                    beam ? rgb(0xE0C080) : wood(plank));
        }
    // One side is built at z = -`Half` and turned by quarters. This works because the raft is
    // square; with different widths, the turned sides wouldn't meet the deck. They reach down to
    // -34, below the water.
    for (int side = 0; side < 4; ++side) {
        const std::size_t board = m.mark();
        for (int plank = 0; plank < Planks; ++plank) {
            const double right = -Half + Plank * plank, left = right + Plank, low = RaftHeight - Deep;
            m.panel({{left, RaftHeight, -Half}, {right, RaftHeight, -Half}, {left, low, -Half}, {right, low, -Half}}, wood(plank) * 0.75f);
        }
        m.turn(board, {0, 0, 0}, FullTurn / 4 * side);
    }
}
void crocodile(Mesh& m) {  // without the parts deep in the water; faces +z
    const Colour hide = rgb(0x5A8C3C), belly = rgb(0xC8D078);
    m.ball({0, 0, 0}, {74, 44, 170}, hide, 8, 4);
    m.tube({0, 0, -120}, {0, 4, -360}, 44, 6, 6, hide * 0.9f);
    m.ball({0, 18, 190}, {58, 38, 70}, hide * 1.1f, 7);
    m.block({-40, 6, 200}, {40, 34, 370}, hide * 1.1f, 8, 0);
    m.block({-42, -14, 200}, {42, 6, 360}, belly);
    for (double side : {-1., 1.}) {
        m.ball({side * 32, 58, 190}, {18, 18, 18}, White, 6, 3);
        m.ball({side * 34, 62, 204}, {8, 10, 8}, Dark, 5, 2);
        m.ball({side * 18, 36, 360}, {9, 9, 9}, hide * 0.7f, 5, 2);
    }
    // The spikes follow the back: they are highest at the second one, at 40, and sink to 20 at the
    // tail.
    for (int i = 0; i < 6; ++i) m.column({0, 40. - 5 * std::abs(i - 1), 110. - 70 * i}, 16, 0, 30, 4, hide * 0.65f);
}
void ram(Mesh& m) {  // a block of stone that comes out of the wall, with a bronze face at both ends
    m.block({-95, 0, -95}, {95, 230, 95}, Sandstone, 6, 6);
    m.block({-104, 0, -104}, {104, 36, 104}, Sandstone * 0.8f);
    m.block({-102, 196, -102}, {102, 240, 102}, Sandstone * 0.8f);
    // `x` is the direction in which a face looks. Multiplying by it mirrors the face, so both ends
    // stay alike when one number changes.
    for (double x : {-1., 1.}) {
        m.ball({x * 98, 116, 0}, {16, 56, 56}, rgb(0xC88830), 8, 3);
        for (double z : {-22., 22.}) m.ball({x * 112, 130, z}, {8, 12, 10}, Dark, 5, 2);
        m.block({x * 112 - 6, 84, -26}, {x * 112 + 6, 98, 26}, Dark);
    }
}
void lighthouse(Mesh& m) {
    m.column({0, -200, 0}, 330, 190, 280, 9, rgb(0x988468));
    // Each ring starts with the width at which the one below ends, 130 to 120, then 120 to 110, so
    // the outline is straight. The fifth ends at 1030, where the gallery starts.
    for (int i = 0; i < 5; ++i) m.column({0, 80. + 190 * i, 0}, 130. - 10 * i, 120. - 10 * i, 190, 10, i % 2 ? White : Red);
    m.column({0, 1030, 0}, 110, 110, 26, 10, Dark);
    m.column({0, 1056, 0}, 58, 58, 110, 8, rgb(0xFFF0A0));
    m.column({0, 1166, 0}, 84, 0, 90, 10, Red);
}
void maple(Mesh& m) {
    m.column({0, 0, 0}, 38, 24, 250, 6, Wood * 0.7f);
    m.ball({0, 350, 0}, {210, 150, 210}, rgb(0xD86020), 9);
    m.ball({80, 470, 30}, {130, 120, 130}, rgb(0xF09828), 7);
    m.ball({-90, 440, -30}, {120, 110, 120}, rgb(0xC83820), 7);
}
void windmill(Mesh& m) {
    m.column({0, 0, 0}, 170, 100, 560, 8, rgb(0xF0E4CC));
    m.column({0, 560, 0}, 124, 0, 150, 8, rgb(0x984828));
    m.block({-36, 0, -176}, {36, 120, -140}, Wood * 0.7f);
    m.ball({0, 540, -130}, {26, 26, 26}, Dark, 6);
    for (int i = 0; i < 4; ++i) {
        const std::size_t sail = m.mark();
        m.block({-8, 560, -140}, {8, 960, -132}, Wood);
        m.block({8, 620, -138}, {90, 950, -132}, i % 2 ? White : rgb(0xE8C0A0));
        // `roll` turns the sail in the plane of x and y around the hub at height 540. The extra
        // sixteenth of a turn keeps the sails from standing as an upright cross.
        m.roll(sail, {0, 540, 0}, FullTurn / 4 * i + FullTurn / 16);
    }
}
void tank(Mesh& m) {  // a storage tank of a factory
    m.column({0, 0, 0}, 210, 210, 330, 12, rgb(0x909498));
    m.column({0, 330, 0}, 210, 60, 80, 12, rgb(0xB0B4B8));
    // The yellow band is 4 wider than the tank, so that it lies outside the wall and not in the
    // same surface.
    m.column({0, 130, 0}, 214, 214, 60, 12, rgb(0xF0C020));
    m.tube({200, 60, 0}, {330, 60, 0}, 26, 26, 6, Red);
    m.tube({330, 0, 0}, {330, 420, 0}, 26, 26, 6, Red);
}

void turret(Mesh& m) {
    constexpr int Merlons = 8;
    const Colour stone = rgb(0x746478);
    m.column({0, -100, 0}, 200, 170, 800, 10, stone);
    m.column({0, 700, 0}, 178, 220, 60, 10, stone * 0.85f);
    for (int i = 0; i < Merlons; ++i) {
        // A merlon and a window are turned together. The window's height depends on i % 3, so the
        // lit windows are at 420, 480 or 540 instead of in one row.
        const std::size_t merlon = m.mark();
        m.block({-40, 760, 170}, {40, 840, 214}, stone);
        m.block({-16, 420. + 60 * (i % 3), 176}, {16, 490. + 60 * (i % 3), 192}, rgb(0xFFC850));  // a lit window
        m.turn(merlon, {0, 0, 0}, FullTurn / Merlons * i);
    }
    m.column({0, 760, 0}, 130, 0, 380, 8, rgb(0x902038));
    // Enlarges everything added so far, so it must come last. All numbers above are sizes before
    // this step: the tip at 1140 ends up at 1596.
    m.scale(1.4);
}
void dish(Mesh& m) {  // a radio telescope
    m.column({0, 0, 0}, 130, 60, 300, 8, Steel);
    const std::size_t bowl = m.mark();
    m.column({0, 330, 0}, 60, 330, 120, 12, White);
    m.column({0, 450, 0}, 8, 8, 170, 4, Dark);
    m.ball({0, 630, 0}, {26, 26, 26}, Red, 6);
    // Tilts the bowl with its mast and tip by a tenth of a turn around the bowl's foot. The stand
    // was added before the mark and stays upright.
    m.roll(bowl, {0, 330, 0}, FullTurn / 10);
}
void dome(Mesh& m) {
    m.column({0, 0, 0}, 340, 330, 70, 12, Steel * 0.8f);
    m.ball({0, 70, 0}, {310, 260, 310}, rgb(0x50D8D0), 10, 5);
    m.column({0, 320, 0}, 30, 10, 130, 5, White);
    m.block({-60, 0, -380}, {60, 150, -300}, rgb(0xF0C040), 10, 0);
}
void idol(Mesh& m) {  // a stone face that looks in direction -z
    m.block({-130, 0, -110}, {130, 60, 130}, Sandstone * 0.75f);
    m.block({-110, 60, -90}, {110, 430, 110}, Sandstone * 0.9f, 14, 10);
    m.block({-120, 430, -104}, {120, 500, 114}, rgb(0xC88830), 10, 10);
    m.block({-24, 190, -130}, {24, 330, -80}, Sandstone, 8, 14);
    m.block({-60, 110, -104}, {60, 150, -80}, Dark);
    for (double side : {-1., 1.}) m.ball({side * 56, 320, -84}, {26, 22, 18}, rgb(0x50F0A0), 6);
    // Must stay the last step, since parts added after it would keep their small size.
    m.scale(1.7);
}
void iceberg(Mesh& m) {
    // The ice starts 80 below zero, so its foot is under the surface of the water.
    m.column({0, -80, 0}, 330, 90, 520, 6, rgb(0xC8E8FC));
    m.column({210, -80, 90}, 210, 30, 380, 5, rgb(0xA0D0F4));
    m.column({-230, -80, -40}, 190, 50, 260, 5, rgb(0xE8F8FF));
}

// in small pieces, because triangles that are too large on the screen aren't drawn
void arch(Mesh& m, double reach, double height, double thick, const Colour& colour, const Colour& joint) {
    constexpr int Pieces = 10;
    const auto at = [=](int i) {
        // Goes along half an ellipse: i = 0 is the foot at +`reach`, i = 5 the top at x = 0 and y
        // = `height`, and i = 10 the foot at -`reach`.
        const double turn = std::numbers::pi * i / Pieces;
        return Vec{reach * std::cos(turn), height * std::sin(turn), 0};
    };
    for (int i = 0; i < Pieces; ++i) {
        m.tube(at(i), at(i + 1), thick, thick, 6, colour * (i % 2 ? 1.f : 0.9f));
        // The joints are a quarter thicker than the tubes and cover the bends between them. The
        // foot at i = 0 has none, and the loop ends before the other foot.
        if (i) m.ball(at(i), {thick * 1.25, thick * 1.25, thick * 1.25}, joint, 6);
    }
}
void ribs(Mesh& m) { arch(m, 930, 820, 52, rgb(0xF0E4C8), rgb(0xD8C8A0)); }
void pipeArch(Mesh& m) { arch(m, 910, 840, 72, rgb(0x38A858), rgb(0xF0C828)); }
void lightArch(Mesh& m) { arch(m, 940, 800, 34, rgb(0x60F0E0), rgb(0xE060F0)); }

// In the axes of the title's models, the camera looks in direction +z.
void word(Mesh& m, std::string_view text, double height, double dot, double deep, const Colour& colour) {
    // Half the width of the whole word, which centres it on x = 0. Each letter takes one empty
    // column besides its dots, and the 1 removes the one after the last letter.
    double left = double(text.size() * (FontWidth + 1) - 1) * dot / 2;
    for (char letter : text) {
        for (int y = 0; y < FontHeight; ++y)
            for (int x = 0, end; x < FontWidth; x = end + 1) {  // joins neighbouring dots of a row into one block
                // If the dot at x is empty, `end` stays at x, nothing is added and the loop moves
                // on by one. For dots 0 and 1 set and 2 empty, `end` is 2, one block covers both,
                // and the search continues at 3.
                for (end = x; end < FontWidth && Font_Dot(letter, end, y); ++end) {}
                if (end > x) m.block({left - end * dot, height - (y + 1) * dot, -deep}, {left - x * dot, height - y * dot, 0}, colour * float(1.15 - 0.07 * y));
            }
        left -= (FontWidth + 1) * dot;
    }
}
void stars(Mesh& m, double half, double z, u32 seed) {
    constexpr int Stars = 34;
    constexpr double Low = 760, High = 1640;
    for (u32 i = 0; i < Stars; ++i) {
        // The hash gives 0 to 999, which becomes -`half` to just under `half` for x and 760 to
        // just under 1640 for y. The same seed gives the same stars each time.
        const double x = half * (Noise_Hash(i, seed, 7) % 1000 / 500. - 1), y = Low + (High - Low) * (Noise_Hash(i, seed, 8) % 1000) / 1000,
                     size = 7 + 3 * (i % 3);
        m.panel({{x + size, y + size, z}, {x - size, y + size, z}, {x + size, y - size, z}, {x - size, y - size, z}}, i % 4 ? rgb(0xD8D0FF) : rgb(0xFFE0A0));
    }
}
void show(Mesh& m, bool middle) {
    constexpr int Stripes = 14, Tiles = 6, Rows = 5;
    constexpr double Half = 990, Sky = 1300, Stripe = Sky / Stripes, Tile = 2 * Half / Tiles, Deep = 220, Fall = 60;
    // `Seam`: widens each piece of the sky on both sides, so that neighbouring pieces overlap; `SkyZ`, `StarZ`, `SunZ`: far enough apart to be drawn in the
    // right order
    constexpr double Seam = 12, SkyZ = 320, StarZ = 240, SunZ = 180;
    const auto stripe = [&m](double half, double low, double high, double z, const Colour& colour) {
        m.panel({{half, high, z}, {-half, high, z}, {half, low, z}, {-half, low, z}}, colour);
    };
    const Colour night = rgb(0x281860), dusk = rgb(0xE04888), glow = rgb(0xFFB050);
    for (int i = 0; i < Stripes; ++i) {
        const float share = float(i) / (Stripes - 1);
        // The lowest stripe starts 80 lower than the others, so the sky continues behind the edge
        // of the floor.
        stripe(Half + Seam, Stripe * i - (i ? 0 : 80), Stripe * (i + 1), SkyZ,
               share < 0.4f ? mix(glow, dusk, share / 0.4f) : mix(dusk, night, (share - 0.4f) / 0.6f));
    }
    for (int i = 0; i < 7 && middle; ++i) {  // the sun, in stripes
        // Each stripe is as wide as a circle with radius 330 around height 150 at the stripe's
        // middle. For i = 2, it goes from 164 to 208, the middle is 36 above the centre, and
        // `half` is about 328. The stripes grow from 36 to 60 in height at a fixed distance of 62,
        // so the gaps get narrower towards the top.
        const double low = 40 + 62 * i, high = low + 36 + 4 * i, centre = (low + high) / 2 - 150, half = std::sqrt(std::max(0., 330 * 330 - centre * centre));
        stripe(half, low, high, SunZ, mix(rgb(0xFF7040), rgb(0xFFE870), float(i) / 6));
    }
    // `middle` becomes the seed 0 or 1, so the side parts don't repeat the stars of the middle.
    stars(m, Half, StarZ, middle);
    // Dark peaks on the horizon, mirrored around the middle: 156, 222, 288 and 170 high from i = 1
    // to 4. The middle part leaves out the one at x = 0, which would stand in front of the sun.
    for (int i = -4; i <= 4; ++i)
        if (i || !middle) m.column({205. * i, 0, 40}, 170, 0, 90. + 46 * (std::abs(i * 5) % 4) + 20 * std::abs(i), 4, rgb(0x381850));
    for (int x = 0; x < Tiles; ++x)  // the floor slopes down towards the camera, which is low
        for (int row = 0; row < Rows; ++row) {
            // Each row starts where the one before ends, both in depth and height, so the floor
            // has no gaps. The five rows go from z = 100 to -1000 and sink by 300.
            const double right = -Half + Tile * x, left = right + Tile, far = 100 - Deep * row, near = far - Deep, high = -Fall * row, low = high - Fall;
            m.panel({{left, high, far}, {right, high, far}, {left, low, near}, {right, low, near}}, Skin_Layout(Skin::Chequers));
        }
}
void showMiddle(Mesh& m) { show(m, true); }
void showSide(Mesh& m) { show(m, false); }
void logo(Mesh& m) {
    constexpr double Top = 1660, Dot = 92, Wide = 880, High = Wide / 2, Below = 1090, Shift = 80;
    word(m, "VEK", Top, Dot, 40, rgb(0xC02878));  // the word's shadow
    // Moves everything in the mesh, which at this point is only the shadow, to a place behind the
    // word. The yellow word must therefore be added afterwards.
    m.move({-24, -28, 130});
    word(m, "VEK", Top, Dot, 60, rgb(0xF8C828));
    for (const Skin part : {Skin::NameStart, Skin::NameEnd}) {
        // The name is split into two pictures that meet at x = `Shift`: the first goes from 960 to
        // 80, the second from 80 to -800.
        const double left = part == Skin::NameStart ? Wide + Shift : Shift;
        m.panel({{left, Below, 0}, {left - Wide, Below, 0}, {left, Below - High, 0}, {left - Wide, Below - High, 0}}, Skin_Layout(part));
    }
}

void pad(Mesh& m) {  // plain grey, since the game adds the colour of the pad's state
    m.column({0, 0, 0}, 300, 270, 26, 12, rgb(0xB0B0B8));
    for (int i = 0; i < 4; ++i) {
        const std::size_t post = m.mark();
        // One of four posts at the edge; its place at z = 210 to 270 is within the plate's radius,
        // and the turn below brings it to the other sides.
        m.block({-34, 20, 210}, {34, 150, 270}, rgb(0xE0E0E8), 16, 10);
        m.turn(post, {0, 0, 0}, FullTurn / 4 * i);
    }
}
void garage(Mesh& m) {  // the door of a garage
    m.wall({-420, 0, -40}, {420, 700, 40}, Skin_Layout(Skin::Shutter), 3, 3, rgb(0x504868));
}

// It has the outline of the door but is much thinner, from z = -14 to 4 against -40 to 40, so a
// closed door in the same place hides it completely.
void den(Mesh& m) {  // what is visible of a boss's garage when the door is open
    constexpr Colour Inside = rgb(0x0C0A14), Step = rgb(0x2C2838);
    m.block({-420, 0, -4}, {420, 700, 4}, Inside);
    // Each step is 60 narrower on both sides, 30 higher and 3 nearer than the one before. All
    // start at the ground, so the nearer ones cover the middle of those behind.
    for (int row = 0; row < 3; ++row) m.block({-300. + 60 * row, 0, -8 - 3. * row}, {300. - 60 * row, 40. + 30 * row, 0}, Step);
}

struct Kind {
    const char* name;
    void (*build)(Mesh&);
};
// Must have the order of `Scenery`, because the kind is used as the index. The names needn't match
// the enum: `Logo` is called "letters".
constexpr Kind Kinds[] = {{"tree", tree},         {"pine", pine},           {"palm", palm},
                          {"rock", rock},         {"post", post},           {"lamp", lamp},
                          {"stand", stand},       {"gate", gate},           {"sign", sign},
                          {"column", column},     {"tent", tent},           {"pad", pad},
                          {"garage", garage},     {"bush", bush},           {"cactus", cactus},
                          {"balloon", balloon},   {"tower", tower},         {"boat", boat},
                          {"snowman", snowman},   {"torch", torch},         {"tank", tank},
                          {"show", showMiddle},   {"showside", showSide},   {"den", den},
                          {"letters", logo},      {"raft", raft},           {"crocodile", crocodile},
                          {"ram", ram},           {"hill", hill},           {"pyramid", pyramid},
                          {"spires", spires},     {"mountain", mountain},   {"lighthouse", lighthouse},
                          {"maple", maple},       {"windmill", windmill},   {"ribs", ribs},
                          {"pipearch", pipeArch}, {"lightarch", lightArch}, {"turret", turret},
                          {"dish", dish},         {"dome", dome},           {"idol", idol},
                          {"iceberg", iceberg}};
// Catches a missing or surplus row, but not two rows in the wrong order.
static_assert(std::size(Kinds) == std::size_t(Scenery::Count));
}  // namespace

// `kind` must be a real kind: `Count` would be one past the end of the table.
const char* Scenery_Name(Scenery kind) { return Kinds[int(kind)].name; }
// Builds the model anew on each call, so the caller can change its mesh freely.
Mesh Scenery_Mesh(Scenery kind) {
    Mesh mesh;
    Kinds[int(kind)].build(mesh);
    return mesh;
}
