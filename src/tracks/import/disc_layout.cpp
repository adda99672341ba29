/*
 * Turns a raw disc image into a map of its files and a table of its archive's entries.
 * `DiscLayout_Read` gets the root folder from the volume sector, walks the folders from there, and
 * then looks for the archive among the files it found, so the walk must come first. The sectors
 * come from `DiscSectors`, whose one read-ahead buffer is overwritten when a sector outside of it
 * is needed.
 */
#include "tracks/import/disc_layout.h"

#include "core/file_words.h"
#include "core/refusal.h"
#include "platform/plat.h"
#include "tracks/store/package_texts.h"

#include <algorithm>
#include <cstring>

using namespace disc_sector;

static constexpr u32 VolumeSector = 16, RootRecordAt = 156;
static constexpr u32 SectorsAhead = 128;
static constexpr u32 ArchiveHeadBytes = 8;
static constexpr int DeepestFolder = 8;
static constexpr const char *NotRaw = "Disc is not a raw MODE2/2352 image", *NotIso = "Disc directory is not ISO 9660";

DiscSectors::DiscSectors(const std::string& path) : m_file(Plat_OpenLinked(path)) {
    if (!m_file) throw Refusal("Cannot open " + std::string(Path_BaseName(path)));
    std::setvbuf(file(), nullptr, _IONBF, 0);  // unbuffered, since the file is read in large pieces
    const long size = std::fseek(file(), 0, SEEK_END) == 0 ? std::ftell(file()) : 0;
    // If the size can't be found out it becomes 0, and `readData` then refuses every request that
    // isn't empty.
    m_size = u64(std::max(size, 0l));
}

i32 DiscSectors::readAt(u64 offset, u8* out, i32 length) {
    std::clearerr(file());  // an error of an earlier read must not count
    if (std::fseek(file(), long(offset), SEEK_SET) != 0) return -1;
    const std::size_t count = std::fread(out, 1, std::size_t(length), file());
    return std::ferror(file()) ? -1 : i32(count);
}

const u8* DiscSectors::raw(u32 sector) {
    // With m_first = 100 and m_count = 128, sector 227 comes from the buffer, while 228 causes a
    // new read that starts there.
    if (sector < m_first || sector - m_first >= m_count) {
        m_ahead.resize(SectorsAhead * RawBytes);
        const i32 count = readAt(u64(sector) * RawBytes, m_ahead.data(), i32(m_ahead.size()));
        m_first = sector;
        // Only whole sectors count: 5000 bytes give 5000 / 2352 = 2. After a failed read the count
        // is 0, so the result is null and the next call tries again.
        m_count = u32(std::max(count, 0)) / RawBytes;
    }
    return m_count ? m_ahead.data() + (sector - m_first) * RawBytes : nullptr;
}

std::vector<u8> DiscSectors::readData(u32 firstSector, u32 size) {
    Refuse_If(size > m_size, "Cannot read the disc");  // a damaged disc may give any size
    std::vector<u8> data(size);
    for (u32 at = 0; at < size; at += DataBytes) {
        const u8* const sector = raw(firstSector + at / DataBytes);
        Refuse_If(!sector, "Cannot read the disc");
        std::memcpy(data.data() + at, sector + HeaderBytes + SubheaderBytes, std::min(size - at, DataBytes));
    }
    return data;
}

void IsoFolder_ForEach(Bytes folder, const std::function<void(const IsoRecord& record, const std::string& name)>& visit) {
    for (std::size_t at = 0; at < folder.size();) {
        if (folder[at] == 0) {  // no record crosses sectors, so zeros fill the rest of a sector
            at = (at / DataBytes + 1) * DataBytes;
            continue;
        }
        const auto record = Iso9660_ParseDirRecord(folder.subspan(at));
        if (!record) return;
        at += record->bytes;
        // If these two were visited, `walkFolder` would go round in circles until its depth limit
        // refuses the disc.
        const bool isLink = record->name.size() == 1 && (record->name[0] == 0 || record->name[0] == 1);  // the folder's entry for itself or its parent
        // Cuts off the version, so "BIGFILE.BIG;1" becomes "BIGFILE.BIG", as `ArchivePath` needs
        // it. Without a semicolon `find` returns npos, which keeps the whole name.
        if (!isLink) visit(*record, std::string(record->name.substr(0, record->name.find(';'))));
    }
}

