/*
 * Turns the canvas font's dot patterns, and a few button shapes, into two texture pages of
 * letters, one big and one small. The first call of OwnFont_Glyph builds and uploads both; later
 * calls just look up an icon. The icons live in static sheets, so returned pointers stay valid
 * while the program runs.
 */
#include "game/engine/picture/own_font.h"

#include "psx/gpu/draw_splits.h"
#include "psx/gpu/texture_page.h"
#include "renderer/canvas.h"

#include <vector>

namespace {
constexpr int First = ' ', Count = 64, Cell = 16, CellsAcross = 4, PageWidth = 64;
constexpr u8 Rows = CanvasFontRows, Columns = CanvasFontColumns;

// In the game's texts, the characters * @ [ ^ stand for the buttons cross, circle, square and triangle.
constexpr struct {
    char character;
    u8 rows[Rows];
} Buttons[] = {{'*', {17, 10, 4, 10, 17, 0, 0}}, {'@', {14, 17, 17, 17, 14, 0, 0}}, {'[', {31, 17, 17, 17, 31, 0, 0}}, {'^', {4, 10, 10, 17, 31, 0, 0}}};

// Button shapes replace the canvas font's own characters. The highest of a row's Columns bits is
// the leftmost dot.
bool pointOf(u8 character, int column, int row) {
    for (const auto& button : Buttons)
        if (button.character == character) return button.rows[row] >> (Columns - 1 - column) & 1;
    return CanvasFont_Point(character, column, row);
}

class Sheet {  // all letters in one size, in a texture page outside the console's video memory
public:
    // The page is a grid of 4 by 16 cells, each 16 texels wide and high. 'A' is number 33, so its
    // cell starts at left 33 % 4 * 16 = 16 and top 33 / 4 * 16 = 128. Dots that aren't set stay 0,
    // which the console's GPU treats as transparent.
    Sheet(int page, int stretchX, int stretchY) {
        constexpr u16 White = 0xFFFF, DirectTexels = 2 << 7;
        std::vector<u16> texels(std::size_t(PageWidth) * Cell * (Count / CellsAcross));
        for (int i = 0; i < Count; ++i) {
            const int left = i % CellsAcross * Cell, top = i / CellsAcross * Cell, width = Columns * stretchX, height = Rows * stretchY;
            for (int y = 0; y < height; ++y)
                for (int x = 0; x < width; ++x)
                    if (pointOf(u8(First + i), x / stretchX, y / stretchY)) texels[std::size_t((top + y) * PageWidth + left + x)] = White;
            const u8 u0 = u8(left), u1 = u8(left + width), v0 = u8(top), v1 = u8(top + height);
            m_icons[i].layout = {u0, v0, 0, u1, v0, u16(page | TexturePageOpaque | DirectTexels | TexPage::SourceD << 14), u0, v1, u1, v1};
        }
        Gpu_LoadExtraPicture({i16(page * PageWidth), 0, PageWidth, i16(Cell * Count / CellsAcross)}, texels.data());
    }
    // The sheet ends at '_', and a space gets null rather than an empty picture.
    const IconEntry* glyph(u8 character) const { return character > First && character < First + Count ? &m_icons[character - First] : nullptr; }

private:
    IconEntry m_icons[Count] = {};
};
}  // namespace

const IconEntry* OwnFont_Glyph(u8 character, bool big) {
    // These pages and the one in own_tyres.cpp share the same texture source, so their numbers
    // must differ.
    constexpr int BigPage = 2, SmallPage = 3;
    static const Sheet bigLetters(BigPage, 3, 2), smallLetters(SmallPage, 2, 1);
    if (character >= 'a' && character <= 'z') character = u8(character - ('a' - 'A'));
    return (big ? bigLetters : smallLetters).glyph(character);
}
