/*
 * Paints the ground, wall and water textures of a level from the colours of a theme.
 * Materials_Make goes through the materials in enum order and has Material_Paint make a picture of
 * each, which a texture page turns into a layout and image data. Material_Paint computes pictures
 * pixel by pixel and picks a small painter by material; the painters work from position, theme
 * colours and fixed noise seeds. A finished set is kept for the rest of the run, under the theme's
 * address and the level's place.
 */
#include "materials.h"
#include <cmath>
#include <map>

namespace {
// The stones, stripes, boards and tiles painted below have sizes that divide 64, so a picture laid
// next to itself continues without a cut-off piece. Keep that when changing a size.
constexpr int Size = 64, Narrow = Size / 2, GroundPage = 10, SecondGroundPage = 14;

Colour grain(const Colour& colour, int x, int y, int cell, u32 seed, float strength) {
    return colour * (1 + (Noise_Layers(x, y, cell, Size, seed) - 0.5f) * strength);
}
Colour asphalt(const Theme& t, int x, int y) {
    const bool pebble = Noise_Hash(u32(x), u32(y), 5) % 23 == 0;
    return grain(t.road, x, y, 8, 1, 0.16f) * (pebble ? 1.25f : 1.f);
}
Colour grass(const Colour& colour, int x, int y, u32 seed) {
    // Dividing y by 3 gives three rows the same hash, so a bright spot becomes an upright blade
    // three pixels tall.
    const bool blade = Noise_Hash(u32(x), u32(y / 3), seed) % 5 == 0;
    return grain(colour, x, y, 16, seed, 0.6f) * (blade ? 1.22f : 0.95f);
}
Colour kerb(const Theme& t, int x, int y) {
    const Colour stone = t.kerb[y / 16 % 2];
    const bool joint = y % 16 == 0 || x % 32 == 0;
    return grain(stone, x, y, 8, 9, 0.2f) * (joint ? 0.6f : 1.f);
}
Colour rock(const Theme& t, int x, int y) {
    // The slope between this row and the one two below serves as light. The row wraps at Size so
    // that the lowest rows fit the top of the next copy. A height of 0.6 above one of 0.5 gives
    // the factor 0.9 + 0.4 + 0.04 = 1.34.
    const float height = Noise_Layers(x, y, 16, Size, 21), below = Noise_Layers(x, (y + 2) % Size, 16, Size, 21);
    return t.rock * (0.9f + (height - below) * 4 + (height - 0.5f) * 0.4f);  // bumps are bright on one side and dark on the other
}
Colour barrier(const Theme& t, int x, int y) {
    if (y < 6) return t.barrier[1] * 1.1f;
    if (y < 40) return grain(t.barrier[(x + y) / 16 % 2], x, y, 8, 31, 0.15f);  // slanting stripes
    if (y < 42) return rgb(0x202020);
    return grain(rgb(0x909498), x, y, 8, 33, 0.25f) * (x % 32 == 0 ? 0.6f : 1.f);
}
Colour wallFoot(const Theme& t, int x, int y) {  // stones behind grass
    constexpr int Stone = 16;
    // Odd rows are shifted by half a stone, 8 pixels, so that upright joints don't line up from
    // row to row.
    const int row = y / Stone, along = (x + row % 2 * Stone / 2) % Stone;
    const float blade = float(Noise_Hash(u32(x), 7, 35) % 9);
    // Grass covers the foot of the picture column by column: a blade of 0 fills rows 61 to 63, a
    // blade of 8 rows 53 to 63. Taller blades are also lighter.
    if (float(y) > Size - 4 - blade) return t.verge * (0.7f + blade * 0.03f);
    const bool joint = y % Stone == 0 || along == 0;
    // The picture is 32 wide, so two stones fill a row. In odd rows the stone that starts at
    // column 24 goes on at column 0; the division gives 2 and 0 there, and the remainder by 2
    // makes both 0, so its halves get the same shade.
    const float shade = 0.8f + 0.06f * float(Noise_Hash(u32(row), u32((x + row % 2 * Stone / 2) / Stone % 2), 36) % 5);
    return grain(mix(t.rock, rgb(0xB0B0B4), 0.45f), x, y, 8, 37, 0.25f) * (joint ? 0.55f : shade);
}
Colour water(const Theme& t, int x, int y, int frame) {
    constexpr int WaveLength = 16;
    // The frames shift the wave by 0, 5 and 10 pixels. A fourth would shift it by 16, one whole
    // wave, so the three can run in a loop.
    const int moved = x + frame * WaveLength / int(LevelTextures::WaterFrames);
    // The factor 0.19635 * 2 is a full turn divided by 16, so the wave repeats every WaveLength
    // pixels; change both together. The noise isn't shifted with the frame, so the crests bend at
    // fixed places while they move.
    const float wave = std::sin((float(moved) + 6 * Noise_At(x, y, 16, Size, 41)) * 0.19635f * 2) * 0.5f + 0.5f;
    return mix(t.water[0], t.water[1], wave * 0.6f * Noise_At(x, y, 8, Size, 43) + 0.1f);
}
Colour turboPad(int x, int y, const Colour& bright, const Colour& dark) {  // arrows in driving direction
    // Subtracting half the distance from the middle column bends the stripes into arrows with
    // their tips towards row 0. Adding Size keeps the remainder from going negative: the lowest
    // value is 0 - 16 + 64 = 48.
    const int bend = std::abs(x - Size / 2), stripe = (y - bend / 2 + Size) % 22;
    if (x < 4 || x >= Size - 4) return rgb(0x303038);
    return stripe < 10 ? mix(bright, dark, float(stripe) / 10) : dark * 0.45f;
}
Colour planks(int x, int y) {
    const int board = y / 8;
    // A seed and a shift for each board keep the grain from running on across the gaps.
    return grain(rgb(0xA07040), x, (y + board * 13) % Size, 16, u32(51 + board), 0.4f) * (y % 8 == 0 ? 0.5f : 1.f);
}
Colour tiles(const Theme& t, int x, int y) {
    const bool joint = x % 32 < 2 || y % 32 < 2, odd = (x / 32 + y / 32) % 2;
    return grain(odd ? t.road * 1.15f : t.verge * 0.9f, x, y, 16, 61, 0.25f) * (joint ? 0.6f : 1.f);
}
}  // namespace

