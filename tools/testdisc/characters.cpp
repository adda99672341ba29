/*
 * Builds the drivers and their portraits from tables of simple shapes. A `CharacterLook` picks the
 * colours and the shapes; `Character_SetTints` lays its colours out by `Tint`, so that one table
 * of parts can serve characters of different colours. `Character_AddDriver` adds wheel, body and
 * head to a mesh and turns each by its own amount, while `Character_Portrait` draws the head
 * alone, large at first and then shrunk.
 */
#include "characters.h"
#include "mesh_view.h"

namespace {
using enum Part::Shape;

// clang-format off
constexpr CharacterLook Looks[ids::CharacterCount] = {
    // Colours: kart, trim, suit, skin, top of the head. Shapes: head, top of the head, kart.
    {rgb(0x2468E8), rgb(0xF0C030), rgb(0xE8E8F0), rgb(0xF08830), rgb(0xC05818), Head::Round,   Top::Ears,      Body::Racer},  // Dax
    {rgb(0x8A30B8), rgb(0xE8E040), rgb(0x402060), rgb(0xE8D060), rgb(0x381848), Head::Long,    Top::Horns,     Body::Wedge},  // Malgrim
    {rgb(0xD03020), rgb(0x505058), rgb(0x383840), rgb(0xD8884C), rgb(0xF0A020), Head::Flat,    Top::Mohawk,    Body::Truck},  // Throk
    {rgb(0xF870B0), rgb(0xFFFFFF), rgb(0x60C8F0), rgb(0xF8C898), rgb(0xF8E060), Head::Round,   Top::Ponytail,  Body::Buggy},  // Mirren
    {rgb(0xD8D8E4), rgb(0x50C850), rgb(0xF8F8F8), rgb(0xF0D8B0), rgb(0x808890), Head::Pointed, Top::Antenna,   Body::Buggy},  // Gorvin
    {rgb(0x207838), rgb(0xE09820), rgb(0xB04828), rgb(0x60B040), rgb(0xE8D060), Head::Flat,    Top::Crest,     Body::Truck},  // Gatorion
    {rgb(0x60D0F8), rgb(0xFFFFFF), rgb(0x3060C0), rgb(0xF8F8FF), rgb(0xE0ECF8), Head::Round,   Top::RoundEars, Body::Buggy},  // Frostbit
    {rgb(0xFFA018), rgb(0x282828), rgb(0x282830), rgb(0xF8C868), rgb(0xC06818), Head::Round,   Top::RoundEars, Body::Racer},  // Mewla
    {rgb(0x282840), rgb(0xC8C8D4), rgb(0xC02030), rgb(0xF0C8A8), rgb(0x181820), Head::Long,    Top::TopHat,    Body::Wedge},  // Dapperton
    {rgb(0x905C30), rgb(0x60B868), rgb(0x58A060), rgb(0xB08050), rgb(0xF0E0C0), Head::Flat,    Top::SideHorns, Body::Truck},  // Grand Ogu
    {rgb(0xF0DC20), rgb(0x3060D8), rgb(0x3060D8), rgb(0xE0B888), rgb(0xC08850), Head::Long,    Top::LongEars,  Body::Racer},  // Loony Lope
    {rgb(0x18A8A0), rgb(0xF06038), rgb(0xF06038), rgb(0x58C898), rgb(0x206860), Head::Pointed, Top::Cap,       Body::Buggy},  // Scaly Sal
    {rgb(0xC89828), rgb(0x704818), rgb(0x704818), rgb(0xD0D0D8), rgb(0xF0C030), Head::Round,   Top::Key,       Body::Wedge},  // Tickard
    {rgb(0x384858), rgb(0xF88820), rgb(0xF8F8F8), rgb(0x283040), rgb(0xF8D030), Head::Pointed, Top::Tuft,      Body::Buggy},  // Pip Flipper
    {rgb(0x6880A8), rgb(0xA88830), rgb(0x584838), rgb(0xB07850), rgb(0x604028), Head::Round,   Top::Ears,      Body::Racer},  // Fake Dax
    {rgb(0x48E868), rgb(0x301050), rgb(0x301050), rgb(0x80F0A0), rgb(0x20A040), Head::Long,    Top::Antennae,  Body::Wedge},  // Zyrox
};

// The shapes for `Top`. Their positions are relative to the top of the head.
constexpr Part Ears[]{{Tube, Tint::Top, {10, -10, 0}, {17, 15, -2}, 8, 0, 5, true}};
// A part that ends in `true` lies beside the middle and is listed for one side, with x above 0.
// Parts on the middle leave the value out.
constexpr Part RoundEars[]{{Ball, Tint::Top, {15, -4, -2}, {8, 8, 4}, 0, 0, 6, true}};
// The second tube starts where the first ends and with the same width, 6, so the bend shows no
// gap. A last width of 0 makes a tip. The horns below follow the same rule.
constexpr Part LongEars[]{{Tube, Tint::Top, {7, -6, 0}, {11, 16, -3}, 4, 6, 5, true}, {Tube, Tint::Top, {11, 16, -3}, {16, 34, -9}, 6, 0, 5, true}};
constexpr Part Horns[]{{Tube, Tint::Top, {10, -8, 0}, {19, 9, 0}, 6, 4, 5, true}, {Tube, Tint::Top, {19, 9, 0}, {14, 26, 0}, 4, 0, 5, true}};
constexpr Part SideHorns[]{{Tube, Tint::Top, {15, -12, 0}, {31, -7, 0}, 6, 5, 5, true}, {Tube, Tint::Top, {31, -7, 0}, {36, 14, 0}, 5, 0, 5, true}};
// The spikes stand in a row from front to back, and their feet go down from -3 to -10 to follow
// the curve of the head.
constexpr Part Mohawk[]{{Tube, Tint::Top, {0, -4, 10}, {0, 13, 13}, 6, 0, 4}, {Tube, Tint::Top, {0, -3, 2}, {0, 17, 0}, 6, 0, 4}, {Tube, Tint::Top, {0, -5, -7}, {0, 13, -14}, 6, 0, 4},
                        {Tube, Tint::Top, {0, -10, -13}, {0, 2, -25}, 6, 0, 4}};
constexpr Part Ponytail[]{{Ball, Tint::Top, {0, -11, -5}, {20, 13, 17}, 0, 0, 8}, {Ball, Tint::Trim, {0, -9, -21}, {5, 5, 4}, 0, 0, 5}, {Tube, Tint::Top, {0, -10, -23}, {0, -38, -32}, 8, 2, 6}};
constexpr Part Crest[]{{Tube, Tint::Top, {0, -3, 0}, {0, 9, -5}, 6, 0, 4}, {Tube, Tint::Top, {0, -7, -10}, {0, 4, -20}, 6, 0, 4}, {Tube, Tint::Top, {0, -17, -14}, {0, -9, -28}, 6, 0, 4}};
// Brim, band and crown stack up without gaps at -4 and 2. The band is 13.5 wide against 13 for the
// crown, so it stays visible around it.
constexpr Part TopHat[]{{Tube, Tint::Top, {0, -7, 0}, {0, -4, 0}, 21, 21, 10}, {Tube, Tint::Trim, {0, -4, 0}, {0, 2, 0}, 13.5, 13.5, 10}, {Tube, Tint::Top, {0, 2, 0}, {0, 21, 0}, 13, 15, 10}};
constexpr Part Cap[]{{Tube, Tint::Top, {0, -11, 0}, {0, 4, -1}, 18, 11, 8}, {Box, Tint::Trim, {-12, -10, 10}, {12, -7, 29}, 3}};
// The ball sits at 23 with a size of 6 and so hides the end of the rod at 20.
constexpr Part Antenna[]{{Tube, Tint::Metal, {0, -4, 0}, {0, 20, -4}, 2, 1.5, 4}, {Ball, Tint::Trim, {0, 23, -4}, {6, 6, 6}, 0, 0, 6}, {Tube, Tint::Top, {0, -12, 0}, {0, -5, 0}, 18, 15, 8}};
constexpr Part Antennae[]{{Tube, Tint::Top, {6, -4, 0}, {14, 18, 2}, 2.5, 1.5, 4, true}, {Ball, Tint::Lamp, {15, 21, 2}, {5, 5, 5}, 0, 0, 6, true}};
constexpr Part Key[]{{Tube, Tint::Top, {0, -3, 0}, {0, 14, 0}, 3, 3, 5}, {Ball, Tint::Top, {10, 18, 0}, {10, 7, 3}, 0, 0, 6, true}};
constexpr Part Tuft[]{{Tube, Tint::Top, {3, -4, 4}, {14, 12, -6}, 5, 0, 4, true}, {Tube, Tint::Top, {0, -3, 0}, {0, 16, -10}, 5, 0, 4}};
// `Top` is the index into this list, so the order must be that of the enum. The check below
// compares the counts alone; two swapped entries would still compile.
constexpr std::span<const Part> OnTop[]{Ears, RoundEars, LongEars, Horns, SideHorns, Mohawk, Ponytail, Crest, TopHat, Cap, Antenna, Antennae, Key, Tuft};
static_assert(std::size(OnTop) == std::size_t(Top::Count));

// The two tubes of the trunk meet at height 38 with width 18. The sleeve ends where the forearm
// begins, and the hand at x = 10 lies within the steering wheel, whose radius is 12.
constexpr Part Torso[]{
    {Tube, Tint::Suit, {0, 14, -14}, {0, 38, -13}, 15, 18, 7}, {Tube, Tint::Suit, {0, 38, -13}, {0, 52, -11}, 18, 9, 7},
    {Tube, Tint::Suit, {15, 42, -11}, {23, 32, 8}, 7, 6, 5, true}, {Tube, Tint::Skin, {23, 32, 8}, {11, 36, 24}, 5, 0, 5, true}, {Ball, Tint::White, {10, 36, 25}, {7, 7, 7}, 0, 0, 4, true}};
constexpr Part Wheel[]{{Tube, Tint::Dark, {0, 34, 27}, {0, 36, 30}, 12, 12, 7}};
// clang-format on

constexpr Vec Neck{0, 50, -11};
// Indexed by `Head`, so keep the order of the enum. These are distances from the centre: a long
// head is 48 high.
constexpr Vec HeadSizes[] = {{20, 19, 18}, {16, 24, 16}, {24, 16, 19}, {17, 20, 18}};

}  // namespace

