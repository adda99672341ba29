// Makes files with pictures for the video memory. A `TexturePage` collects pictures of 16 colours each.
#pragma once
#include "game/engine/formats/icon_format.h"
#include "payload.h"
#include "picture.h"
#include <string>

class TexturePage {
public:
    // Pages from 16 on are in the lower half of the memory, whose first rows are for palettes.
    explicit TexturePage(int page) : m_page(page), m_shelfY(top()), m_usedHeight(top()) {}

    // An icon's layout ends one texel beyond the picture, a ground texture's layout at the picture's last texel.
    TextureLayout addIcon(const Picture& picture);
    TextureLayout addGround(const Picture& picture);
    // puts the picture's upper left corner at this texel of the page
    TextureLayout addAt(const Picture& picture, int x, int y);
    // lets the layout use a copy of its palette at this place in video memory, and returns the copy for `Vram_File`
    Blob movePalette(TextureLayout& layout, int x, int y) const;
    std::vector<Blob> images() const;  // the page's pictures and palettes, as input for `Vram_File`

private:
    struct Place {
        int x, y;
    };
    Place findPlace(int width, int height);
    u16 palette(const std::vector<u16>& colours);
    TextureLayout store(const Picture& picture, Place at, int edge);

    bool isLow() const { return m_page >= 16; }
    int top() const { return isLow() ? LowTop : 0; }
    int memoryX() const { return m_page % 16 * Size / 4; }
    int paletteTop() const { return Size + (isLow() ? LowTop - LowPaletteRows : 0); }

    static constexpr int Size = 256, PaletteColours = 16, LowTop = 128, LowPaletteRows = 32;
    int m_page, m_shelfX = 0, m_shelfY, m_shelfHeight = 0, m_usedHeight;
    std::vector<u8> m_texels = std::vector<u8>(Size * Size);
    std::vector<std::vector<u16>> m_palettes;
};

Blob Vram_File(const std::vector<Blob>& images);
Blob Vram_Image(int x, int y, int width, int height, const std::vector<u16>& pixels);