// clang-format off
//                      road           line           verge          wild           rock           kerb                            barrier                         sky: top       middle         low
const Theme Meadow {rgb(0x686C74), rgb(0xF0F0E0), rgb(0x58A038), rgb(0x3C7C2C), rgb(0x8C7C64), {rgb(0xD83028), rgb(0xF4F4F0)}, {rgb(0x2858C8), rgb(0xF0F0F0)}, rgb(0x2868D0), rgb(0x78B8F0), rgb(0xE0F0F8)};
// Themes are filled by position, in the order of Theme's fields. One that stops after the sky
// colours, like this, takes sun, shade, water and stars from the defaults there.
const Theme Desert {rgb(0xA88460), rgb(0xF0E0B0), rgb(0xD8AC68), rgb(0xC08848), rgb(0xB0603C), {rgb(0xB84820), rgb(0xF0D8A0)}, {rgb(0x803018), rgb(0xE8B868)}, rgb(0x3870C0), rgb(0xB8C8D0), rgb(0xF8D8A0)};
const Theme Snow   {rgb(0x8898A8), rgb(0xF0D040), rgb(0xE0ECF8), rgb(0xC0D4E8), rgb(0x7888A0), {rgb(0x2870D0), rgb(0xFFFFFF)}, {rgb(0xD04030), rgb(0xFFFFFF)}, rgb(0x5080C0), rgb(0xA8C8E8), rgb(0xF8F8FF)};
// Stars are the last field, so a starry theme must give those before it too, even the water, which
// here equals the default.
const Theme Night  {rgb(0x484C60), rgb(0xF0E060), rgb(0x345048), rgb(0x283C40), rgb(0x504860), {rgb(0xE03080), rgb(0x40E0E0)}, {rgb(0x6030C0), rgb(0x40E0E0)}, rgb(0x080820), rgb(0x282060), rgb(0x903880), rgb(0xC0C8FF), rgb(0x585878), {rgb(0x1858A0), rgb(0x70C8E8)}, true};
const Theme Temple {rgb(0x907C5C), rgb(0xE0C880), rgb(0x6C8C3C), rgb(0x486C2C), rgb(0x88745C), {rgb(0x604830), rgb(0xC8B080)}, {rgb(0x5C7038), rgb(0xB89C6C)}, rgb(0x306898), rgb(0x80B0A8), rgb(0xF0E8B0)};
const Theme Harbour{rgb(0x787470), rgb(0xF8F0D0), rgb(0xE8D098), rgb(0xD0B478), rgb(0xA08C70), {rgb(0x18A0B0), rgb(0xFFFFFF)}, {rgb(0xF08830), rgb(0xFFFFFF)}, rgb(0x1070D8), rgb(0x60C8F0), rgb(0xD8F8F8)};
const Theme Works  {rgb(0x585C60), rgb(0xF0C020), rgb(0x70706C), rgb(0x585450), rgb(0x605850), {rgb(0xF0C020), rgb(0x202020)}, {rgb(0xF0C020), rgb(0x282828)}, rgb(0x384858), rgb(0x788088), rgb(0xD8A878)};
const Theme Grotto {rgb(0x565A72), rgb(0x60E0D0), rgb(0x3E6470), rgb(0x30505E), rgb(0x505E88), {rgb(0x38B8B8), rgb(0x283858)}, {rgb(0x3058A0), rgb(0x80E0E0)}, rgb(0x080C1C), rgb(0x142848), rgb(0x38688C), rgb(0xD8F0FF), rgb(0x607090)};
const Theme Dusk   {rgb(0x685E70), rgb(0xF8E8C8), rgb(0x84903C), rgb(0x5C6C34), rgb(0x8C6050), {rgb(0xF06030), rgb(0xFFF0D0)}, {rgb(0xC02860), rgb(0xFFD080)}, rgb(0x402468), rgb(0xD05878), rgb(0xFFC878), rgb(0xFFE0C0), rgb(0x887090)};
const Theme Coast  {rgb(0x74787C), rgb(0xF8F8E8), rgb(0xE8D49C), rgb(0x4CA848), rgb(0xB08C60), {rgb(0xF04830), rgb(0xFFFFFF)}, {rgb(0x18A0B8), rgb(0xFFF0D0)}, rgb(0x0C68D8), rgb(0x58C0F8), rgb(0xE8F8F0), rgb(0xFFF6E0), rgb(0x90A0C0), {rgb(0x0C6CB0), rgb(0x78E8E0)}};
const Theme Sewer  {rgb(0x4C585C), rgb(0xD8F040), rgb(0x5C7468), rgb(0x40584C), rgb(0x4C5850), {rgb(0x30B050), rgb(0xE8F0D8)}, {rgb(0x188048), rgb(0xC8E070)}, rgb(0x103840), rgb(0x2C7868), rgb(0xB8D888), rgb(0xF8FFE0), rgb(0x708888), {rgb(0x1C6830), rgb(0x98E050)}};
const Theme Canal  {rgb(0x7C8890), rgb(0xFFF8E0), rgb(0x80B0B0), rgb(0x4C98A0), rgb(0x6C8C9C), {rgb(0xF08020), rgb(0xFFFFFF)}, {rgb(0xF08020), rgb(0x2868A8)}, rgb(0x1868C0), rgb(0x78C0E8), rgb(0xF0FFF0), rgb(0xFFF8E8), rgb(0x8898B8), {rgb(0x1878A8), rgb(0x90F0F0)}};
const Theme Autumn {rgb(0x787068), rgb(0xFFF0D0), rgb(0xC8A040), rgb(0xB86428), rgb(0x90583C), {rgb(0xB83020), rgb(0xFFF4D8)}, {rgb(0x904020), rgb(0xF8D890)}, rgb(0x3878C8), rgb(0xA0CCE8), rgb(0xFFE8C0), rgb(0xFFEED0), rgb(0x9088A8)};
const Theme Jungle {rgb(0xA08C60), rgb(0xE8D890), rgb(0x58A038), rgb(0x2C7030), rgb(0x8C8060), {rgb(0x306040), rgb(0xD0C080)}, {rgb(0x3C7848), rgb(0xE0C870)}, rgb(0x1888A8), rgb(0x70D0B8), rgb(0xFFF0A0)};
const Theme Bones  {rgb(0x8C7488), rgb(0xF8E8C0), rgb(0xB88C80), rgb(0x9C6870), rgb(0x805068), {rgb(0xE08830), rgb(0xFFF0D0)}, {rgb(0x703860), rgb(0xF0B070)}, rgb(0x5050A8), rgb(0xC08CB0), rgb(0xFFD0A0), rgb(0xFFECD8), rgb(0x887098)};
const Theme Polar  {rgb(0x7C90B0), rgb(0xF8F8FF), rgb(0xC8DCF8), rgb(0xA8C4EC), rgb(0x6080B0), {rgb(0x20A0C0), rgb(0xFFFFFF)}, {rgb(0x6040C0), rgb(0xC0F0FF)}, rgb(0x080C30), rgb(0x186070), rgb(0x70E0A8), rgb(0xD8E8FF), rgb(0x6878A8), {rgb(0x184878), rgb(0xA0E0F0)}, true};
const Theme Floodlit{rgb(0xA87048), rgb(0xFFF0D0), rgb(0x8C5C38), rgb(0x48983C), rgb(0x807060), {rgb(0xE8C020), rgb(0x202020)}, {rgb(0xD02828), rgb(0xFFFFFF)}, rgb(0x101838), rgb(0x304880), rgb(0xF8C890), rgb(0xFFF8E8), rgb(0x8080A0)};
const Theme Clouds {rgb(0x7078A0), rgb(0xFFFFFF), rgb(0xB8C8F0), rgb(0xC8D4F8), rgb(0xD8D8F0), {rgb(0xF070A0), rgb(0xFFFFFF)}, {rgb(0xF070A0), rgb(0xFFFFFF)}, rgb(0x3060D8), rgb(0x98B8FF), rgb(0xFFE0F0), rgb(0xFFF4F0), rgb(0xA098D0), {rgb(0xC8D4F4), rgb(0xFFFFFF)}};
const Theme Lava   {rgb(0x5C5468), rgb(0xE08040), rgb(0x50445C), rgb(0x443448), rgb(0x584058), {rgb(0xA02020), rgb(0x282028)}, {rgb(0x581828), rgb(0xB08040)}, rgb(0x180818), rgb(0x501828), rgb(0xE85828), rgb(0xFFD8C0), rgb(0x806070), {rgb(0xB02008), rgb(0xFFC030)}};
const Theme Copper {rgb(0x605450), rgb(0xF8C040), rgb(0x786048), rgb(0x5C4838), rgb(0x6C4C38), {rgb(0xF07820), rgb(0x282420)}, {rgb(0xB85818), rgb(0xF0D0A0)}, rgb(0x283848), rgb(0xB07050), rgb(0xFFC080), rgb(0xFFE8D0), rgb(0x807078), {rgb(0x604018), rgb(0xF0A040)}};
const Theme Alien  {rgb(0x586080), rgb(0x70FFD0), rgb(0x8C4C9C), rgb(0x6C3880), rgb(0x4C3878), {rgb(0x60F0C0), rgb(0x302850)}, {rgb(0x9038C0), rgb(0x70FFD0)}, rgb(0x080420), rgb(0x301058), rgb(0x18A098), rgb(0xE8E0FF), rgb(0x706898), {rgb(0x1858A0), rgb(0x70C8E8)}, true};
// clang-format on

