/*
 * Paints the picture with one crate tile for each box colour. Wood for the border and the face is
 * first drawn by the program, then replaced by the disc's crate textures where these can be found
 * and decoded. `paintTile` recolours that wood along a ramp of four colours, lays the letters with
 * their outline over the face, and converts the texels to the console's format. The disc is read
 * once and the result is shared by all tiles.
 */
#include "ap/content/box_art.h"

#include "ap/content/model_reader.h"
#include "core/ids/archive.h"
#include "core/ids/model.h"
#include "core/log.h"
#include "game/engine/formats/level_places.h"
#include "game/engine/loading/bigfile.h"
#include "psx/console_space.h"

#include <algorithm>
#include <memory>
#include <vector>

using namespace BoxArt;

namespace {
struct Rgba {
    u8 r, g, b, a;
};
template <int Side> struct Square {
    std::array<Rgba, std::size_t(Side) * Side> texels;
    Rgba& operator[](int i) { return texels[std::size_t(i)]; }
    const Rgba& operator[](int i) const { return texels[std::size_t(i)]; }
};

constexpr const char* Letters[] = {
    "..##...####.", ".#..#..#...#", "#....#.#...#", "#....#.####.", "######.#....", "#....#.#....", "#....#.#....",
};
constexpr int LetterScale = 4, LetterColumns = 12, LetterRows = 7;

bool isLetter(int x, int y) {
    // The letters are centred: 12 columns of 4 texels leave a margin of 8 at each side, 7 rows
    // leave 18 above and below. So (16, 18) is column 2, row 0, which is part of the A.
    const int left = x - (Face - LetterColumns * LetterScale) / 2, top = y - (Face - LetterRows * LetterScale) / 2;
    // Needed before the division, which rounds towards zero: x = 5 gives left = -3 and would count
    // as column 0.
    if (left < 0 || top < 0) return false;
    const int column = left / LetterScale, row = top / LetterScale;
    return column < LetterColumns && row < LetterRows && Letters[row][column] == '#';
}
// Looks two texels in each direction and includes the texel itself, so callers must ask `isLetter`
// first.
bool isOutline(int x, int y) {
    for (int dy = -2; dy <= 2; ++dy)
        for (int dx = -2; dx <= 2; ++dx)
            if (isLetter(x + dx, y + dy)) return true;
    return false;
}

Rgba wood(int x, int y, int plank) {  // plank: height of a plank, in texels
    constexpr int Brown[] = {176, 120, 56};
    // The first row of a plank is a dark seam at 55 percent. Elsewhere grain of -4 to 4 gives 88
    // to 104 percent, and odd planks are 4 lighter. At (0, 1) the grain is 0, so red becomes 176 *
    // 96 / 100 = 168.
    const int grain = (x * 7 + y * 13 + (x * y) % 11) % 9 - 4, light = y % plank == 0 ? 55 : 96 + 2 * grain + (y / plank % 2 ? 4 : 0);
    const auto part = [light](int value) { return u8(std::min(value * light / 100, 255)); };
    return {part(Brown[0]), part(Brown[1]), part(Brown[2]), 255};
}

template <int Side> Square<Side> planks(int plank) {
    Square<Side> out;
    for (int i = 0; i < Side * Side; ++i) out[i] = wood(i % Side, i / Side, plank);
    return out;
}

struct Wood {
    Square<Border> border = planks<Border>(8);
    Square<Face> face = planks<Face>(16);
    bool hasBorder = false, hasFace = false;  // true: read from the disc, not drawn by the program
};

constexpr i32 FirstLevel = 1, FirstPictures = 0;

struct Textures {
    TextureRegion border{}, face{};
    bool isLevelRead = false, hasBorder = false, hasFace = false;
};

Textures findTextures() {
    constexpr u32 Room = 780288;
    Textures found;
    // The level is needed just for the search. Its memory is freed on return, so the result must
    // not point into it.
    const std::unique_ptr<void, void (*)(void*)> room(Arena_Alloc(Room), [](void* block) {
        if (block) PsxSpace_Free(block);
    });
    u32 size = 0;
    auto* const level = room ? static_cast<LevelHeader*>(Bigfile_ReadEntry(FirstLevel, true, room.get(), Room, &size)) : nullptr;
    // A file shorter than the header must not be read as one.
    if (!level || size < sizeof *level) return found;
    found.isLevelRead = true;
    Level_ArrangeHeader({{reinterpret_cast<u8*>(level), size}, PsxSpace_ToConsole(level)}, g_levelPlaces);
    found.hasBorder = Model_FindTexturePage(level, size, ids::Model::WeaponCrate, true, found.border);
    found.hasFace = Model_FindTexturePage(level, size, ids::Model::FruitCrate, false, found.face);
    return found;
}

template <int Side> bool decode(const std::vector<u8>& file, const TextureRegion& region, Square<Side>& out) {
    // The last argument is the length of a row in bytes: 64 for the border, 256 for the face.
    return Vrm_DecodeRegion(file, region, reinterpret_cast<u8*>(out.texels.data()), Side * sizeof(Rgba));
}

void readDisc(Wood& wood) {
    const Textures textures = findTextures();
    const bool isFound = textures.hasBorder || textures.hasFace;
    const auto pictures = isFound ? Bigfile_ReadEntryAlloc(FirstPictures) : std::nullopt;
    // Border and face are independent: if one can't be decoded, it uses the built-in wood while
    // the other may still come from the disc.
    wood.hasBorder = pictures && textures.hasBorder && decode(*pictures, textures.border, wood.border);
    wood.hasFace = pictures && textures.hasFace && decode(*pictures, textures.face, wood.face);
    const char* const reason = pictures ? "texel decode" : isFound ? "texture read" : textures.isLevelRead ? "crate layout" : "level read";
    if (wood.hasBorder)
        ApLog_WriteLine("[AP BOX] wood border read from the disc\n");
    else
        ApLog_Print("[AP BOX] wood border from the disc unavailable (%s); using the built-in border\n", reason);
    if (wood.hasFace)
        ApLog_WriteLine("[AP BOX] face: Quenna crate from the disc, Archipelago logo on top\n");
    else
        ApLog_Print("[AP BOX] crate face from the disc unavailable (%s); using the built-in face\n", reason);
}

// The wood gets a new colour: its brightness selects a place on a ramp with four colours, from dark to light.
using Stop = std::array<int, 3>;
struct Ramp {
    Stop stops[4];
};
constexpr Ramp Plain{{{96, 28, 80}, {165, 58, 130}, {206, 92, 166}, {240, 138, 208}}};
constexpr Stop Tints[Colours - 1] = {{175, 153, 239}, {109, 139, 232}, {0, 238, 238}, {250, 128, 114}};

Ramp rampOf(int colour) {
    if (!colour) return Plain;
    Ramp ramp{};
    for (std::size_t i = 0; i < 3; ++i) {
        const int c = Tints[colour - 1][i];
        ramp.stops[0][i] = c * 40 / 100;
        ramp.stops[1][i] = c * 66 / 100;
        ramp.stops[2][i] = c * 84 / 100;
        // Goes 15 percent of the way to 255, so it can't overflow. For c = 175 the four stops are
        // 70, 115, 147 and 187.
        ramp.stops[3][i] = c + (3825 - 15 * c) / 100;
    }
    return ramp;
}

Rgba between(const Stop& low, const Stop& high, int position, int span) {
    const auto part = [&](std::size_t i) { return u8(low[i] + (high[i] - low[i]) * position / span); };
    return {part(0), part(1), part(2), 255};
}

Rgba recoloured(const Rgba& from, const Ramp& ramp) {
    constexpr int Greyish = 23, Dark = 14233, Light = 41062;
    const auto [least, most] = std::minmax({from.r, from.g, from.b});
    // Transparent and nearly grey texels keep their colour; the ramp is meant for texels with a
    // clear hue.
    if (!from.a || most - least <= Greyish) return from;
    const auto& s = ramp.stops;
    // The weights add up to 256, so this is the brightness times 256, with the fraction cut off.
    const int light = (77 * from.r + 150 * from.g + 29 * from.b) & 0x3FF00;
    if (light < Dark) return between(s[0], s[0], 0, 1);
    if (light > Light) return between(s[3], s[3], 0, 1);
    // Brightness 56 to 160 becomes step 0 to 256, split into parts of 96, 80 and 80. The wood
    // colour (168, 115, 53) has light 31488 and step 164; on the plain ramp that is 68/80 between
    // the second and third stop: (199, 86, 160).
    const int step = (light - 14336) / 104;
    if (light < 24423) return between(s[0], s[1], step, 96);
    return light < 32743 ? between(s[1], s[2], step - 96, 80) : between(s[2], s[3], step - 176, 80);
}

u16 texelOf(const Rgba& colour) {
    constexpr u16 Opaque = 0x8000;  // without this bit black would be transparent
    return colour.a ? u16(colour.r >> 3 | colour.g >> 3 << 5 | colour.b >> 3 << 10 | Opaque) : u16(0);
}

void paintTile(BoxPicture& out, const Wood& wood, int colour) {
    const Ramp ramp = rampOf(colour);
    // Colour 4 goes to column 1, row 1, so its tile starts at (80, 64).
    const int left = colour % Columns * TileWidth, top = colour / Columns * TileHeight;
    const auto put = [&](int x, int y, const Rgba& texel) { out[std::size_t((top + y) * Width + left + x)] = texelOf(texel); };
    for (int i = 0; i < Border * Border; ++i) put(i % Border, i / Border, recoloured(wood.border[i], ramp));
    for (int y = 0; y < Face; ++y)
        for (int x = 0; x < Face; ++x) {
            Rgba plank = recoloured(wood.face[y * Face + x], ramp);
            plank.a = 255;  // transparent texels of the disc's texture would be holes in the crate
            put(Border + x, y, isLetter(x, y) ? Rgba{248, 248, 240, 255} : isOutline(x, y) ? Rgba{32, 24, 40, 255} : plank);
        }
}
}  // namespace

void BoxArt_Paint(BoxPicture& out) {
    const auto wood = std::make_unique<Wood>();
    readDisc(*wood);
    // The border fills 16 of a tile's 64 rows and the sixth place has no tile; those texels stay
    // transparent.
    out.fill(0);
    for (int colour = 0; colour < Colours; ++colour) paintTile(out, *wood, colour);
    ApLog_Print("[AP BOX] box atlas painted: %dx%d, %d colours, %s border, %s face\n", Width, Height, Colours, wood->hasBorder ? "disc wood" : "built-in",
                wood->hasFace ? "disc Quenna crate" : "built-in");
}
