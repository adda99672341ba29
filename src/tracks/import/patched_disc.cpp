/*
 * Cuts the incoming image into raw sectors and finds folders and files while the data goes by. The
 * volume sector gives the root folder, a folder that has been read gives more folders and files,
 * and each sector then goes either to the archive's reader or to that of the other files. What is
 * found too late is noted in `m_pass`; `finish` then returns false, and the next pass starts with
 * the result of `map`.
 */
#include "tracks/import/patched_disc.h"

#include "core/job.h"
#include "core/refusal.h"

#include <algorithm>

using namespace disc_sector;

static constexpr u32 VolumeSector = 16, MostFolderTotal = 8 << 20;
static constexpr std::size_t MostFolders = 4096, LongestPath = 255;

PatchedDisc::PatchedDisc(RetailDisc& retail, ImportScratch& scratch, const DiscMap& known) : m_pass{retail, scratch}, m_folders(known.folders) {
    // Offsets in the scratch file are valid for one pass, so each pass starts with an empty one.
    // The files come before the table, since `addFile` tells the archive where it lies.
    scratch.clear();
    for (const auto& [path, extent] : known.files) addFile(path, extent);
    if (m_archive.isFound() && !known.archiveTable.empty()) m_archive.useTable(known.archiveTable);
}

DiscMap PatchedDisc::map() const {
    DiscMap map = {.folders = m_folders, .files = {}, .archiveTable = {}};
    for (const auto& [path, file] : m_files.all()) map.files[path] = file.extent;
    if (m_archive.isWhole()) map.archiveTable = m_archive.tableBytes();
    return map;
}

bool PatchedDisc::finish() {
    m_archive.finish();
    const bool isRead = std::ranges::all_of(m_folders, [this](const auto& folder) { return m_foldersRead.contains(folder.first); });
    return isRead && m_archive.isWhole() && !m_pass.needsAnother;
}

void PatchedDisc::add(Bytes image) {
    // With raw sectors of 2352 bytes, pieces of 3000 and 2000 bytes work like this: the first
    // gives one sector and leaves 648 bytes, the second completes the next sector with 1704 and
    // leaves 296.
    if (!m_rest.empty()) {
        const std::size_t count = std::min(RawBytes - m_rest.size(), image.size());
        m_rest.insert(m_rest.end(), image.begin(), image.begin() + std::ptrdiff_t(count));
        image = image.subspan(count);
        if (m_rest.size() < RawBytes) return;
        takeSector(m_rest.data());
        m_rest.clear();
    }
    for (; image.size() >= RawBytes; image = image.subspan(RawBytes)) takeSector(image.data());
    m_rest.assign(image.begin(), image.end());
}

void PatchedDisc::takeSector(const u8* raw) {
    constexpr u32 SectorsBetweenChecks = 256;
    const u32 sector = u32(++m_pass.sector);
    if (sector % SectorsBetweenChecks == 0 && Job_IsStopped()) throw Refusal("Cancelled");
    const u8* const data = raw + HeaderBytes + SubheaderBytes;
    Refuse_If(sector >= Limit, "Patched disc is not ISO 9660");  // refuses more sectors than any disc has, since a patch of a few bytes can produce gigabytes
    if (sector == VolumeSector) readVolume(data);
    gatherFolder(sector, data);
    if (m_archive.covers(sector))
        m_archive.take(sector, data);
    else
        m_files.take(sector, raw);
}

void PatchedDisc::readVolume(const u8* data) {
    DiscExtent root;
    Refuse_If(!IsoVolume_FindRoot(data, root), "Patched disc is not ISO 9660");
    addFolder(root, "");
}

void PatchedDisc::addFolder(DiscExtent extent, const std::string& path) {
    Refuse_If(extent.size > MostFolderBytes || m_folders.size() > MostFolders, "Patched disc directory is not ISO 9660");
    // A folder known from an earlier pass doesn't ask for another one, or the passes would not
    // end.
    if (!m_folders.contains(extent.sector)) m_pass.learn(extent.sector);
    m_folders[extent.sector] = {extent.size, path};
}

void PatchedDisc::addFile(const std::string& path, DiscExtent extent) {
    m_files.add(path, extent);
    if (path == ArchivePath) m_archive.place(extent);
}

void PatchedDisc::gatherFolder(u32 sector, const u8* data) {
    // Finds the last folder that begins at or before this sector. With folders at 22 and 30,
    // sector 24 belongs to the one at 22 if that is at least three sectors long.
    auto next = m_folders.upper_bound(sector);
    if (next == m_folders.begin()) return;
    const auto& [first, folder] = *--next;
    if (sector - first >= DiscExtent_Sectors({first, folder.size}) || m_foldersRead.contains(first)) return;

    std::vector<u8>& bytes = m_folderBytes[first];
    if (bytes.size() != std::size_t(sector - first) * DataBytes) return;  // this pass has missed the folder's start, so the next pass reads the folder
    m_folderTotal += DataBytes;
    Refuse_If(m_folderTotal > MostFolderTotal, "Patched disc directory is too large");
    bytes.insert(bytes.end(), data, data + DataBytes);
    if (bytes.size() < folder.size) return;
    bytes.resize(folder.size);
    m_foldersRead.insert(first);
    // The path is copied because a record that points back at this folder would overwrite
    // `folder.path` while it is in use. The folder is already marked as read, so such a loop ends
    // here.
    readFolder(m_folderBytes.extract(first).mapped(), std::string(folder.path));
}

void PatchedDisc::readFolder(Bytes records, const std::string& path) {
    IsoFolder_ForEach(records, [&](const IsoRecord& record, const std::string& name) {
        if (!record.isFolder)
            addFile(path + "/" + name, record.extent);
        else if (path.size() <= LongestPath)
            addFolder(record.extent, path + "/" + name);
    });
}
