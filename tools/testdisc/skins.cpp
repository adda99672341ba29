#include "skins.h"
#include "font.h"
#include <array>
#include <cmath>

namespace {
constexpr int SkinPage = 16 + 13, Size = 32;
const Colour Black = rgb(0x181818), White = rgb(0xF8F8F8), Wood = rgb(0xC08848), Gold = rgb(0xF8D040);

Colour board(const Colour& colour, int x, int y) {  // colour of one texel of horizontal planks
    const float grain = Noise_At(x, y * 2 % Size, 8, Size, u32(71 + y / 8));
    return colour * (y % 8 == 0 ? 0.6f : 0.85f + 0.3f * grain);
}
Picture crate(const Colour& colour, const Colour& frame) {  // one side of a crate: planks in a frame with nails
    return {Size, Size, [&](int x, int y) {
                const int edge = std::min(std::min(x, y), std::min(Size - 1 - x, Size - 1 - y));
                if (edge == 0 || edge == 4) return frame * 0.5f;
                if (edge > 4) return board(colour, x, y);
                const bool nail = (x == 2 || x == Size - 3) && (y == 2 || y == Size - 3);
                return frame * (nail ? 0.4f : 0.9f + 0.2f * Noise_At(x, y, 4, Size, 75));
            }};
}
void centred(Picture& p, std::string_view text, int scale, const Colour& colour) {
    Picture small(int(text.size()) * (FontWidth + 1) - 1, FontHeight), word(p.width, p.height);
    small.text(text, 0, 0, colour);
    word.draw(small, (p.width - small.width * scale + 1) / 2, (p.height - small.height * scale) / 2, scale);
    p.draw(word.outlined(Black), 0, 0);
}
Picture lettered(const Colour& colour, const Colour& frame, std::string_view text, int scale, const Colour& ink) {
    Picture p = crate(colour, frame);
    centred(p, text, scale, ink);
    return p;
}
Picture timeCrate(char seconds) { return lettered(rgb(0xE8B830), rgb(0x3868C8), std::string_view(&seconds, 1), 2, White); }

Picture fruitCrate() {
    Picture p = crate(Wood, rgb(0x60A838)), fruit(Size, Size);
    for (const auto& [x, y] : {std::pair(11.f, 19.f), std::pair(20.f, 19.f), std::pair(15.5f, 12.f)}) {
        fruit.disc(x, y, 4.6f, rgb(0xD85818));
        fruit.disc(x - 0.8f, y - 0.8f, 3.4f, rgb(0xF88830));
        fruit.disc(x - 1.6f, y - 1.6f, 1, rgb(0xFFE0A0));
    }
    p.draw(fruit.outlined(Black), 0, 0);
    return p;
}
Picture banner() {
    Picture p(64, Size, [](int, int y) { return mix(rgb(0x2050C0), rgb(0x102878), float(y) / Size); });
    for (int x = 0; x < p.width; ++x)
        for (int y : {0, 1, 2, 3, 28, 29, 30, 31}) p.set(x, y, (x / 4 + y / 2) % 2 ? White : Black);
    centred(p, "VEK GP", 1, Gold);
    for (float x : {6.f, 57.f}) p.disc(x, 15.5f, 4, Gold);
    return p;
}
Picture crowd() {
    constexpr u32 Shirts[] = {0xD83028, 0x2868D0, 0xF0C030, 0x38A048, 0xF0F0F0, 0xB048A0}, Faces[] = {0xF0C8A0, 0xC88858, 0x805030};
    Picture p(64, Size, rgb(0x404858));
    for (int row = 0; row < 3; ++row)
        for (int i = 0; i < 9; ++i) {
            const u32 hash = Noise_Hash(u32(i), u32(row), 81);
            const float x = float(i) * 7.1f + float(row % 2) * 3.5f + 1, y = float(row) * 10 + 5 + float(hash & 1);
            p.line(x, y + 5, x, y + 9, 5.6f, rgb(Shirts[hash % 6]));
            p.disc(x, y, 2.3f, rgb(Faces[hash / 6 % 3]));
            if (hash & 64) p.line(x + 3, y + 4, x + 3.5f, y - 2, 1.6f, rgb(Faces[hash / 6 % 3]));  // a waving arm
        }
    return p;
}
Picture chevrons() {
    return {64, Size, [](int x, int y) {
                const int along = x + std::abs(y - Size / 2);
                return y < 2 || y >= Size - 2 ? White : along % 22 < 11 ? rgb(0xD82020) : White;
            }};
}
Picture windows() {
    return {Size, Size, [](int x, int y) {
                const bool frame = x % 8 < 3 || y % 8 < 3, lit = Noise_Hash(u32(x / 8), u32(y / 8), 93) % 5 < 2;
                return frame ? rgb(0x404460) : lit ? mix(rgb(0xFFE890), rgb(0xF0A840), float(y % 8) / 8) : rgb(0x202438);
            }};
}
Picture gate() {  // a hub's door: upright planks behind a band of steel
    return {Size, Size, [](int x, int y) {
                if (y < 12 || y >= 20) return board(Wood * 0.8f, y, x);
                const bool rivet = x % 8 > 2 && x % 8 < 5 && y > 14 && y < 17;
                return rgb(0xA0A8B4) * (rivet ? 0.5f : y == 12 || y == 19 ? 0.6f : 0.95f);
            }};
}
Picture nameOfGame(std::string_view part, int x) {
    Picture word(64, Size);
    word.text(part, x, (Size - FontHeight) / 2, White);
    return word.outlined(Black);
}
Picture paint(Skin skin) {
    switch (skin) {
    case Skin::WeaponCrate: return lettered(Wood, rgb(0xF0B838), "?", 3, White);
    case Skin::FruitCrate: return fruitCrate();
    case Skin::TntCrate: return lettered(rgb(0xD83828), rgb(0xA82018), "TNT", 1, White);
    case Skin::NitroCrate: return lettered(rgb(0x38B848), rgb(0x208838), "NIT", 1, White);
    case Skin::TimeCrate1: return timeCrate('1');
    case Skin::TimeCrate2: return timeCrate('2');
    case Skin::TimeCrate3: return timeCrate('3');
    case Skin::Chequers: return {Size, Size, [](int x, int y) { return (x / 8 + y / 8) % 2 ? White : Black; }};
    case Skin::Banner: return banner();
    case Skin::Crowd: return crowd();
    case Skin::Chevrons: return chevrons();
    case Skin::Awning: return {Size, Size, [](int x, int) { return x / 8 % 2 ? rgb(0xE04030) : White; }};
    case Skin::Windows: return windows();
    case Skin::Gate: return gate();
    case Skin::Shutter: return {Size, Size, [](int, int y) { return rgb(0xD83028) * (1.1f - 0.08f * float(y % 8)); }};
    case Skin::NameStart: return nameOfGame("VELOCITY", 15);
    case Skin::NameEnd: return nameOfGame("EDGE KARTS", 3);
    case Skin::Count: break;
    }
    return {};
}

struct Skins {
    std::array<TextureLayout, std::size_t(Skin::Count)> layouts;
    std::vector<Blob> images;
};
const Skins& skins() {
    static const Skins made = [] {
        Skins out{};
        TexturePage page(SkinPage);
        for (std::size_t i = 0; i < out.layouts.size(); ++i) out.layouts[i] = page.addGround(paint(Skin(i)));
        out.images = page.images();
        return out;
    }();
    return made;
}
}  // namespace

const TextureLayout& Skin_Layout(Skin skin) { return skins().layouts[std::size_t(skin)]; }
const std::vector<Blob>& Skin_Images() { return skins().images; }
