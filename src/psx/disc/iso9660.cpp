/*
 * Turns a path into the position of a file or folder on the disc. `Iso9660_ReadRoot` has to
 * succeed first, since it fills in `disc.root`, where the search begins; the search then goes down
 * one folder for each name and scans that folder's records sector by sector. Places that were
 * found are kept in `disc.known`, while a failed search is repeated at the next call.
 */
#include "psx/disc/iso9660.h"

#include "core/file_words.h"
#include "core/text.h"

#include <algorithm>
#include <array>
#include <cstring>

static constexpr u32 DescriptorSector = 16, VolumeNameAt = 40, RootRecordAt = 156;
static constexpr u32 LeastRecordBytes = 34, NameAt = 33;
static constexpr u32 MostFolderSectors = 512;  // 1 MiB; the rest of a longer folder isn't searched

std::optional<IsoRecord> Iso9660_ParseDirRecord(Bytes entries) {
    if (entries.size() < LeastRecordBytes || entries[0] < LeastRecordBytes || entries[0] > entries.size()) return {};
    const u8 nameBytes = entries[32];
    // 33 fixed bytes come before the name, so the shortest record, with 34 bytes, has room for a
    // name of one byte.
    if (nameBytes > entries[0] - NameAt) return {};
    const std::string_view name(reinterpret_cast<const char*>(entries.data()) + NameAt, nameBytes);
    // ISO 9660 stores these numbers in both byte orders, and the little-endian copies begin at 2
    // and 10. The name is a view into `entries` and lives no longer than that buffer.
    return IsoRecord{{wordAt(entries, 2), wordAt(entries, 10)}, (entries[25] & 2) != 0, name, entries[0]};
}

bool Iso9660_NameMatches(std::string_view a, std::string_view b) {
    for (std::string_view* name : {&a, &b})
        if (name->ends_with(";1")) name->remove_suffix(2);
    return Str_EqualsNoCase(a, b);
}

bool Iso9660_ReadRoot(DiscImage& disc) {
    std::array<u8, disc_sector::DataBytes> data;
    if (!Disc_ReadUserData(DescriptorSector, data.data(), disc)) return false;
    static constexpr u8 Start[] = {1, 'C', 'D', '0', '0', '1', 1};
    if (std::memcmp(data.data(), Start, sizeof Start) != 0) return false;
    disc.isTestDisc = Text_Of(data).substr(VolumeNameAt).starts_with("TESTDISC ");
    const auto root = Iso9660_ParseDirRecord(Bytes(data).subspan(RootRecordAt));
    if (root) disc.root = root->extent;
    return root.has_value();
}

// The name in the result points into `data`. A damaged record ends the search, since the start of the next record is unknown.
static std::optional<IsoRecord> findInFolder(DiscExtent folder, std::string_view name, const DiscImage& disc, u8* data) {
    const u32 sectors = std::min(DiscExtent_Sectors(folder), MostFolderSectors);
    for (u32 i = 0; i < sectors; ++i) {
        if (!Disc_ReadFileSectors(folder, i, 1, data, disc)) return {};
        // Records don't cross sector borders. A length of 0 means that the rest of the sector is
        // unused, so the search goes on in the next one.
        for (Bytes entries(data, disc_sector::DataBytes); !entries.empty() && entries[0];) {
            const auto record = Iso9660_ParseDirRecord(entries);
            if (!record) return {};
            if (Iso9660_NameMatches(record->name, name)) return record;
            entries = entries.subspan(record->bytes);
        }
    }
    return {};
}

static std::optional<DiscExtent> findPath(std::string_view path, const DiscImage& disc) {
    static constexpr std::string_view Separators = "/\\";
    u8 data[disc_sector::DataBytes];
    IsoRecord here{disc.root, true, {}, 0};
    path.remove_prefix(std::min(path.find_first_not_of(Separators), path.size()));
    if (path.empty()) return {};
    while (!path.empty()) {
        const std::string_view name = path.substr(0, path.find_first_of(Separators));
        // Takes off the name and one separator. After the last name there is no separator, hence
        // the `min`.
        path.remove_prefix(std::min(name.size() + 1, path.size()));
        const auto found = here.isFolder ? findInFolder(here.extent, name, disc, data) : std::nullopt;
        if (!found) return {};
        // The next search overwrites `data`, to which `here.name` points, so only the extent and
        // `isFolder` may be used from here on.
        here = *found;
    }
    return here.extent;
}

std::optional<DiscExtent> Iso9660_FindPath(std::string_view path, const DiscImage& disc) {
    if (!disc) return {};
    if (const auto known = disc.known->places.find(path); known != disc.known->places.end()) return known->second;
    const auto found = findPath(path, disc);
    // `disc` is const, but the map behind its pointer can still grow. No lock guards it, so one
    // image must not be searched by two threads at once.
    if (found) disc.known->places.emplace(path, *found);
    return found;
}
