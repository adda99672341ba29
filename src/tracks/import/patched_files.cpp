/*
 * Compares the files outside of the archive with the player's disc and keeps the changed ones that
 * look like levels. `add` may be called between sectors as folders are read; `take` finds the
 * files that cover a sector through an index by first sector. Comparing and gathering run side by
 * side, and a gathered file reaches the scratch file once it is complete and known to differ.
 */
#include "tracks/import/patched_files.h"

#include "core/refusal.h"
#include "tracks/import/level_shape.h"

#include <algorithm>

using namespace disc_sector;

static constexpr std::size_t MostFiles = 65536, MostAtOnePlace = 4;
static constexpr int MostKeptFiles = 8, PlacesLookedAt = 4;
static constexpr u32 MostKeptBytes = 32 << 20;

void PatchedFiles::add(const std::string& path, DiscExtent extent) {
    Refuse_If(m_files.size() > MostFiles, "Patched disc has too many files");
    const auto [place, isNew] = m_files.try_emplace(path);
    PatchedFile& file = place->second;
    if (isNew) {
        const auto retail = m_pass.retail.layout.files.find(path);
        // Points into the player's disc layout, which must outlive this object.
        if (retail != m_pass.retail.layout.files.end()) file.retail = &retail->second;
        if (extent.size) m_pass.learn(extent.sector);
    }
    file.extent = extent;
    // The index is rebuilt at the next sector, so a folder with many files costs one rebuild.
    m_isIndexed = false;
}

void PatchedFiles::makeIndex() {
    m_index.clear();
    for (auto& [path, file] : m_files) {
        if (path == ArchivePath || !file.extent.size) continue;
        std::vector<PatchedFile*>& here = m_index[file.extent.sector];
        // The pointers stay valid when files are added later, since a `std::map` doesn't move its
        // elements.
        if (here.size() < MostAtOnePlace) here.push_back(&file);
    }
    m_isIndexed = true;
}

void PatchedFiles::take(u32 sector, const u8* raw) {
    if (!m_isIndexed) makeIndex();
    auto place = m_index.upper_bound(sector);
    // Files may overlap, so several starts are tried, nearest first. With starts at 100, 200 and
    // 300, sector 250 looks at 200 and then at 100.
    for (int i = 0; i < PlacesLookedAt && place != m_index.begin(); ++i) {
        --place;
        for (PatchedFile* const file : place->second)
            if (sector - file->extent.sector < DiscExtent_Sectors(file->extent)) takeShare(*file, sector - file->extent.sector, raw);
    }
}

// True: the sector is the same as on the player's disc, apart from its address.
bool PatchedFiles::isRetail(const PatchedFile& file, u32 sector, const u8* raw) const {
    return file.retail && file.retail->size == file.extent.size &&
           m_pass.retail.holds(u64(file.retail->sector) + sector, HeaderBytes, {raw + HeaderBytes, StreamBytes});
}

bool PatchedFiles::mayBeLevel(const PatchedFile& file, const u8* raw) const {
    constexpr u32 SubmodeAt = 18, StreamedBit = 0x20;
    if (file.extent.size < SmallestLevFile || file.extent.size > MostKeptBytes || (raw[SubmodeAt] & StreamedBit)) return false;
    const Bytes data(raw + HeaderBytes + SubheaderBytes, DataBytes);
    const u32 payload = Lev_WordAt(data, 0);
    // The first word is the length of the data after it; the 8 bytes are that word and the one
    // behind the data. The sum is made in 64 bits so that a huge length can't wrap.
    return u64(payload) + 8 <= file.extent.size && Lev_HeaderLooksValid(data, payload);
}

void PatchedFiles::drop(PatchedFile& file) {
    file.isGathering = false;
    file.bytes = {};
    // A file that wasn't stored gives its place back; a stored one keeps counting towards
    // `MostKeptFiles`.
    if (file.offset < 0) --m_keptFiles;
}

void PatchedFiles::gather(PatchedFile& file, u32 sector, const u8* data) {
    if (file.bytes.size() != std::size_t(sector) * DataBytes) return drop(file);
    file.bytes.insert(file.bytes.end(), data, data + std::min<std::size_t>(DataBytes, file.extent.size - file.bytes.size()));
    if (file.bytes.size() < file.extent.size) return;
    if (file.isChanged) file.offset = i64(m_pass.scratch.add(file.bytes));
    drop(file);
}

void PatchedFiles::takeShare(PatchedFile& file, u32 sector, const u8* raw) {
    // Must come before `gather`, which decides at the last sector whether the file is stored.
    if (!file.isChanged) file.isChanged = !isRetail(file, sector, raw);
    if (!file.isGathering) {
        if (sector != 0 || file.offset >= 0 || m_keptFiles == MostKeptFiles || !mayBeLevel(file, raw)) return;
        file.isGathering = true;
        file.bytes.reserve(file.extent.size);
        ++m_keptFiles;
    }
    gather(file, sector, raw + HeaderBytes + SubheaderBytes);
}
