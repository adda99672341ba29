/*
 * Builds the meshes of effects and hazards out of simple shapes, one mesh for each frame of an
 * animation. Effects_Frames picks a builder by model id, and most builders hand a drawing function
 * to animate, which calls it with an empty mesh and the time. Movements that repeat use wave,
 * which has the same value at both ends of the animation. Models that differ only in colour have
 * no frames of their own: Effects_ColourOf names the model whose shape they borrow, and the tint
 * for it.
 */
#include "effects_art.h"
#include "core/ids/model.h"
#include "icons.h"

namespace {
using namespace ids::Model;
constexpr int Frames = 9, BlastFrames = 11;
const Colour White = rgb(0xF8F8F8), Black = rgb(0x202028), Steel = rgb(0x98A0AC), Wood = rgb(0x8A5C30), Fire = rgb(0xFF9020), Leaf = rgb(0x3C9838),
             Red = rgb(0xD83028);

// `draw` gets the time, from 0 in the first frame to 1 in the last
template <class Draw> std::vector<Mesh> animate(Draw&& draw, int count = Frames) {
    // Each frame starts empty, so a drawing function has to add the whole model every time. It
    // runs before animate returns, which is why the builders can capture their parameters by
    // reference.
    std::vector<Mesh> frames(std::size_t(count), Mesh{});
    // With 9 frames the times are 0, 0.125 and so on up to 1. The count must be at least 2,
    // because a single frame would divide 0 by 0.
    for (int i = 0; i < count; ++i) draw(frames[std::size_t(i)], double(i) / (count - 1));
    return frames;
}
// One full swing between -1 and 1 while the time goes from 0 to 1. Adding a fraction to the time
// shifts the phase, and adding a whole number changes nothing.
double wave(double time) { return std::sin(2 * std::numbers::pi * time); }

// A glowing cloud that looks much the same from all sides
void glow(Mesh& m, const Vec& at, double size) {
    const Vec up = {0, size, 0};
    // Two upright squares that cross at right angles. Each is added twice, with its left and right
    // swapped, because a panel is visible from one side.
    for (const Vec& side : {Vec{size, 0, 0}, Vec{-size, 0, 0}, Vec{0, 0, size}, Vec{0, 0, -size}})
        m.panel({at - side + up, at + side + up, at - side - up, at + side - up}, Icon_Layout("glow"));
}
// Clouds that fly apart from `middle`, become large quickly and then thin out to nothing
void blast(Mesh& m, double time, const Vec& middle, double radius, int clouds) {
    // The size starts at 0.37 of its maximum, peaks at a time of about 0.3 and reaches 0 in the
    // last frame. The square root makes the clouds fly fast at first: a quarter of the time covers
    // half of the way.
    const double grown = std::sin(std::numbers::pi * (0.12 + 0.88 * std::pow(time, 0.7))), out = std::sqrt(time);
    for (int i = 0; i < clouds; ++i) {
        const double turn = 2 * std::numbers::pi * i / clouds, high = i % 2 ? 0.7 : 0.15;
        // Cloud 0 is the larger core, which only rises a little. The others spread in a circle,
        // alternately high and low, so a blast with 1 cloud has just the core.
        const Vec way = i ? Vec{0.75 * std::cos(turn), high, 0.75 * std::sin(turn)} : Vec{0, 0.4, 0};
        glow(m, middle + way * (radius * out), radius * grown * (i ? 0.65 : 0.85));
    }
}
std::vector<Mesh> burst(double radius, double height, int clouds) {
    return animate([&](Mesh& m, double time) { blast(m, time, {0, height, 0}, radius, clouds); }, BlastFrames);
}
std::vector<Mesh> shockwave(int clouds) {  // a ring of light that runs over the ground, and with `clouds` an explosion above it
    constexpr int Sides = 8;
    constexpr double Radius = 260, Height = 16;
    return animate(
        [&](Mesh& m, double time) {
            // The outer radius grows from 65 to 286 while the width of the ring shrinks from 110
            // to 0, so the ring has vanished by the last frame.
            const double outer = Radius * (0.25 + 0.85 * std::sqrt(time)), inner = outer - 110 * (1 - time);
            const auto point = [&](int side, double away) {
                const double turn = 2 * std::numbers::pi * side / Sides;
                return Vec{away * std::cos(turn), Height, away * std::sin(turn)};
            };
            for (int i = 0; i < Sides; ++i) m.panel({point(i, outer), point(i + 1, outer), point(i, inner), point(i + 1, inner)}, Icon_Layout("light"));
            if (clouds) blast(m, time, {0, 50, 0}, 190, clouds);
        },
        BlastFrames);
}
std::vector<Mesh> orb() {                        // a burning ball, high enough to be seen over the driver's head
    constexpr double Middle = 256, Radius = 44;  // Middle: the height about which the game lets the ball shrink
    constexpr int Flickers = 5;
    return animate(
        [](Mesh& m, double time) {
            // Neutral grey, so that the tint from Effects_ColourOf gives the ball its colour.
            m.ball({0, Middle, 0}, {Radius, Radius, Radius}, rgb(0x808080), 7);
            // The five frames give the cloud sizes 88, 100, 88, 76 and 88, so the flicker repeats
            // without a jump.
            glow(m, {0, Middle, 0}, 88 + 12 * wave(time));
        },
        Flickers);
}
// A part of a shield's skin, through which the kart is seen. `rings`: of `AllRings`, from the top
std::vector<Mesh> shell(double radius, int rings) {
    constexpr int Sides = 8, AllRings = 4;
    const TextureLayout& picture = Icon_Layout("skin");
    const auto point = [&](int side, int ring) {
        const double turn = 2 * std::numbers::pi * side / Sides, down = std::numbers::pi * ring / AllRings;
        // The sine for x and the cosine for z put the corners in the order that makes the panels
        // face outwards. Swapping them would turn the skin inside out.
        return Vec{radius * std::sin(turn) * std::sin(down), 40 + radius * std::cos(down), radius * std::cos(turn) * std::sin(down)};
    };
    Mesh mesh;
    for (int ring = 0; ring < rings; ++ring)
        for (int i = 0; i < Sides; ++i) mesh.panel({point(i, ring), point(i + 1, ring), point(i, ring + 1), point(i + 1, ring + 1)}, picture);
    return {mesh};
}
std::vector<Mesh> cloud() {  // round, because the cloud doesn't turn with the kart
    constexpr int Around = 3;
    return animate([](Mesh& m, double time) {
        // Three balls stand in a circle, and the last pass adds a larger one in the middle, 16
        // units higher. Shifting the phase by a third from ball to ball makes them bob one after
        // the other.
        for (int i = 0; i <= Around; ++i) {
            const bool middle = i == Around;
            const double turn = 2 * std::numbers::pi * i / Around, away = middle ? 0 : 62, size = middle ? 66 : 54;
            m.ball({away * std::cos(turn), (middle ? 16 : 0) + 7 * wave(time + double(i) / Around), away * std::sin(turn)}, {size, size * 0.75, size},
                   i % 2 ? rgb(0xB8C0CC) : rgb(0xD0D6E0), 6);
        }
    });
}
// Boards or shards that fly apart. `glowing`: radius of the cloud of light between them
std::vector<Mesh> splinters(const char* skin, double glowing = 0) {
    constexpr int Count = 6;
    return animate(
        [&](Mesh& m, double time) {
            for (int i = 0; i < Count; ++i) {
                const std::size_t from = m.mark();
                // All pieces fly outwards from 30 to 200 and shrink to a tenth of their size. They
                // rise and fall again in an arc, in three heights: the lowest ends at 50 + 190 -
                // 250 = -10, the highest at 70.
                const double out = 30 + 170 * time, up = 50 + (190 + 40 * (i % 3)) * time - 250 * time * time, size = 13 * (1 - 0.9 * time);
                // The second pass has the width negated, which gives the piece a back.
                for (const double side : {size, -size})
                    m.panel({{-side, up + 2 * size, out}, {side, up + 2 * size, out}, {-side, up - 2 * size, out}, {side, up - 2 * size, out}},
                            Icon_Layout(skin));
                // The order matters. The piece is built in front of the origin, spins about its
                // own middle and is twisted about its own upright axis. Only then does the last
                // turn carry it to its place in the circle; done earlier, it would move the piece
                // away from the points that the other two turn about.
                m.roll(from, {0, up, 0}, FullTurn * time * (i % 2 ? 1 : -1));
                m.turn(from, {0, up, out}, FullTurn / 6 * i);
                m.turn(from, {0, 0, 0}, FullTurn / Count * i);
            }
            if (glowing) blast(m, time, {0, 50, 0}, glowing, 3);
        },
        BlastFrames);
}
std::vector<Mesh> flame(double size) {
    // The colour changes halfway: with 9 frames, the first four are orange and the other five
    // yellow.
    return animate([&](Mesh& m, double time) { m.column({0, 0, 0}, 14 * size, 2, (50 + 14 * wave(time)) * size, 6, time < 0.5 ? Fire : rgb(0xFFC040)); });
}
std::vector<Mesh> turboFlame(double size) {  // points backwards, out of the exhaust; its origin is the middle of the kart
    constexpr int Sides = 7;
    const TextureLayout& fire = Icon_Layout("flame");
    return animate([&](Mesh& m, double time) {
        const auto point = [&](int side, double radius, double behind) {
            const double angle = 2 * std::numbers::pi * side / Sides;
            // The 11 and the -28 aren't scaled, so flames of all sizes leave the exhaust at the
            // same place.
            return Vec{radius * size * std::sin(angle), 11 + radius * size * std::cos(angle), -28 - behind * size};
        };
        // The length swings between 36 and 64, times the size.
        const double tip = 50 + 14 * wave(time);
        for (int i = 0; i < Sides; ++i) m.panel({point(i, 14, 0), point(i, 1, tip), point(i + 1, 14, 0), point(i + 1, 1, tip)}, fire);
    });
}
std::vector<Mesh> beam() {  // light that widens upwards
    constexpr int Sides = 6;
    const TextureLayout& light = Icon_Layout("beam");
    return animate([&](Mesh& m, double time) {
        const auto point = [](int side, double radius, double height) {
            const double turn = 2 * std::numbers::pi * side / Sides;
            return Vec{radius * std::sin(turn), height, radius * std::cos(turn)};
        };
        for (int i = 0; i < Sides; ++i) {
            // Only the upper edge breathes, between 15 and 21. The lower edge stays at 4.
            const double top = 18 + 3 * wave(time);
            m.panel({point(i, top, 36), point(i + 1, top, 36), point(i, 4, 10), point(i + 1, 4, 10)}, light);
        }
    });
}

// The plant and the animals face +z.
std::vector<Mesh> plant() {
    return animate([](Mesh& m, double time) {
        // Head and mouth share this offset, so they stay together. The stem stands still, and as
        // the head moves no more than 14 units, its top remains hidden in the head.
        const double nod = 14 * wave(time);
        m.column({0, 0, 0}, 8, 6, 64, 6, Leaf);
        for (int i = 0; i < 4; ++i) {
            const std::size_t leaf = m.mark();
            m.block({-8, 2, 4}, {8, 8, 44}, Leaf * 0.8f, 6, 4);
            // Turns only what was added since the mark, so each leaf has to be turned before the
            // next one is added.
            m.turn(leaf, {0, 0, 0}, FullTurn / 4 * i + 300);
        }
        m.ball({0, 76 + nod / 3, nod}, {24, 20, 26}, Red);
        m.block({-16, 70 + nod / 3, 18 + nod}, {16, 76 + nod / 3, 34 + nod}, White);
    });
}
std::vector<Mesh> walker(const Colour& fur, const Colour& stripe, double size) {
    return animate([&](Mesh& m, double time) {
        m.ball({0, 34 * size, 0}, {24 * size, 24 * size, 44 * size}, fur);
        m.block({-6 * size, 50 * size, -40 * size}, {6 * size, 64 * size, 34 * size}, stripe);
        m.ball({0, 40 * size, 50 * size}, {14 * size, 14 * size, 18 * size}, fur);
        for (int i = 0; i < 4; ++i) {
            // Bit 0 of the index chooses the side, bit 1 front or back. The division is in whole
            // numbers: legs 0 and 1 get phase 0 and legs 2 and 3 get 0.5, so the front pair swings
            // against the rear pair.
            const double x = (i & 1 ? 14 : -14) * size, z = (i & 2 ? 24 : -24) * size + 8 * size * wave(time + i / 2 * 0.5);
            m.column({x, 0, z}, 5 * size, 5 * size, 22 * size, 4, stripe);
        }
    });
}
std::vector<Mesh> swimmer(const Colour& skin, double size, int frames = Frames) {
    return animate(
        [&](Mesh& m, double time) {
            m.ball({0, 22 * size, 0}, {24 * size, 22 * size, 66 * size}, skin);
            m.ball({0, 34 * size, 62 * size}, {16 * size, 16 * size, 20 * size}, skin);
            m.block({-34 * size, 8 * size, -84 * size}, {34 * size, 14 * size, -56 * size}, skin * 0.8f);
            // Both flippers rise and fall together, by 8 units times the size.
            for (double side : {-1., 1.})
                m.block({side * 34 * size - 14 * size, (10 + 8 * wave(time)) * size, 0},
                        {side * 34 * size + 14 * size, (15 + 8 * wave(time)) * size, 24 * size}, skin * 0.8f);
        },
        frames);
}
std::vector<Mesh> turtle() {
    return animate([](Mesh& m, double time) {
        // The turtle only sinks and doesn't come up again within the animation: the top of its
        // shell goes from 66 to -4.
        const double down = -70 * time;
        m.ball({0, 30 + down, 0}, {90, 36, 100}, rgb(0x4C8838));
        m.ball({0, 26 + down, 110}, {24, 18, 28}, rgb(0x98B060), 6);
    });
}
std::vector<Mesh> spider() {
    return animate([](Mesh& m, double time) {
        m.ball({0, 40, 0}, {30, 26, 34}, Black);
        m.ball({0, 44, 34}, {14, 14, 14}, Red, 6);
        for (int i = 0; i < 8; ++i) {
            const std::size_t leg = m.mark();
            // Neighbouring legs are a quarter of a swing apart, so opposite legs, such as 0 and 4,
            // move alike.
            m.block({-4, 20 + 6 * wave(time + i / 4.), 24}, {4, 26 + 6 * wave(time + i / 4.), 70}, Black);
            m.turn(leg, {0, 0, 0}, FullTurn / 8 * i + 256);
        }
    });
}

std::vector<Mesh> pipe() {
    // The time isn't used here, nor for the cart, barrel, biplane and blade: their frames are all
    // the same.
    return animate([](Mesh& m, double) {
        m.block({-40, 0, -60}, {40, 70, 20}, Steel);
        m.block({-28, 14, 20}, {28, 56, 40}, Black);
    });
}
std::vector<Mesh> cart() {
    return animate([](Mesh& m, double) {
        m.block({-60, 30, -90}, {60, 110, 90}, Wood, -14, -14);
        for (double x : {-64., 64.})
            for (double z : {-56., 56.}) m.block({x - 8, 0, z - 24}, {x + 8, 44, z + 24}, Steel);
    });
}
std::vector<Mesh> barrel(double radius, double height, const Colour& colour) {
    return animate([&](Mesh& m, double) {
        // The origin is halfway up, where the barrel is widest. One half goes down from there and
        // the other up, each narrowing to 0.8 of the radius.
        m.tube({0, 0, 0}, {0, -height / 2, 0}, radius, radius * 0.8, 10, colour);
        m.column({0, 0, 0}, radius, radius * 0.8, height / 2, 10, colour * 0.85f);
    });
}
std::vector<Mesh> biplane() {
    return animate([](Mesh& m, double) {
        m.block({-20, 0, -120}, {20, 44, 80}, Red, 6, 10);
        for (double y : {4., 60.}) m.block({-170, y, 0}, {170, y + 8, 50}, White);
        m.block({-60, 30, -130}, {60, 36, -100}, White);
    });
}
std::vector<Mesh> blade() {
    return animate([](Mesh& m, double) {
        for (int i = 0; i < 2; ++i) m.block(i ? Vec{-14, -160, -6} : Vec{-160, -14, -6}, i ? Vec{14, 160, 6} : Vec{160, 14, 6}, Steel);
    });
}
std::vector<Mesh> teeth() {
    return animate([](Mesh& m, double time) {
        // Eleven teeth, 100 wide and 110 apart, in a row from -600 to 600.
        for (int i = -5; i <= 5; ++i) {
            // At time 0 the rows are 40 units apart, from 260 to 300. They then move apart by 420
            // each, so the animation shows the gate opening.
            m.block({i * 110. - 50, -420 * time, -20}, {i * 110. + 50, 260 - 420 * time, 20}, White, 40, 10);
            m.block({i * 110. - 50, 300 + 420 * time, -20}, {i * 110. + 50, 560 + 420 * time, 20}, Steel, 10, 0);
        }
    });
}
}  // namespace