void Character_AddHead(Mesh& m, const CharacterLook& look, const Vec& neck) {
    Tints tints;
    Character_SetTints(look, tints);
    // `neck` is the lowest point of the head. With `Neck` at height 50, a long head has its centre
    // at 74 and its top at 98, where the parts of `OnTop` are placed.
    const Vec size = HeadSizes[int(look.head)], centre = neck + Vec{0, size.y, 0};
    m.ball(centre, size, look.skin, 10, 3);
    // Remembers where the faces of muzzle or beak and eyes begin, so that `openBehind` leaves out
    // the ball of the head. It is called before the top parts are added.
    const std::size_t face = m.faces().size();
    // Red plus green tells light skin from dark. Dark skin needs the larger factor, as 12 percent
    // more would hardly show on it.
    const double front = size.z, muzzle = look.skin.r + look.skin.g > 1 ? 1.12 : 1.6;
    if (look.head == Head::Pointed) {
        // The beak starts 5 inside the head, so no gap opens at its round end.
        m.tube(centre + Vec{0, -4, front - 5}, centre + Vec{0, -7, front + 15}, 8, 0, 5, look.trim);
    } else {
        m.ball(centre + Vec{0, -6, front * 0.8}, {size.x * 0.55, 7, 9}, look.skin * float(muzzle), 6);
        m.ball(centre + Vec{0, -1, front + 7}, {4, 3, 3}, rgb(0x181820), 4, 1);
    }
    for (double side : {-1., 1.}) {
        m.ball(centre + Vec{side * 7.5, 5, front * 0.84}, {5.5, 7, 4}, rgb(0xFFFFFF), 5, 2);
        // The pupil reaches 5.5 beyond the middle of the white and the white just 4, so the pupil
        // shows in front. It also sits 1 nearer to the nose.
        m.ball(centre + Vec{side * 6.5, 5, front * 0.84 + 3.5}, {2.4, 3.4, 2}, rgb(0x101018), 4, 1);
    }
    m.openBehind(face);
    Parts_Add(m, OnTop[int(look.onTop)], tints, centre + Vec{0, size.y, 0});
}

