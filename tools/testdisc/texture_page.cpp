/*
 * Packs pictures into one page of 256 by 256 texels and turns the page into images for the video
 * memory. Each picture gets a place, is reduced to a palette of at most 15 colours besides entry
 * 0, and is stored as palette indices; the layout returned tells where its texels and palette will
 * be. Texels and palettes gather in the page until `images` exports them, so `images` has to be
 * called after the last picture is added.
 */
#include "texture_page.h"
#include <array>
#include <map>

namespace {
constexpr int PageWidth = 64;  // pixels of the video memory; a pixel holds four texels
int channel(u16 pixel, int which) { return pixel >> (5 * which) & 31; }

struct Tally {
    u16 pixel;
    int count;
};
struct Box {  // a set of colours that one colour of the palette replaces
    std::vector<Tally> colours;
    int widest = 0, spread = 0;

    explicit Box(std::vector<Tally> from) : colours(std::move(from)) {
        for (int which = 0; which < 3; ++which) {
            int low = 31, high = 0;
            for (const Tally& t : colours) low = std::min(low, channel(t.pixel, which)), high = std::max(high, channel(t.pixel, which));
            // A spread of 0 means that the colours don't differ in any channel. On a tie the lower
            // channel wins.
            if (high - low > spread) widest = which, spread = high - low;
        }
    }
    u16 mean() const {
        int sum[3]{}, count = 0;
        for (const Tally& t : colours) {
            count += t.count;
            for (int which = 0; which < 3; ++which) sum[which] += channel(t.pixel, which) * t.count;
        }
        // Adding half the count rounds to the nearest value: three pixels of 10 and one of 13 give
        // (43 + 2) / 4 = 11.
        const auto rounded = [&](int which) { return (sum[which] + count / 2) / count; };
        const int colour = rounded(0) | rounded(1) << 5 | rounded(2) << 10;
        // A mean must not be 0, since that value is kept for entry 0 and also ends the search in
        // `nearest`. Black therefore becomes `SolidPixel`.
        return u16(colour ? colour | (colours.front().pixel & SolidPixel) : SolidPixel);
    }
};

// Splits the set of colours at its median, then always the part whose colours differ most. Returns the mean colours of at most `most` parts.
std::vector<u16> reduceColours(const std::vector<Tally>& all, std::size_t most) {
    std::vector<Box> boxes{Box(all)};
    while (boxes.size() < most) {
        const auto widest = std::max_element(boxes.begin(), boxes.end(), [](const Box& a, const Box& b) { return a.spread < b.spread; });
        if (widest->spread == 0) break;
        // A copy, because the box is overwritten with the first part while the second part is
        // still to be taken from here.
        std::vector<Tally> colours = widest->colours;
        const int which = widest->widest;
        std::stable_sort(colours.begin(), colours.end(), [which](const Tally& a, const Tally& b) { return channel(a.pixel, which) < channel(b.pixel, which); });
        int total = 0, half = 0;
        for (const Tally& t : colours) total += t.count;
        std::size_t cut = 0;
        while (cut + 1 < colours.size() && half < total / 2) half += colours[cut++].count;
        // Neither part may be empty, since `mean` divides by the number of pixels. With counts of
        // 6, 1 and 1 the cut is after the first colour, with 1, 1 and 6 before the last.
        cut = std::clamp<std::size_t>(cut, 1, colours.size() - 1);
        *widest = Box({colours.begin(), colours.begin() + std::ptrdiff_t(cut)});
        boxes.emplace_back(std::vector<Tally>(colours.begin() + std::ptrdiff_t(cut), colours.end()));
    }
    std::vector<u16> out;
    for (const Box& box : boxes) out.push_back(box.mean());
    return out;
}

std::vector<u16> paletteOf(const std::vector<u16>& pixels) {
    std::vector<u16> sorted = pixels;
    // Sorting puts equal pixels side by side, so comparing with the last tally is enough to count
    // them.
    std::sort(sorted.begin(), sorted.end());
    std::vector<Tally> used;
    for (u16 pixel : sorted) {
        if (!pixel) continue;
        if (used.empty() || used.back().pixel != pixel) used.push_back({pixel, 0});
        ++used.back().count;
    }
    std::vector<u16> colours{0};
    if (!used.empty()) {
        const std::vector<u16> few = reduceColours(used, 15);
        colours.insert(colours.end(), few.begin(), few.end());
    }
    // Unused entries become 0, and a picture with no pixel other than 0 gets a palette of zeros.
    colours.resize(16);
    return colours;
}

// Pixel 0 keeps index 0, and no other pixel may get it. The distance is the sum of squared channel
// differences and leaves out the `SolidPixel` bit; on a tie the lower index wins.
u8 nearest(const std::vector<u16>& palette, u16 pixel) {
    if (!pixel) return 0;
    int best = 1, bestDistance = 1 << 30;
    for (int i = 1; i < int(palette.size()) && palette[std::size_t(i)]; ++i) {
        int distance = 0;
        for (int which = 0; which < 3; ++which) {
            const int d = channel(palette[std::size_t(i)], which) - channel(pixel, which);
            distance += d * d;
        }
        if (distance < bestDistance) best = i, bestDistance = distance;
    }
    return u8(best);
}
}  // namespace