// Returns an empty list for ids that only borrow a shape, such as ShatterGreen. For those, look up
// the shape with Effects_ColourOf and ask for its frames.
std::vector<Mesh> Effects_Frames(int id) {
    switch (id) {
    case CrateExplosion: return splinters("board");
    case ShatterRed: return splinters("shard", 130);
    case BurstExplosion: return burst(170, 70, 4);
    case BurstExplosion2: return burst(64, 0, 1);
    case ShockwaveTnt: return shockwave(4);
    case ShockwaveBurst: return shockwave(0);
    case WarpBall: return orb();
    case ShieldDark: return shell(200, 4);
    case ShieldPlain: return shell(190, 2);
    case ShieldHighlight: return shell(182, 1);
    case RainCloud: return cloud();
    case MaskBeam: return beam();
    case FlameJet: return pipe();
    case Plant: return plant();
    case MineCart: return cart();
    case Armadillo: return walker(rgb(0xA88860), rgb(0x705038), 1);
    case Skunk: return walker(Black, White, 1.4);
    case Seal: return swimmer(rgb(0x687080), 0.6, 45);  // many frames, since the seal barks each time the animation ends
    case Orca: return swimmer(Black, 0.75);             // small, because the game shows orcas much larger than their model
    case Barrel: return barrel(90, 200, Wood);
    case Drum: return barrel(230, 420, rgb(0xC04030));
    case Biplane: return biplane();
    case Turtle: return turtle();
    case Spider: return spider();
    case SpiderShadow: return animate([](Mesh& m, double) { m.column({0, 0, 0}, 34, 34, 1, 8, Black); });
    case Fireball: return flame(1);
    case Blade: return blade();
    case CastleTeeth: return teeth();
    // The ids of the eight flames must follow one another, since the size comes from the distance
    // to the first: 0.6 for flame 0, 1.02 for flame 7.
    default: return id >= TurboFlame0 && id <= TurboFlame7 ? turboFlame(0.6 + 0.06 * (id - TurboFlame0)) : std::vector<Mesh>{};
    }
}

// An empty result means that the model has no tint. If the shape differs from modelId, it must be
// one that Effects_Frames can make.
std::optional<EffectColour> Effects_ColourOf(int modelId) {
    constexpr Colour Flames = rgb(0xF07018), Green = rgb(0x30C048), Blue = rgb(0x1850A0);
    switch (modelId) {
    case CrateExplosion: return {{modelId, rgb(0x808080)}};
    case ShatterRed: return {{modelId, rgb(0xF03828)}};
    case ShatterGreen: return {{ShatterRed, Green}};
    case BurstExplosion:
    case BurstExplosion2:
    case ShockwaveBurst:
    case ShockwaveTnt:
    case WarpBall: return {{modelId, Flames}};
    case ShockwaveNitro: return {{ShockwaveTnt, Green}};
    case ShieldDark:
    case ShieldPlain: return {{modelId, Blue}};
    case ShieldJuiced: return {{ShieldPlain, rgb(0x108048)}};
    case ThrownShield: return {{ShieldDark, rgb(0x20C070)}};
    case ThrownTimedShield: return {{ShieldDark, rgb(0x3080E0)}};
    case ShieldHighlight: return {{modelId, rgb(0x505050)}};
    default: return {};
    }
}