bool IsoVolume_FindRoot(const u8* volumeSector, DiscExtent& root) {
    // `root` is filled in before the signature is compared, so its values mean nothing if the
    // result is false.
    root = {wordAt({volumeSector, DataBytes}, RootRecordAt + 2), wordAt({volumeSector, DataBytes}, RootRecordAt + 10)};
    return std::memcmp(volumeSector + 1, "CD001", 5) == 0;
}

// The number of entries is multiplied as u64, since a damaged one could wrap in 32 bits to a small
// size that passes the check in `readArchive`. 3 entries give 3 * 8 + 8 = 32 bytes.
u64 ArchiveTable_Bytes(const u8* firstSector) { return u64(wordAt({firstSector, DataBytes}, 4)) * sizeof(ArchiveSpan) + ArchiveHeadBytes; }

std::vector<ArchiveSpan> ArchiveTable_Decode(Bytes table) {
    // `table` must have at least the 8 bytes of the header, or the unsigned subtraction wraps.
    // Sizes from `ArchiveTable_Bytes` always do.
    std::vector<ArchiveSpan> entries((table.size() - ArchiveHeadBytes) / sizeof(ArchiveSpan));
    if (!entries.empty()) std::memcpy(entries.data(), table.data() + ArchiveHeadBytes, entries.size() * sizeof(ArchiveSpan));
    return entries;
}

static void walkFolder(DiscSectors& disc, DiscLayout& layout, DiscExtent folder, const std::string& path, int depth) {
    // The root has depth 0, so eight levels below it are accepted. The limit also ends the walk on
    // a damaged disc where a folder contains itself.
    Refuse_If(depth > DeepestFolder || folder.size > MostFolderBytes, NotIso);
    const std::vector<u8> data = disc.readData(folder.sector, folder.size);
    IsoFolder_ForEach(data, [&](const IsoRecord& record, const std::string& name) {
        if (record.isFolder)
            walkFolder(disc, layout, record.extent, path + "/" + name, depth + 1);
        else
            layout.files[path + "/" + name] = record.extent;
    });
}

static void readArchive(DiscSectors& disc, DiscLayout& layout) {
    const auto archive = layout.files.find(ArchivePath);
    Refuse_If(archive == layout.files.end(), "Disc has no BIGFILE.BIG");
    layout.archive = archive->second;
    const std::vector<u8> first = disc.readData(layout.archive.sector, DataBytes);
    const u64 size = ArchiveTable_Bytes(first.data());
    // From here on the size fits in u32, as it is at most 4096 * 8 + 8 = 32776.
    Refuse_If(size > MostArchiveEntries * sizeof(ArchiveSpan) + ArchiveHeadBytes || size > layout.archive.size, "Disc BIGFILE table is damaged");
    layout.entries = ArchiveTable_Decode(disc.readData(layout.archive.sector, u32(size)));
}

DiscLayout DiscLayout_Read(DiscSectors& disc) {
    const u8* const volume = disc.raw(VolumeSector);
    DiscExtent root;
    // `volume` points into the read-ahead buffer, so the root's extent is copied out before
    // `walkFolder` reads other sectors.
    Refuse_If(!volume || !IsoVolume_FindRoot(volume + HeaderBytes + SubheaderBytes, root), NotRaw);
    DiscLayout layout;
    walkFolder(disc, layout, root, "", 0);
    readArchive(disc, layout);
    return layout;
}