TexturePage::Place TexturePage::findPlace(int width, int height) {
    // Pictures stand in rows, and a new row starts below the tallest picture of the last one.
    // Three pictures 100 wide land at x = 0, 100 and again 0. Places used by `addAt` are unknown
    // here, so its caller must keep them apart from these rows.
    if (m_shelfX + width > Size) m_shelfX = 0, m_shelfY += m_shelfHeight, m_shelfHeight = 0;
    if (m_shelfY + height > Size) throw std::runtime_error("texture page " + std::to_string(m_page) + " is full");
    const Place at{m_shelfX, m_shelfY};
    m_shelfX += width;
    m_shelfHeight = std::max(m_shelfHeight, height);
    return at;
}

u16 TexturePage::palette(const std::vector<u16>& colours) {
    auto found = std::find(m_palettes.begin(), m_palettes.end(), colours);
    // New palettes go to the end, since layouts already handed out depend on the index of theirs.
    if (found == m_palettes.end()) found = m_palettes.insert(found, colours);
    const int index = int(found - m_palettes.begin());
    // Four palettes share a row. The low six bits hold the column in steps of 16 pixels, the rest
    // the row: palette 5 of page 17 is at column 5 and row 353, which gives 22597.
    return u16((memoryX() / 16 + index % 4) | (paletteTop() + index / 4) << 6);
}

TextureLayout TexturePage::store(const Picture& picture, Place at, int edge) {
    std::vector<u16> pixels;
    for (const Colour& c : picture.texels) pixels.push_back(Colour_Pixel(c));
    const std::vector<u16> colours = paletteOf(pixels);
    std::map<u16, u8> known;
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x) {
            const u16 pixel = pixels[std::size_t(y * picture.width + x)];
            const auto [found, fresh] = known.try_emplace(pixel);
            if (fresh) found->second = nearest(colours, pixel);
            m_texels[std::size_t((at.y + y) * Size + at.x + x)] = found->second;
        }
    // `images` exports only the rows from `top()` down to this height, so `addAt` must not put a
    // picture above `top()`.
    m_usedHeight = std::max(m_usedHeight, at.y + picture.height);
    // The corners have to fit into a byte. With an `edge` of 0 a picture that ends at 256 would
    // wrap to 0, so it may reach 255 at most.
    const u8 left = u8(at.x), top = u8(at.y), right = u8(at.x + picture.width - edge), bottom = u8(at.y + picture.height - edge);
    return {left, top, palette(colours), right, top, u16(m_page | TexturePageOpaque), left, bottom, right, bottom};
}

TextureLayout TexturePage::addIcon(const Picture& picture) {
    // One texel stays free beside and below an icon, since the icon's layout ends there.
    return store(picture, findPlace(picture.width + 1, picture.height + 1), 0);
}
TextureLayout TexturePage::addGround(const Picture& picture) { return store(picture, findPlace(picture.width, picture.height), 1); }
TextureLayout TexturePage::addAt(const Picture& picture, int x, int y) { return store(picture, {x, y}, 0); }

Blob TexturePage::movePalette(TextureLayout& layout, int x, int y) const {
    // Undoes the sum in `palette` to find the index: 22597 on page 17 gives column 1 and row 1,
    // hence palette 5. This works just once for a layout, as its palette then lies outside the
    // page's own rows.
    const int column = layout.palette % 64 - memoryX() / 16, row = layout.palette / 64 - paletteTop();
    // `x` must be a multiple of 16, or the layout would point to the left of the copy.
    layout.palette = u16(x / 16 | y << 6);
    return Vram_Image(x, y, PaletteColours, 1, m_palettes.at(std::size_t(4 * row + column)));
}

std::vector<Blob> TexturePage::images() const {
    std::vector<u16> texels;
    for (std::size_t i = std::size_t(top()) * Size; i < std::size_t(m_usedHeight) * Size; i += 4)
        texels.push_back(u16(m_texels[i] | m_texels[i + 1] << 4 | m_texels[i + 2] << 8 | m_texels[i + 3] << 12));
    std::vector<u16> palettes;
    for (const std::vector<u16>& one : m_palettes) palettes.insert(palettes.end(), one.begin(), one.end());
    // Rounds up to whole rows, and the rest of the last row is filled with zeros: five palettes
    // take two rows, or 128 pixels.
    const int rows = int(m_palettes.size() + 3) / 4;
    palettes.resize(std::size_t(rows * PageWidth));
    return {Vram_Image(memoryX(), m_page / 16 * Size + top(), PageWidth, m_usedHeight - top(), texels),
            Vram_Image(memoryX(), paletteTop(), PageWidth, rows, palettes)};
}

Blob Vram_Image(int x, int y, int width, int height, const std::vector<u16>& pixels) {
    // An even number of two-byte pixels keeps the pixel data a multiple of four bytes.
    if (pixels.size() != std::size_t(width * height) || pixels.size() % 2) throw std::logic_error("an image of the video memory has a wrong size");
    Blob out;
    Blob_Add(out, VramImage{{}, u16(x), u16(y), u16(width), u16(height)});
    for (u16 pixel : pixels) Blob_Add(out, pixel);
    return out;
}

Blob Vram_File(const std::vector<Blob>& images) {
    Blob out;
    Blob_Add(out, VramImageList);
    for (const Blob& image : images) {
        Blob_Add(out, u32(image.size()));
        Blob_Add(out, image);
    }
    // Each image follows its size in bytes, so a size of 0 marks the end.
    Blob_Add(out, u32(0));
    return out;
}
