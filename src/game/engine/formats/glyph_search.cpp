/*
 * Finds out which icons of a driver pack draw which characters by comparing pictures. The shared
 * textures are laid out as in video memory, each icon of a large enough group is reduced to a
 * small normalised shape, and `findRow` slides the program's own letters and digits along these
 * shapes. `Glyphs_Find` then hands the groups that can be read to the three fonts, by size or by
 * their usual number. A font without a match is left with `None` for each character.
 */
#include "game/engine/formats/glyph_search.h"

#include "core/ids/icon.h"
#include "renderer/canvas.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <optional>

namespace {
constexpr char FirstCharacter = '!', LastCharacter = '~';
// `readFont` cuts this after 26 characters, so the letters must stay in front of the digits. Its
// length is also the least number of icons that a group needs.
constexpr std::string_view Telling = "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";

constexpr GlyphTable inOrder() {  // the printable characters in order, as on the test disc
    GlyphTable table{};
    for (int font = 0; font < GlyphTable::Fonts; ++font) table.group[font] = ids::IconGroup::FontBig + font;
    // With '!' as icon 0, '0' becomes icon 15, 'A' icon 32 and '~' icon 93.
    for (auto& font : table.icon)
        for (int c = 0; c < 128; ++c) font[c] = c >= FirstCharacter && c <= LastCharacter ? u8(c - FirstCharacter) : GlyphTable::None;
    return table;
}

class VideoMemory {
public:
    explicit VideoMemory(std::span<const u8> file) : m_texels(std::size_t(Width) * Height) {
        u32 first = 0, size = 0;
        if (file.size() >= 4) std::memcpy(&first, file.data(), 4);
        if (first != VramImageList) load(file);
        // In a list each image follows a word with its length. A length of 0 or one that runs past
        // the file ends the list; images loaded before that remain.
        for (std::size_t at = 4; first == VramImageList && at + 4 <= file.size(); at += size) {
            std::memcpy(&size, file.data() + at, 4);
            at += 4;
            if (!size || size > file.size() - at) break;
            load(file.subspan(at, size));
        }
    }
    i32 brightness(const TextureLayout& layout, int u, int v) const {  // sum of red, green and blue: 0 to 93
        const u16 colour = Texture_ColourAt(layout, u, v, [this](i32 x, i32 y) { return texel(x, y); });
        return (colour & 31) + (colour >> 5 & 31) + (colour >> 10 & 31);
    }

private:
    static constexpr int Width = 1024, Height = 512;
    // Coordinates wrap at the edges, so x = 1030 reads column 6 and not a texel behind the row.
    u16 texel(int x, int y) const { return m_texels[std::size_t(y % Height * Width + x % Width)]; }
    void load(std::span<const u8> image) {
        VramImage head;
        if (image.size() < sizeof head) return;
        std::memcpy(&head, image.data(), sizeof head);
        // An image that crosses the edge or is cut short is dropped whole, since the rows below
        // are copied without further tests.
        if (head.x + head.width > Width || head.y + head.height > Height || image.size() < sizeof head + 2u * head.width * head.height) return;
        for (int y = 0; y < head.height; ++y)
            std::memcpy(&m_texels[std::size_t((head.y + y) * Width + head.x)], image.data() + sizeof head + 2u * std::size_t(y) * head.width, 2u * head.width);
    }
    std::vector<u16> m_texels;
};

// Shape of a letter: which parts of its cell are lit

constexpr int Across = 10, Down = 14;
using Shape = std::array<float, std::size_t(Across* Down)>;

void normalise(Shape& shape) {  // afterwards `likeness` is usually 1 for equal shapes, and less for others
    float mean = 0, size = 0;
    for (const float v : shape) mean += v / float(shape.size());
    for (float& v : shape) v -= mean, size += v * v;
    // The lower limit avoids a division by 0. A cell that is lit everywhere has no contrast, so it
    // ends up near 0 throughout and resembles nothing.
    for (float& v : shape) v /= std::sqrt(std::max(size, 1e-6f));
}
float likeness(const Shape& a, const Shape& b) {
    float sum = 0;
    for (std::size_t i = 0; i < a.size(); ++i) sum += a[i] * b[i];
    return sum;
}

// Stretches the lit part of the cell, so that margins and size don't count.
template <class Light> Shape shapeOf(int width, int height, Light&& light) {
    int left = width, right = -1, top = height, bottom = -1;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            if (light(x, y)) left = std::min(left, x), right = std::max(right, x), top = std::min(top, y), bottom = std::max(bottom, y);
    Shape shape{};
    // With nothing lit there is no box to stretch. The zeros give a likeness of 0 to every shape.
    if (right < 0) return shape;
    // Samples the middle of each target cell. A lit box 5 points wide is read at 0 for the first
    // of 10 columns and at 4 for the last, so samples stay inside the box.
    for (int y = 0; y < Down; ++y)
        for (int x = 0; x < Across; ++x)
            shape[std::size_t(y * Across + x)] =
                light(left + (2 * x + 1) * (right + 1 - left) / (2 * Across), top + (2 * y + 1) * (bottom + 1 - top) / (2 * Down)) ? 1.f : 0.f;
    normalise(shape);
    return shape;
}

Shape ownShape(char character) {
    return shapeOf(CanvasFontColumns, CanvasFontRows, [=](int x, int y) { return CanvasFont_Point(u8(character), x, y); });
}

Shape shapeOfIcon(const VideoMemory& memory, const TextureLayout& icon) {
    const int width = std::max(icon.u1 - icon.u0, 0), height = std::max(icon.v2 - icon.v0, 0);
    // Points count as lit above half of the icon's own brightest point: with 93 that is from 47
    // on. Starting at 1 leaves a black icon without lit points.
    i32 brightest = 1;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) brightest = std::max(brightest, memory.brightness(icon, icon.u0 + x, icon.v0 + y));
    return shapeOf(width, height, [&](int x, int y) { return 2 * memory.brightness(icon, icon.u0 + x, icon.v0 + y) > brightest; });
}

