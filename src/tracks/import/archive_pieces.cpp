/*
 * Looks up an archive file by number in three places in turn: the added files, the entries that
 * the patch changed, and the player's disc. A number unknown to all three gives an empty vector,
 * not an error.
 */
#include "tracks/import/archive_pieces.h"

ArchivePieces::ArchivePieces(RetailDisc& retail, ImportScratch& scratch, const PatchedArchive& patched)
    : m_retail(retail), m_scratch(scratch), m_patched(patched) {
    for (const CapturedEntry& entry : patched.changed()) m_changed.emplace(entry.number, entry);
}

std::vector<u8> ArchivePieces::read(u32 number) const {
    if (const auto piece = added.find(number); piece != added.end()) return piece->second;
    // A negative offset means that the scratch file doesn't have the entry. Falling through to the
    // disc would return the unpatched contents.
    if (const auto piece = m_changed.find(number); piece != m_changed.end())
        return piece->second.offset < 0 ? std::vector<u8>() : m_scratch.read(u64(piece->second.offset), piece->second.size);
    const DiscLayout& layout = m_retail.layout;
    if (number >= layout.entries.size()) return {};
    return m_retail.sectors.readData(layout.archive.sector + layout.entries[number].sector, layout.entries[number].size);
}

std::vector<u8> ArchivePieces::readListed(u32 number) const {
    const std::vector<ArchiveSpan>& table = m_patched.table();
    return number < table.size() && table[number].size ? read(number) : std::vector<u8>();
}
