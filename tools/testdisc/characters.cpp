#include "characters.h"

namespace {
// clang-format off
constexpr CharacterLook Looks[ids::CharacterCount] = {
    // kart             trim            skin            on top          head           on top         body
    {rgb(0x2468D8), rgb(0xF0C030), rgb(0xE08030), rgb(0xB05018), Head::Round,   Top::Ears,     Body::Racer},  // Dax
    {rgb(0x7A2AA0), rgb(0xE8E040), rgb(0xE8D060), rgb(0x301840), Head::Long,    Top::Horns,    Body::Wedge},  // Malgrim
    {rgb(0xC03020), rgb(0x404048), rgb(0xD0804C), rgb(0x602010), Head::Flat,    Top::Hair,     Body::Truck},  // Throk
    {rgb(0xF070A8), rgb(0xFFFFFF), rgb(0xF0C090), rgb(0xF0D858), Head::Round,   Top::Hair,     Body::Buggy},  // Mirren
    {rgb(0xD8D8E0), rgb(0x50C050), rgb(0xF0E0C0), rgb(0x909098), Head::Pointed, Top::Antenna,  Body::Buggy},  // Gorvin
    {rgb(0x2E8040), rgb(0xD89020), rgb(0x58A038), rgb(0x285820), Head::Flat,    Top::None,     Body::Truck},  // Gatorion
    {rgb(0x68D0F0), rgb(0xFFFFFF), rgb(0xF8F8FF), rgb(0xA0D8F0), Head::Round,   Top::Ears,     Body::Buggy},  // Frostbit
    {rgb(0xF0A020), rgb(0x202020), rgb(0xF0C060), rgb(0xC07018), Head::Round,   Top::Ears,     Body::Racer},  // Mewla
    {rgb(0x181830), rgb(0xC0C0C8), rgb(0xE8C0A0), rgb(0x101018), Head::Long,    Top::Cap,      Body::Wedge},  // Dapperton
    {rgb(0x8A5A30), rgb(0x58A060), rgb(0xA87848), rgb(0x6A4020), Head::Flat,    Top::Horns,    Body::Truck},  // Grand Ogu
    {rgb(0xE8D020), rgb(0x3060D0), rgb(0xD8B080), rgb(0xA87040), Head::Long,    Top::Horns,    Body::Racer},  // Loony Lope
    {rgb(0x20A0A0), rgb(0xE05030), rgb(0x50B890), rgb(0x207060), Head::Pointed, Top::Cap,      Body::Buggy},  // Scaly Sal
    {rgb(0xB08828), rgb(0x684018), rgb(0xC8C8D0), rgb(0x806010), Head::Round,   Top::Antenna,  Body::Wedge},  // Tickard
    {rgb(0x303840), rgb(0xF08020), rgb(0xF8F8F8), rgb(0x202830), Head::Pointed, Top::None,     Body::Buggy},  // Pip Flipper
    {rgb(0x60789C), rgb(0xA08030), rgb(0xA87850), rgb(0x704830), Head::Round,   Top::Ears,     Body::Racer},  // Fake Dax
    {rgb(0x40D860), rgb(0x281040), rgb(0x70E890), rgb(0x186030), Head::Pointed, Top::Antenna,  Body::Wedge},  // Zyrox
};
// clang-format on

void drawTop(Picture& picture, const CharacterLook& look, float crown) {
    const Colour& colour = look.top;
    switch (look.onTop) {
    case Top::Ears:
        picture.line(8, crown, 10, crown + 6, 5, colour);
        picture.line(23, crown, 21, crown + 6, 5, colour);
        break;
    case Top::Horns:
        picture.line(6, crown - 1, 11, crown + 5, 3, colour);
        picture.line(25, crown - 1, 20, crown + 5, 3, colour);
        break;
    case Top::Hair:
        for (int i = 0; i < 6; ++i) picture.disc(float(8 + 3 * i), crown + float(3 + i % 2), 3.4f, colour);
        break;
    case Top::Cap:
        picture.rect(8, int(crown) - 1, 16, 5, colour);
        picture.rect(5, int(crown) + 4, 22, 2, colour);
        break;
    case Top::Antenna:
        picture.line(16, crown - 2, 16, crown + 4, 1.5f, colour);
        picture.disc(16, crown - 2, 2.4f, look.trim);
        break;
    case Top::None: break;
    }
}
}  // namespace

const CharacterLook& Character_Look(ids::CharacterId character) { return Looks[std::size_t(character)]; }

Picture Character_Portrait(ids::CharacterId character) {
    const CharacterLook& look = Character_Look(character);
    constexpr int Size = 32;
    Picture picture(Size, Size, [&](int x, int y) { return mix(look.paint, look.paint * 0.4f, float(x + y) / (2 * Size)); });
    constexpr float Widths[] = {9, 7.5f, 11, 8}, Chins[] = {22, 25, 21, 24};
    const float width = Widths[int(look.head)], chin = Chins[int(look.head)], crown = 6;
    picture.line(16, 30, 16, 40, 22, look.trim);  // shoulders
    picture.line(16, crown + width, 16, chin - width * 0.6f, width * 2, look.skin);
    drawTop(picture, look, crown);
    const Colour dark = rgb(0x101018), shade = look.skin * 0.7f;
    for (float x : {12.f, 20.f}) {
        picture.disc(x, 15, 2.7f, rgb(0xFFFFFF));
        picture.disc(x + 0.5f, 15.6f, 1.3f, dark);
    }
    if (look.head == Head::Pointed)
        picture.line(16, 19, 16, 23, 3.4f, look.trim);  // a beak
    else
        picture.disc(16, 19.5f, 1.7f, shade);
    picture.line(12.5f, 23.5f, 19.5f, 23.5f, 1.6f, dark);
    for (int i = 0; i < Size; ++i)
        for (int edge : {0, Size - 1}) picture.set(i, edge, dark), picture.set(edge, i, dark);
    return picture;
}