struct Letters {       // a group of icons
    i32 id, size = 0;  // size: of all icons together, in points
    std::vector<Shape> shapes = {};
};

std::vector<Letters> readGroups(const LevelData& pack, const VideoMemory& memory) {
    const auto* const address = pack.at<ConsolePtr<IconHeader>>(0);
    const IconHeader* const header = address ? pack.find(*address) : nullptr;
    const ConsolePtr<IconGroup>* const groups = header ? pack.find(header->groups, header->groupCount) : nullptr;
    std::vector<Letters> all;
    for (u32 i = 0; groups && i < header->groupCount; ++i) {
        const IconGroup* const group = pack.find(groups[i]);
        const u32 count = group ? u32(std::abs(group->count)) : 0;
        if (count < Telling.size()) continue;
        Letters& letters = all.emplace_back(Letters{group->id});
        // A negative count marks a group that holds the table of icons itself; `IconGate_Pass`
        // sets that sign, so it has to run before.
        const auto* const icons = group->count < 0 ? reinterpret_cast<const ConsolePtr<IconEntry>*>(&group->icons) : pack.find(group->icons, count);
        for (u32 icon = 0; icons && icon < count; ++icon) {
            const IconEntry* const entry = pack.find(icons[icon]);
            // An icon that can't be found still gets an empty shape, because a shape's place in
            // the list is the icon's number.
            letters.shapes.push_back(entry ? shapeOfIcon(memory, entry->layout) : Shape{});
            if (entry) letters.size += (entry->layout.u1 - entry->layout.u0) * (entry->layout.v2 - entry->layout.v0);
        }
    }
    return all;
}

