#include "figures.h"

namespace {
const Colour Dark = rgb(0x202024), White = rgb(0xFFFFFF);

void addTop(Mesh& m, const CharacterLook& look, const Vec& crown) {
    const Colour& colour = look.top;
    switch (look.onTop) {
    case Top::Ears:
        for (double side : {-1., 1.}) m.column(crown + Vec{side * 13, -8, 0}, 7, 0, 18, 5, colour);
        break;
    case Top::Horns:
        for (double side : {-1., 1.}) m.column(crown + Vec{side * 15, -6, 2}, 4, 0, 22, 4, colour);
        break;
    case Top::Hair: m.ball(crown + Vec{0, -2, -4}, {18, 9, 17}, colour, 6); break;
    case Top::Cap:
        m.column(crown + Vec{0, -6, 0}, 17, 13, 11, 7, colour);
        m.block(crown + Vec{-12, -6, 8}, crown + Vec{12, -3, 26}, colour);
        break;
    case Top::Antenna:
        m.column(crown + Vec{0, -3, 0}, 2, 1, 16, 4, colour);
        m.ball(crown + Vec{0, 15, 0}, {4, 4, 4}, look.trim, 5);
        break;
    case Top::None: break;
    }
}

struct Pose {
    double height, aside, yaw, arms;  // arms: angle from hanging down
};

void addArms(Mesh& m, const Colour& skin, double raised) {
    for (double side : {-1., 1.}) {
        const std::size_t arm = m.mark();
        m.block({side * 20 - 5, 26, -5}, {side * 20 + 5, 58, 5}, skin, 1, 1);
        m.roll(arm, {side * 20, 56, 0}, side * raised);
    }
}

void strike(Mesh& m, const Pose& pose) {
    m.turn(0, {0, 0, 0}, pose.yaw);
    m.move({pose.aside, pose.height, 0});
}

Mesh figure(const CharacterLook& look, const Pose& pose) {
    Mesh m;
    for (double side : {-1., 1.}) m.block({side * 9 - 6, 0, -7}, {side * 9 + 6, 30, 7}, look.paint * 0.7f, 1, 1);
    m.block({-17, 28, -10}, {17, 60, 10}, look.paint, 3, 2);
    m.block({-18, 28, -12}, {18, 34, 12}, look.trim);
    addArms(m, look.skin, pose.arms);
    Figure_AddHead(m, look, {0, 60, 0});
    strike(m, pose);
    return m;
}

Mesh host(const CharacterLook& look, const Pose& pose) {
    Mesh m;
    m.column({0, 0, 0}, 22, 10, 40, 8, look.paint);
    m.block({-12, 38, -8}, {12, 60, 8}, look.paint * 1.2f, 2, 2);
    addArms(m, look.skin, pose.arms);
    Figure_AddHead(m, look, {0, 60, 0});
    m.block({-14, 66, -20}, {14, 96, -10}, look.top, 2, 2);  // long hair
    strike(m, pose);
    return m;
}

Pose dance(int frame) {
    const double way = 2 * std::numbers::pi * (frame % FigureDance) / FigureDance, swing = std::sin(way);
    if (frame < FigureDance) return {0, 2 * swing, 120 * swing, FullTurn * (0.12 + 0.1 * std::cos(2 * way))};
    return {18 * std::abs(swing), 0, 260 * std::sin(way), FullTurn * (0.41 + 0.05 * std::cos(2 * way))};
}
}  // namespace

void Figure_AddHead(Mesh& m, const CharacterLook& look, const Vec& neck) {
    constexpr Vec Sizes[] = {{18, 18, 17}, {14, 23, 15}, {22, 15, 18}, {15, 19, 17}};
    const Vec size = Sizes[int(look.head)], centre = neck + Vec{0, size.y, 0};
    m.ball(centre, size, look.skin);
    if (look.head == Head::Pointed)
        m.block(centre + Vec{-4, -5, size.z - 4}, centre + Vec{4, 1, size.z + 12}, look.trim, 2, 2);
    else
        m.block(centre + Vec{-9, -9, size.z * 0.6}, centre + Vec{9, -2, size.z + 4}, look.skin, 2, 2);
    for (double side : {-1., 1.}) m.ball(centre + Vec{side * 7, 4, size.z * 0.82}, {4, 5, 3}, White, 4);
    addTop(m, look, centre + Vec{0, size.y, 0});
}

std::vector<Mesh> Figure_Frames(ids::CharacterId character) {
    std::vector<Mesh> frames;
    for (int i = 0; i < 2 * FigureDance; ++i) frames.push_back(figure(Character_Look(character), dance(i)));
    return frames;
}

std::vector<Mesh> Host_Frames(int number) {
    constexpr u32 Dresses[] = {0xE04080, 0x40A0E0, 0x50C060, 0xF0B030}, Hair[] = {0x803010, 0xF0D060, 0x202028, 0xC05020};
    const CharacterLook look{rgb(Dresses[number]), White, rgb(0xF0C8A0), rgb(Hair[number]), Head::Round, Top::Hair, Body::Buggy};
    std::vector<Mesh> frames;
    for (int i = 0; i < FigureDance; ++i) frames.push_back(host(look, dance(i)));
    return frames;
}

Mesh Podium_Mesh() {
    constexpr double Half = 149, Deep = 150, Heights[] = {128, 86, 43}, Places[] = {0, -299, 299};
    const Colour colours[] = {rgb(0xF0C030), rgb(0xC8CCD4), rgb(0xC88040)};
    Mesh m;
    for (int i = 0; i < 3; ++i) {
        m.block({Places[i] - Half, 0, -Deep}, {Places[i] + Half, Heights[i], Deep}, rgb(0x3858A0), 0, 0);
        m.block({Places[i] - Half, Heights[i] - 14, -Deep - 6}, {Places[i] + Half, Heights[i], Deep + 6}, colours[i]);
    }
    return m;
}
