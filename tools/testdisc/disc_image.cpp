/*
 * Writes a disc image from a list of files. `layoutOf` first gives each folder one sector and each
 * file a run of sectors, since the folder records must name places before anything is written.
 * `DiscImage_Make` then writes the sectors strictly in that order: volume data, folders, files.
 * Nothing compares the two, so a change to the order or to `sectorCount` must be made on both
 * sides. `DiscImage_SectorOf` repeats the layout and needs the same list of files.
 */
#include "disc_image.h"
#include "sounds.h"
#include <map>
#include <set>

namespace {
// The user data of a raw sector follow 12 bytes of sync pattern, 4 of header and 8 of subheader.
constexpr std::size_t RawBytes = 2352, UserBytes = 2048, UserAt = 24;
constexpr u32 FirstDirectory = 20;

std::string parentOf(const std::string& path) {
    const std::size_t slash = path.rfind('/');
    return slash == std::string::npos ? "" : path.substr(0, slash);
}
std::string nameOf(const std::string& path) { return path.substr(path.rfind('/') + 1); }  // a path without a slash is returned whole, since npos + 1 is 0

struct Layout {
    std::map<std::string, u32> sectors;  // first sector of each folder and file, by path
    std::set<std::string> folders{""};
    u32 total = FirstDirectory;
};
std::size_t sectorBytes(const DiscFile& file) { return file.streamed ? StreamSectorBytes : UserBytes; }
// Rounds up: 2049 plain bytes take two sectors. An empty file takes none and shares its number
// with whatever comes next.
u32 sectorCount(const DiscFile& file) { return u32((file.data.size() + sectorBytes(file) - 1) / sectorBytes(file)); }

Layout layoutOf(const std::vector<DiscFile>& files) {
    Layout out;
    // Adds the folders further up as well, so "A/B/C" brings in "A/B" and "A". The walk ends at
    // the root, which is in the set from the start.
    for (const DiscFile& file : files)
        for (std::string folder = parentOf(file.path); !folder.empty(); folder = parentOf(folder)) out.folders.insert(folder);
    // The empty path sorts first, so the root folder gets sector 20.
    for (const std::string& folder : out.folders) out.sectors[folder] = out.total++;
    for (const DiscFile& file : files) {
        out.sectors[file.path] = out.total;
        out.total += sectorCount(file);
    }
    return out;
}

// The format stores numbers twice, low byte first and then high byte first: 2048 as a `u16`
// becomes 00 08 08 00.
template <class T> void addBothOrders(Blob& out, T value) {
    for (std::size_t i = 0; i < sizeof(T); ++i) out.push_back(u8(value >> 8 * i));
    for (std::size_t i = sizeof(T); i-- > 0;) out.push_back(u8(value >> 8 * i));
}
void addRecord(Blob& out, std::string_view name, u32 sector, u32 size, bool folder) {
    constexpr u8 FolderFlag = 2;
    constexpr std::size_t FixedBytes = 33;
    const std::size_t start = out.size();
    // A record has an even length: a name of 13 characters takes 46 bytes, one of 12 also 46 with
    // a zero at the end. The length must fit one byte, which allows names of up to 221 characters.
    out.insert(out.end(), {u8((FixedBytes + name.size() + 1) & ~std::size_t(1)), 0});
    addBothOrders(out, sector);
    addBothOrders(out, size);
    out.insert(out.end(), {126, 1, 1, 0, 0, 0, 0});  // 1 January 2026 (years count from 1900)
    out.insert(out.end(), {folder ? FolderFlag : u8(0), 0, 0});
    addBothOrders(out, u16(1));
    out.push_back(u8(name.size()));
    out.insert(out.end(), name.begin(), name.end());
    out.resize(start + out[start]);
}

Blob folderSector(const Layout& layout, const std::vector<DiscFile>& files, const std::string& folder) {
    using namespace std::string_view_literals;
    Blob out;
    addRecord(out, "\0"sv, layout.sectors.at(folder), UserBytes, true);
    // The root has itself as parent, because `parentOf` gives the empty path for it.
    addRecord(out, "\1"sv, layout.sectors.at(parentOf(folder)), UserBytes, true);
    // The map is sorted by path, so the names within a folder come out in the sorted order that
    // the format asks for.
    for (const auto& [path, sector] : layout.sectors) {
        if (path.empty() || parentOf(path) != folder) continue;
        if (layout.folders.contains(path)) {
            addRecord(out, nameOf(path), sector, UserBytes, true);
            continue;
        }
        const auto file = std::find_if(files.begin(), files.end(), [&](const DiscFile& f) { return f.path == path; });
        // A streamed file is listed as if its sectors held 2048 bytes each, so that readers get
        // the right number of sectors from the size.
        const u32 size = file->streamed ? u32(sectorCount(*file) * UserBytes) : u32(file->data.size());
        addRecord(out, nameOf(path) + ";1", sector, size, false);
    }
    // The layout reserves a single sector for a folder.
    if (out.size() > UserBytes) throw std::runtime_error("a folder of the disc has too many names");
    out.resize(UserBytes);
    return out;
}

Blob volumeSector(const Layout& layout) {
    using namespace std::string_view_literals;
    Blob out(UserBytes);
    const auto put = [&out](std::size_t at, const auto& data) { std::copy(data.begin(), data.end(), out.begin() + std::ptrdiff_t(at)); };
    const auto number = [](auto value) {
        Blob both;
        addBothOrders(both, value);
        return both;
    };
    put(0, "\1CD001\1"sv);
    put(8, "CONSOLE                         "sv);
    put(40, "TESTDISC                        "sv);
    put(80, number(layout.total));
    put(120, number(u16(1)));  // number of discs in the set; the next line writes this disc's number
    put(124, number(u16(1)));
    put(128, number(u16(UserBytes)));
    Blob root;
    addRecord(root, "\0"sv, layout.sectors.at(""), UserBytes, true);
    // With its name of one byte the record takes exactly the 34 bytes the format has for it here.
    put(156, root);
    out[881] = 1;
    return out;
}

class Writer {
public:
    explicit Writer(SectorForm form) : m_form(form) {}
    // One call makes one sector, and its address comes from the number of calls so far, so no
    // sector may be left out.
    void add(std::span<const u8> data, bool streamed) {
        if (m_form == SectorForm::Cooked) return addCooked(data, streamed);
        const std::size_t start = m_out.size();
        // Addresses are minutes, seconds and frames, 75 to a second, and start two seconds in.
        // Sector 16 is frame 166, written as 00 02 16 with a decimal digit in each half byte.
        const u32 frame = m_sector++ + 150;
        const auto decimal = [](u32 v) { return u8(v / 10 << 4 | v % 10); };
        m_out.push_back(0);
        m_out.insert(m_out.end(), 10, 0xFF);
        m_out.insert(m_out.end(), {0, decimal(frame / 4500), decimal(frame / 75 % 60), decimal(frame % 75), 2});
        // Streamed data bring their own subheader. The bytes after the user data stay zero.
        if (!streamed) m_out.insert(m_out.end(), {0, 0, 8, 0, 0, 0, 8, 0});
        m_out.insert(m_out.end(), data.begin(), data.end());
        m_out.resize(start + RawBytes);
    }
    Blob take() { return std::move(m_out); }

private:
    void addCooked(std::span<const u8> data, bool streamed) {  // in a streamed sector the user data follow the subheader
        constexpr std::size_t HeaderBytes = 8;
        const std::size_t start = m_out.size();
        if (streamed) data = data.subspan(HeaderBytes, UserBytes);
        m_out.insert(m_out.end(), data.begin(), data.end());
        m_out.resize(start + UserBytes);
    }
    SectorForm m_form;
    u32 m_sector = 0;
    Blob m_out;
};
}  // namespace