Picture Material_Paint(Material material, const Theme& t, int frame) {
    const bool narrow = material == Material::Finish || material == Material::WallFoot;
    return {narrow ? Narrow : Size, Size, [&](int x, int y) -> Colour {
                switch (material) {
                case Material::Road: return asphalt(t, x, y);
                case Material::RoadLine: return x < 4 && y < 40 ? grain(t.line, x, y, 8, 3, 0.2f) : asphalt(t, x, y);
                case Material::RoadEdge: return x >= 54 && x < 59 ? grain(t.line, x, y, 8, 3, 0.2f) : asphalt(t, x, y);
                case Material::Kerb: return kerb(t, x, y);
                case Material::Verge: return grass(t.verge, x, y, 11);
                case Material::Wild: return grass(t.wild, x, y, 15);
                case Material::Rock: return rock(t, x, y);
                case Material::Barrier: return barrier(t, x, y);
                case Material::Finish: return (x / 16 + y / 16) % 2 ? rgb(0xF4F4F4) : rgb(0x181818);
                case Material::WallFoot: return wallFoot(t, x, y);
                case Material::Water: return water(t, x, y, frame);
                case Material::TurboPad: return turboPad(x, y, rgb(0xFFE040), rgb(0xFF6010));
                case Material::SuperPad: return turboPad(x, y, rgb(0xFFFFFF), rgb(0xF02850));
                case Material::Planks: return planks(x, y);
                case Material::Tiles: return tiles(t, x, y);
                case Material::Count: break;
                }
                return SeeThrough;
            }};
}

const LevelTextures& Materials_Make(const Theme& theme, LevelPlace place) {
    // Keyed by the theme's address, not its colours, so a theme must stay in place as long as its
    // entry, as the constants above do. Entries of a map don't move, so returned references stay
    // valid when others are added.
    static std::map<std::pair<const Theme*, LevelPlace>, LevelTextures> made;
    const auto [found, fresh] = made.try_emplace({&theme, place});
    if (!fresh) return found->second;
    TexturePage page(place == LevelPlace::Usual ? GroundPage : SecondGroundPage);
    // A layout's index is the value of its Material. With the two extra water frames, 17 pictures
    // go on the page; two are half as wide, so together they take the area of sixteen 64 by 64
    // squares.
    for (std::size_t m = 0; m < found->second.layouts.size(); ++m) found->second.layouts[m] = page.addGround(Material_Paint(Material(m), theme));
    found->second.water[0] = found->second.layouts[std::size_t(Material::Water)];
    for (std::size_t i = 1; i < LevelTextures::WaterFrames; ++i) found->second.water[i] = page.addGround(Material_Paint(Material::Water, theme, int(i)));
    found->second.images = page.images();
    return found->second;
}
