/*
 * Draws a track's map icons from its LEV and VRM. The LEV tells where an icon lies in the
 * console's video memory; the VRM's images are copied into a model of that memory, from which
 * `Texture` then reads pixel by pixel. Bad data throws inside and is caught in the functions
 * declared in the header, which return false or no value. Sizes are written after the last pixel,
 * so a part that fails keeps the size 0.
 */
#include "tracks/store/package_icon.h"

#include "core/refusal.h"
#include "game/engine/formats/level_format.h"
#include "tracks/runtime/lev_file.h"
#include "tracks/runtime/vrm_file.h"
#include "tracks/store/package_files.h"
#include "tracks/store/package_store.h"

static constexpr u32 MostIcons = 4096;

std::optional<TextureLayout> Lev_FindIcon(Bytes file, i32 id) {
    return Refusal_Catch(nullptr, [&]() -> std::optional<TextureLayout> {
        const char* const refusal = "no icons";
        const LevPayload lev = LevPointerMap_Parse(file);
        const u64 header = LevPointerMap_ResolveTable(lev, offsetof(LevelHeader, icons), 1, 2 * sizeof(u32), refusal);
        const u32 count = lev.get<u32>(header);
        // The count comes from the file, so it is bounded before it sets the size of the table and
        // the length of the search.
        Refuse_If(count < 1 || count > MostIcons, refusal);
        const u64 entries = LevPointerMap_ResolveTable(lev, header + offsetof(IconHeader, entries), count, sizeof(IconEntry), refusal);
        // If an id occurs twice, the first entry wins.
        for (u64 at = entries; at < entries + count * sizeof(IconEntry); at += sizeof(IconEntry))
            if (const IconEntry icon = lev.get<IconEntry>(at); icon.id == id) return icon.layout;
        return std::nullopt;
    });
}

static VideoMemory loadTextures(Bytes vrm) {
    // Starts as zeros, and words that no image covers stay 0.
    VideoMemory vram(VramWidth * VramHeight);
    for (const VrmImage& image : VrmFile_Images(vrm)) {
        const std::size_t rowBytes = image.place.width * sizeof(u16);
        // Rows follow each other directly in the image but lie `VramWidth` words apart in memory,
        // so they are copied one at a time.
        for (u32 row = 0; row < image.place.height; ++row)
            std::memcpy(&vram[(image.place.y + row) * VramWidth + image.place.x], image.pixels.data() + row * rowBytes, rowBytes);
    }
    return vram;
}

namespace {

enum class Colours { Palette16, Palette256, Direct, None };

class Texture {
public:
    // Bits 0 to 3 of `page` give the column in steps of 64, bit 4 the row in steps of 256, bits 7
    // and 8 the kind of colours. A page of 0x9A thus starts at column 640, row 256, and has a
    // palette of 256 colours.
    Texture(const VideoMemory& vram, const TextureLayout& layout)
        : m_vram(vram), m_x((layout.page & 15) * 64u), m_y((layout.page >> 4 & 1) * 256u), m_palette((layout.palette & 0x7FFFu) * 16),
          m_colours(static_cast<Colours>(layout.page >> 7 & 3)) {
        // The low 6 bits of `palette` count columns in steps of 16. 48 * 16 + 256 = 1024 just
        // reaches the end of a row of video memory; a higher start would run past it.
        static constexpr u32 LastWidePalette = 48;
        Refuse_If(m_colours == Colours::None, "no such colours");
        Refuse_If(m_colours != Colours::Palette16 && (layout.palette & 0x3F) > LastWidePalette, "palette outside the memory");
    }
    // A word holds four pixels of 4 bits or two of 8 bits, the leftmost in the lowest bits. With
    // 16 colours, u = 6 reads word 1, shifted by 8.
    u16 at(u32 u, u32 v) const {
        switch (m_colours) {
        case Colours::Palette16: return m_vram[m_palette + (word(u / 4, v) >> u % 4 * 4 & 15)];
        case Colours::Palette256: return m_vram[m_palette + (word(u / 2, v) >> u % 2 * 8 & 255)];
        default: return word(u, v);
        }
    }

private:
    u16 word(u32 column, u32 row) const {
        // An icon may start inside the memory and still run out of it: page column 960 plus 100
        // direct pixels is 1060, beyond the width of 1024.
        Refuse_If(m_x + column >= VramWidth || m_y + row >= VramHeight, "icon outside the memory");
        return m_vram[(m_y + row) * VramWidth + m_x + column];
    }
    const VideoMemory& m_vram;
    u32 m_x, m_y, m_palette;
    Colours m_colours;
};

}  // namespace

bool IconPicture_DecodeIcon(const VideoMemory& vram, const TextureLayout& icon, IconPicture& picture, i32 firstRow, i32& width, i32& height) {
    // Takes the icon as an upright rectangle whose right and bottom edges are excluded; mirrored
    // or empty ones give less than 1 and are refused.
    const i32 columns = icon.u1 - icon.u0, rows = icon.v2 - icon.v0;
    if (columns < 1 || columns > IconPicture::Size || rows < 1 || firstRow + rows > IconPicture::Size) return false;
    return Refusal_Catch(nullptr, [&] {
        const Texture texture(vram, icon);
        for (i32 row = 0; row < rows; ++row)
            for (i32 column = 0; column < columns; ++column)
                picture.pixels[firstRow + row][column] = texture.at(static_cast<u32>(icon.u0 + column), static_cast<u32>(icon.v0 + row));
        width = columns;
        height = rows;
        return true;
    });
}

bool IconPicture_ReadOne(Bytes vrm, const TextureLayout& icon, IconPicture& picture) {
    picture = {};
    return Refusal_Catch(nullptr, [&] { return IconPicture_DecodeIcon(loadTextures(vrm), icon, picture, 0, picture.width1, picture.height1); });
}

bool IconPicture_Compose(Bytes lev, Bytes vrm, IconPicture& picture) {
    picture = {};
    return Refusal_Catch(nullptr, [&] {
        const auto upper = Lev_FindIcon(lev, UpperMapIcon), lower = Lev_FindIcon(lev, LowerMapIcon);
        if (!upper || !lower) return false;
        const VideoMemory vram = loadTextures(vrm);
        // Equal entries mean a single icon, which is drawn as the lower part alone. `height1` is
        // then 0, as it also is when the upper part can't be read, so the lower part starts at row
        // 0. After an upper part of 40 rows it starts at row 40.
        const bool isOne = std::memcmp(&*upper, &*lower, sizeof *upper) == 0;
        if (!isOne) IconPicture_DecodeIcon(vram, *upper, picture, 0, picture.width1, picture.height1);
        return IconPicture_DecodeIcon(vram, *lower, picture, picture.height1, picture.width2, picture.height2);
    });
}

bool InstalledPackage_ReadIconPicture(const std::string& assets, const std::string& pin, IconPicture& picture) {
    return Refusal_Catch(nullptr, [&] {
        const std::string folder = PackageStore_PackageFolder(assets, pin);
        const CustomPackageManifest manifest = PackageFile_ReadManifest(folder, pin);
        const auto read = [&](const char* role, u64 most) { return PackageFile_ReadBounded(folder, manifest.file(role)->path, most); };
        return IconPicture_Compose(read("lev", MostLevBytes), read("vrm", MostVrmBytes), picture);
    });
}