const CharacterLook& Character_Look(ids::CharacterId character) { return Looks[std::size_t(character)]; }

void Character_SetTints(const CharacterLook& look, Tints& tints) {
    // The order must be that of `Tint`; the check covers the count alone. The last four colours
    // are the same for all characters.
    const Colour all[] = {look.paint, look.trim, look.suit, look.skin, look.top, rgb(0xA0A4B0), rgb(0x28282E), rgb(0xF4F4F4), rgb(0xFFF0A0)};
    static_assert(std::size(all) == std::size_t(Tint::Count));
    std::copy(std::begin(all), std::end(all), tints);
}

void Character_AddDriver(Mesh& m, ids::CharacterId character, double steer) {
    constexpr double HeadTurn = 300, BodyTurn = 90, WheelTurn = 200;
    const CharacterLook& look = Character_Look(character);
    Tints tints;
    Character_SetTints(look, tints);
    // Each group is marked, added and turned before the next one is added, so that a turn takes in
    // that group alone.
    const std::size_t wheel = m.mark();
    Parts_Add(m, Wheel, tints);
    m.turn(wheel, {0, 36, 28}, steer * WheelTurn);
    const std::size_t body = m.mark();
    Parts_Add(m, Torso, tints);
    m.turn(body, Neck, steer * BodyTurn);
    const std::size_t head = m.mark();
    Character_AddHead(m, look, Neck);
    // Head and body turn about the same point, so they stay joined at the neck although the head
    // turns further: at half steer 150 against 45.
    m.turn(head, Neck, steer * HeadTurn);
}

