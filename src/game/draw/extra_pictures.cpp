/*
 * Builds icons for pictures in the extra video memory and finds the portrait of a racer.
 * Portrait_OfDriver leads to Portrait_Of, which first brings the custom faces up to date and then
 * returns either a loaded face or the character's usual icon.
 */
#include "game/draw/extra_pictures.h"

#include "core/ids/character.h"
#include "game/engine/game_globals.h"
#include "game/world/kart/custom_racers.h"
#include "psx/gpu/draw_splits.h"

#include <cstdio>
#include <cstring>

using namespace ids;

namespace {
// Bits 7 and 8 of a PlayStation texture page word hold the colour depth; 2 means 16-bit colours
// without a palette.
constexpr u16 DirectTexels = 2 << 7;
constexpr i32 PageWidth = 64, PageHeight = 256;  // size of a texture page, in 16-bit texels

u16 pageWord(i32 x, i32 y) { return u16(x / PageWidth | y / PageHeight << 4 | TexturePageOpaque | ExtraPageMark); }

TextureLayout layoutOf(i32 u, i32 v, i32 width, i32 height, u16 palette, u16 page) {
    // Right and bottom still belong to the picture and must fit into a byte: u 192 with width 64
    // ends at 255.
    const u8 left = u8(u), top = u8(v), right = u8(u + width - 1), bottom = u8(v + height - 1);
    return {left, top, palette, right, top, page, left, bottom, right, bottom};
}
}  // namespace

IconEntry ExtraPicture_Icon(const VramRect& rect) {
    IconEntry icon = {};
    icon.layout = layoutOf(rect.x % PageWidth, rect.y % PageHeight, rect.width, rect.height, 0, u16(pageWord(rect.x, rect.y) | DirectTexels));
    return icon;
}

// Custom racers' faces in the extra page: four in a row, eight rows in each of two texture pages. The colours of all faces are at the right edge.
namespace {
constexpr i32 WordsPerFace = RacerFace::Width / 4, WordsPerPlace = 16, RowHeight = 32, ColoursX = 960;

struct Faces {
    u32 generation = 0;  // result of `Racers_Generation` at the last loading; if it has changed, all faces are loaded again
    IconEntry icon[MostRacers];
    bool isLoaded[MostRacers];
} s_faces;

// Slot 37 goes to page 1, column 1, row 1: its pixels begin at x 80, y 32, and its colours at x
// 976, y 9. If an upload fails, the usual portrait stays in use.
bool loadFace(i32 slot, const RacerFace& face) {
    const i32 page = slot >> 5, column = slot & 3, row = slot >> 2 & 7;
    const VramRect pixels = {i16(page * PageWidth + column * WordsPerPlace), i16(row * RowHeight), WordsPerFace, RacerFace::Height};
    const VramRect colours = {i16(ColoursX + column * 16), i16(slot >> 2), 16, 1};
    std::vector<u16> words(face.pixels.size() / 2);
    std::memcpy(words.data(), face.pixels.data(), words.size() * 2);
    if (!Gpu_LoadExtraPicture(pixels, words.data()) || !Gpu_LoadExtraPicture(colours, face.colours)) return false;
    IconEntry& icon = s_faces.icon[slot];
    std::snprintf(icon.name, sizeof icon.name, "racer%d", slot);
    // Four texels share a word, so a place of 16 words is 64 texels wide and column 1 begins at u
    // 64. For slot 37 the palette word is 61 + 9 * 64 = 637.
    icon.layout = layoutOf(column * PageWidth, pixels.y, RacerFace::Width, RacerFace::Height, u16(colours.x >> 4 | colours.y << 6), pageWord(pixels.x, 0));
    return true;
}

void loadFaces() {
    const std::vector<RacerEntry>& table = Racers_Table();
    if (s_faces.generation == Racers_Generation()) return;
    // Noted before loading, so a face that fails is not tried again until the generation changes.
    s_faces.generation = Racers_Generation();
    for (std::size_t slot = 0; slot < MostRacers; ++slot)
        s_faces.isLoaded[slot] = slot < table.size() && !table[slot].face.pixels.empty() && loadFace(i32(slot), table[slot].face);
}
}  // namespace

const IconEntry* Portrait_Of(i32 character, i32 racer) {
    loadFaces();
    if (racer >= 0 && u32(racer) < MostRacers && s_faces.isLoaded[racer]) return &s_faces.icon[racer];
    return Game().iconTable[CharacterTable[std::size_t(character & 15)].portrait];
}

const IconEntry* Portrait_OfDriver(i32 driverId) { return Portrait_Of(Globals().characterIds[driverId & 7], Kart_RacerSlotForDriver(driverId)); }
