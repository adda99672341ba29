/*
 * Builds people out of blocks and poses them frame by frame, and builds the podium. A pose is
 * worked out first, by dance or stanceOf, and a builder then adds the parts in a standing position
 * and bends them. Mesh operations act on everything added since a mark, so the order of the parts
 * decides what moves along. The turn and move of the whole figure come last, in strike. The frames
 * of a dance or movement leave out the end point, which would repeat the first frame.
 */
#include "figures.h"

namespace {
const Colour Dark = rgb(0x202024), White = rgb(0xFFFFFF);

struct Pose {
    double height, aside, yaw, arms;  // `arms`: angle by which the arms are raised; 0: they hang down
};

void addArms(Mesh& m, const Colour& skin, double raised) {
    for (double side : {-1., 1.}) {
        const std::size_t arm = m.mark();
        m.block({side * 20 - 5, 26, -5}, {side * 20 + 5, 58, 5}, skin, 1, 1);
        // The arm swings about the shoulder. The factor side mirrors the angle, so a positive
        // value lifts both arms outwards.
        m.roll(arm, {side * 20, 56, 0}, side * raised);
    }
}

// Moves the whole mesh, so call it when all parts are there. Turning before moving keeps the turn
// about the figure's own axis.
void strike(Mesh& m, const Pose& pose) {
    m.turn(0, {0, 0, 0}, pose.yaw);
    m.move({pose.aside, pose.height, 0});
}

Mesh figure(const CharacterLook& look, const Pose& pose) {
    Mesh m;
    for (double side : {-1., 1.}) m.block({side * 9 - 6, 0, -7}, {side * 9 + 6, 30, 7}, look.paint * 0.7f, 1, 1);
    // Starts 2 units below the top of the legs, so that no gap shows at the hips.
    m.block({-17, 28, -10}, {17, 60, 10}, look.suit, 3, 2);
    m.block({-18, 28, -12}, {18, 34, 12}, look.trim);
    addArms(m, look.skin, pose.arms);
    Character_AddHead(m, look, {0, 60, 0});
    strike(m, pose);
    return m;
}

Mesh host(const CharacterLook& look, const Pose& pose) {
    Mesh m;
    m.column({0, 0, 0}, 22, 10, 40, 8, look.paint);
    m.block({-12, 38, -8}, {12, 60, 8}, look.paint * 1.2f, 2, 2);
    addArms(m, look.skin, pose.arms);
    Character_AddHead(m, look, {0, 60, 0});
    strike(m, pose);
    return m;
}

Pose dance(int frame) {
    const double way = 2 * std::numbers::pi * (frame % FigureDance) / FigureDance, swing = std::sin(way);
    // Frames 12 to 23 are the applause: both feet stay down and the arms go between 0.02 and 0.22
    // of a turn, twice in each dance.
    if (frame >= FigureDance) return {0, 2 * swing, 120 * swing, FullTurn * (0.12 + 0.1 * std::cos(2 * way))};
    // Joy has two jumps in a dance, as the height uses the absolute value. In frame 3 the swing is
    // 1, so the figure is 18 units up with its arms at 0.36 of a turn.
    return {18 * std::abs(swing), 0, 260 * std::sin(way), FullTurn * (0.41 + 0.05 * std::cos(2 * way))};
}

struct Arm {
    double out, forwards;  // angles; 0: the arm hangs down
};
struct Stance {
    // `height`: of a jump; `sway`: leaning to the side, without the legs; `yaw`: turn of the whole figure
    double height, sway, yaw;
    double nod, look;  // angles by which the head tilts forwards and turns to the left
    Arm arm[2];        // right, left
};

Stance stanceOf(int move, double turn) {  // `move`: 0 joy, 1 applause, 2 listening, 3 talking; `turn`: time within the movement, 0 to 1
    constexpr double One = FullTurn;
    // All of these repeat after a whole turn, so each movement joins its own start. clap runs from
    // 1 to 0 and back four times.
    const double way = 2 * std::numbers::pi * turn, wave = std::sin(way), quick = std::sin(2 * way), clap = 0.5 + 0.5 * std::cos(4 * way);
    switch (move) {
    case 0: return {16 * std::abs(quick), 30 * wave, 90 * wave, -60, 0, {{One * (0.38 + 0.05 * quick), 0}, {One * (0.38 - 0.05 * quick), 0}}};
    // Negative angles bring the arms inwards, in front of the body, since both are also raised
    // forwards. The hands are closest when clap is 1.
    case 1: return {3 * std::abs(quick), 20 * wave, 60 * wave, 40 * quick, 0, {{-One * 0.07 * clap, One * 0.2}, {-One * 0.07 * clap, One * 0.2}}};
    case 2:
        return {0, 26 * wave, 30 * wave, 30 + 30 * quick, 90 * wave, {{One * (0.03 + 0.008 * wave), One * 0.01}, {One * (0.03 - 0.008 * wave), One * 0.01}}};
    default:
        return {2 * std::abs(quick), 18 * wave,  50 * wave,
                70 * quick,          -60 * wave, {{One * 0.04, One * (0.17 + 0.07 * quick)}, {One * 0.05, One * (0.06 + 0.05 * wave)}}};
    }
}

Mesh castMember(const CharacterLook& look, const Stance& stance) {
    Mesh m;
    for (double side : {-1., 1.}) m.block({side * 9 - 6, 0, -7}, {side * 9 + 6, 30, 7}, look.paint * 0.7f, 1, 1);
    // Marks everything above the legs. The lean further down uses it, so the feet stay where they
    // are.
    const std::size_t body = m.mark();
    m.block({-17, 28, -10}, {17, 60, 10}, look.suit, 3, 2);
    m.block({-18, 28, -12}, {18, 34, 12}, look.trim);
    for (int i : {0, 1}) {
        // Arm 0 is the right one, at negative x, because the figure faces +z.
        const double side = 2 * i - 1;
        const std::size_t arm = m.mark();
        m.block({side * 20 - 5, 26, -5}, {side * 20 + 5, 58, 5}, look.skin, 1, 1);
        m.roll(arm, {side * 20, 56, 0}, side * stance.arm[i].out);
        m.nod(arm, {side * 20, 56, 0}, -stance.arm[i].forwards);
    }
    const std::size_t head = m.mark();
    Character_AddHead(m, look, {0, 60, 0});
    m.turn(head, {0, 60, 0}, stance.look);
    m.nod(head, {0, 60, 0}, stance.nod);
    // Has to come after the arms and the head are posed, as their pivots are those of an upright
    // body. It takes them along with the lean.
    m.roll(body, {0, 28, 0}, stance.sway);
    strike(m, {stance.height, 0, stance.yaw, 0});
    return m;
}
}  // namespace