// Number of the icon with which the characters begin; none: on average, no row of icons looks like the program's own characters and clearly less like others.
std::optional<u8> findRow(const std::vector<Shape>& icons, std::string_view characters) {
    constexpr float Alike = 0.5f, Better = 0.2f;
    std::vector<Shape> own;
    for (const char c : characters) own.push_back(ownShape(c));
    std::optional<u8> found;
    float best = Alike;
    // The limit of `None` keeps every icon number of a row at 254 or below, so that none is
    // mistaken for a missing letter.
    for (std::size_t start = 0; start + own.size() <= std::min<std::size_t>(icons.size(), GlyphTable::None); ++start) {
        float same = 0, others = 0;
        // Compares every character with every icon of the row. Pairs in matching places go to
        // `same`, the others show how alike the shapes are anyway: 26 against 650 pairs for the
        // letters. Averages of 0.8 and 0.7 fail, 0.8 and 0.5 pass.
        for (std::size_t i = 0; i < own.size(); ++i)
            for (std::size_t j = 0; j < own.size(); ++j) (i == j ? same : others) += likeness(own[i], icons[start + j]);
        same /= float(own.size()), others /= float(own.size() * (own.size() - 1));
        if (same > best && same - others >= Better) best = same, found = u8(start);
    }
    return found;
}

// Finds the letters and digits of a font, which lie in two rows of the group. Signs are known only if the whole font has its usual order.
bool readFont(const Letters& letters, u8 (&icon)[128]) {
    const auto first = findRow(letters.shapes, Telling.substr(0, 26)), digits = findRow(letters.shapes, Telling.substr(26));
    if (!first || !digits) return false;
    // Letters at 32 and digits at 15 mean the usual order, so the caller's table stays as it is,
    // signs included. Otherwise it is cleared and just the 36 known characters are set.
    if (*first == 'A' - FirstCharacter && *digits == '0' - FirstCharacter) return true;
    std::ranges::fill(icon, GlyphTable::None);
    for (int i = 0; i < 26; ++i) icon['A' + i] = u8(*first + i);
    for (int i = 0; i < 10; ++i) icon['0' + i] = u8(*digits + i);
    return true;
}
}  // namespace

GlyphTable g_glyphs = inOrder();

GlyphTable Glyphs_Find(const LevelData& pack, std::span<const u8> pictures) {
    // Indexed by place after sorting from small to large: the smallest group becomes font 1, the
    // next font 2 and the largest font 0.
    constexpr int BySize[GlyphTable::Fonts] = {1, 2, 0};  // the small font, that of the credits, the big one
    GlyphTable table = inOrder();
    std::vector<Letters> groups = readGroups(pack, VideoMemory(pictures));
    // A trial run: the icons go into a scratch table, and just the question whether the group can
    // be read matters here.
    std::erase_if(groups, [](const Letters& letters) {
        u8 icon[128];
        return !readFont(letters, icon);
    });
    const bool isWhole = groups.size() == GlyphTable::Fonts;  // otherwise a font counts only under its usual number
    std::ranges::sort(groups, {}, &Letters::size);
    for (int place = 0; place < GlyphTable::Fonts; ++place) {
        const int font = BySize[place];
        const auto usual = std::ranges::find(groups, table.group[font], &Letters::id);
        // Sizes tell the fonts apart only if exactly three groups are left. With two, for example,
        // the places would shift, so the group's id decides.
        const auto found = isWhole ? groups.begin() + place : usual;
        if (found == groups.end() || !readFont(*found, table.icon[font])) {
            // The table began with the usual order, which would draw wrong icons here, so it must
            // be cleared.
            std::ranges::fill(table.icon[font], GlyphTable::None);
            continue;
        }
        table.group[font] = found->id;
    }
    return table;
}

std::vector<std::string> Glyphs_Describe(const GlyphTable& table) {
    constexpr const char* Names[] = {"big", "small", "of the credits"};
    std::vector<std::string> lines;
    // Testing 'A' is enough, as `Glyphs_Find` sets all letters of a font or none.
    for (int font = 0; font < GlyphTable::Fonts; ++font)
        if (table.icon[font]['A'] == GlyphTable::None)
            lines.push_back(std::string("font ") + Names[font] + ": its letters are not understood, the program's own are used");
    return lines;
}