Picture Character_Portrait(ids::CharacterId character) {
    constexpr int Width = 44, Height = 26, FineX = 6, FineY = 10;  // `FineX`, `FineY`: dots painted for each pixel; the screen's pixels are taller than wide
    constexpr int Face = 250;                                      // size of the head before the picture is shrunk; the top may be cut off
    const CharacterLook& look = Character_Look(character);
    Mesh head;
    Character_AddHead(head, look, Neck);
    Picture fine(Width * FineX, Height * FineY);
    // On the 264 by 260 dots the head starts at x = 7 and y = -20: the top two pixels are cut off,
    // and three stay free below.
    fine.draw(Mesh_Show(head, Face, -200, 0.1), (fine.width - Face) / 2, fine.height - Face - 3 * FineY);
    // The outline comes after the shrinking, which would otherwise thin it and mix it with the
    // face.
    const Picture face = fine.shrunk(FineX, FineY).outlined(rgb(0x101018));
    Picture picture(Width, Height, [&](int x, int y) { return mix(look.paint, look.paint * 0.4f, float(x + y) / (Width + Height)); });
    picture.draw(face, 0, 0);
    // The frame is drawn last, so that it also covers the parts of the face that reach the edge.
    for (int x = 0; x < Width; ++x)
        for (int edge : {0, Height - 1}) picture.set(x, edge, rgb(0x101018));
    for (int y = 0; y < Height; ++y)
        for (int edge : {0, Width - 1}) picture.set(edge, y, rgb(0x101018));
    return picture;
}