std::vector<Mesh> Cast_Frames(ids::CharacterId character) {
    std::vector<Mesh> frames;
    // 96 frames, one movement after another. Frame 30 is movement 1 at a quarter of its time.
    for (int i = 0; i < CastMoves * CastMove; ++i)
        frames.push_back(castMember(Character_Look(character), stanceOf(i / CastMove, double(i % CastMove) / CastMove)));
    return frames;
}

std::vector<Mesh> Figure_Frames(ids::CharacterId character) {
    std::vector<Mesh> frames;
    for (int i = 0; i < 2 * FigureDance; ++i) frames.push_back(figure(Character_Look(character), dance(i)));
    return frames;
}

std::vector<Mesh> Host_Frames(int number) {
    constexpr u32 Dresses[] = {0xE04080, 0x40A0E0, 0x50C060, 0xF0B030}, Hair[] = {0x803010, 0xF0D060, 0x202028, 0xC05020};
    // The number indexes both lists and must be 0 to 3.
    const CharacterLook look{rgb(Dresses[number]), White, White, rgb(0xF0C8A0), rgb(Hair[number]), Head::Round, Top::Ponytail, Body::Buggy};
    std::vector<Mesh> frames;
    for (int i = 0; i < 2 * FigureDance; ++i) frames.push_back(host(look, dance(i)));
    return frames;
}

// Leaves out faces inside the podium, since they could show through the outer faces.
Mesh Podium_Mesh() {
    constexpr double Half = 149, Deep = 110, Cap = 16, Heights[] = {86, 128, 43}, Middles[] = {-2 * Half, 0, 2 * Half};
    const Colour base = rgb(0x3858A0), colours[] = {rgb(0xC8CCD4), rgb(0xF0C030), rgb(0xC88040)};
    Mesh m;
    // A wall is visible from the side from which `left` is the left end. `cap`: colour of the upper edge.
    const auto rise = [&](const Vec& left, const Vec& right, double from, double to, const Colour& cap) {
        const auto band = [&](double low, double high, const Colour& colour) {
            const Vec up{0, high, 0}, down{0, low, 0};
            if (high > low) m.panel({left + up, right + up, left + down, right + down}, colour);
        };
        // The wall starts at the neighbour's top, given by from. Between first and second place
        // the base goes from 86 to 112 and the edge from 112 to 128. Seen from the lower step,
        // both bands come out empty and are skipped.
        band(from, std::max(from, to - Cap), base);
        band(std::max(from, to - Cap), to, cap);
    };
    for (int i = 0; i < 3; ++i) {
        const double low = Middles[i] - Half, high = Middles[i] + Half, top = Heights[i];
        const Vec nearLow{low, 0, -Deep}, nearHigh{high, 0, -Deep}, farLow{low, 0, Deep}, farHigh{high, 0, Deep}, up{0, top, 0};
        rise(nearHigh, nearLow, 0, top, colours[i]);
        rise(farLow, farHigh, 0, top, colours[i]);
        rise(nearLow, farLow, i > 0 ? Heights[i - 1] : 0, top, colours[i]);
        rise(farHigh, nearHigh, i < 2 ? Heights[i + 1] : 0, top, colours[i]);
        // This order of the corners makes the top visible from above.
        m.panel({farHigh + up, farLow + up, nearHigh + up, nearLow + up}, colours[i]);
    }
    return m;
}