u32 DiscImage_SectorOf(const std::vector<DiscFile>& files, std::string_view path) { return layoutOf(files).sectors.at(std::string(path)); }

Blob DiscImage_Make(const std::vector<DiscFile>& files, SectorForm form) {
    using namespace std::string_view_literals;
    const Layout layout = layoutOf(files);
    std::map<u32, Blob> special{{VolumeSector, volumeSector(layout)}, {VolumeSector + 1, Blob(8)}};
    // The text is split because C and D are also hex digits and would be read as part of the
    // escape.
    std::ranges::copy("\xFF"
                      "CD001\1"sv,
                      special[VolumeSector + 1].begin());
    for (const std::string& folder : layout.folders) special[layout.sectors.at(folder)] = folderSector(layout, files, folder);

    Writer writer(form);
    // Sectors without an entry, such as those before the volume data, come out of the map empty
    // and are filled with zeros.
    for (u32 sector = 0; sector < FirstDirectory + layout.folders.size(); ++sector) writer.add(special[sector], false);
    for (const DiscFile& file : files)
        for (std::size_t at = 0; at < file.data.size(); at += sectorBytes(file))
            writer.add(std::span(file.data).subspan(at, std::min(sectorBytes(file), file.data.size() - at)), file.streamed);
    return writer.take();
}
