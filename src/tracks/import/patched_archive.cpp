/*
 * Takes the archive's sectors in disc order and finds the entries whose data differ from the
 * player's disc. `take` first gathers the list of entries, then opens an entry at its first
 * sector, compares it sector by sector and, if it differs, stores it in the scratch file when it
 * is complete. An entry whose start went by too early asks for another pass through the shared
 * `StreamPass`. `finish` must follow the last sector.
 */
#include "tracks/import/patched_archive.h"

#include "core/refusal.h"

#include <algorithm>
#include <cstring>

using namespace disc_sector;

static constexpr u32 MostKeptBytes = 16 << 20;
static constexpr std::size_t MostOpen = 8;

// `sector` can be a sum of numbers read from a disc, so it is checked before it is narrowed to 32
// bits. A sector that can't be had counts as different.
bool RetailDisc::holds(u64 sector, u32 offset, Bytes bytes) {
    const u8* const raw = sector < Limit ? sectors.raw(u32(sector)) : nullptr;
    return raw && std::memcmp(raw + offset, bytes.data(), bytes.size()) == 0;
}

void PatchedArchive::place(DiscExtent file) {
    if (m_isFound) return;
    m_file = file;
    m_isFound = true;
}

void PatchedArchive::useTable(std::vector<u8> bytes) {
    m_tableBytes = std::move(bytes);
    m_table = ArchiveTable_Decode(m_tableBytes);
    m_order.clear();
    for (u32 i = 0; i < m_table.size(); ++i)
        if (m_table[i].size) m_order.push_back(i);
    const auto sectorOf = [this](u32 number) { return m_table[number].sector; };
    // `beginEntries` walks this list once without going back, so it must be sorted by start.
    std::ranges::stable_sort(m_order, {}, sectorOf);
    m_hasTable = true;
    if (!m_order.empty()) m_pass.learn(u64(m_file.sector) + sectorOf(m_order[0]));
}

void PatchedArchive::gatherTable(u32 sector, const u8* data) {
    if (sector == 0) {
        const u64 size = ArchiveTable_Bytes(data);
        Refuse_If(size > MostArchiveEntries * sizeof(ArchiveSpan) + 8 || size > m_file.size, "Patched BIGFILE table is damaged");
        m_tableBytes.clear();
    } else if (m_tableBytes.size() != std::size_t(sector) * DataBytes)
        return;  // this pass has missed the start of the archive's table, so the next pass reads the table
    // The size stands at the table's start, so later sectors take it from the bytes gathered
    // first. With 2048 data bytes per sector, a table of 5000 bytes arrives as 2048, 2048 and 904.
    const u64 size = ArchiveTable_Bytes(sector ? m_tableBytes.data() : data);
    m_tableBytes.insert(m_tableBytes.end(), data, data + std::min<u64>(size - m_tableBytes.size(), DataBytes));
    if (m_tableBytes.size() == size) useTable(std::move(m_tableBytes));
}

void PatchedArchive::beginEntries(u32 sector) {
    for (; m_next < m_order.size(); ++m_next) {
        const u32 number = m_order[m_next];
        const ArchiveSpan& entry = m_table[number];
        if (entry.sector > sector) return;
        if (entry.sector < sector) {
            m_pass.needsAnother = true;
            continue;
        }
        Refuse_If(m_open.size() == MostOpen, "Patched BIGFILE has too many overlapping entries");
        Capture& capture = m_open.emplace_back(Capture{number, entry, {}, entry.size <= MostKeptBytes, false});
        if (capture.isKept) capture.bytes.reserve(entry.size);
    }
}

bool PatchedArchive::isRetail(const Capture& capture, u32 sector, Bytes share) const {
    const DiscLayout& retail = m_pass.retail.layout;
    // Compared by number, wherever the entry lies, so one that has merely moved doesn't count as
    // changed.
    if (capture.number >= retail.entries.size() || retail.entries[capture.number].size != capture.entry.size) return false;
    const u64 place = u64(retail.archive.sector) + retail.entries[capture.number].sector + sector;
    return m_pass.retail.holds(place, HeaderBytes + SubheaderBytes, share);
}

void PatchedArchive::keep(const Capture& capture) {
    const i64 offset = capture.isKept && capture.bytes.size() == capture.entry.size ? i64(m_pass.scratch.add(capture.bytes)) : -1;
    m_changed.push_back({capture.number, capture.entry.size, offset});
}

void PatchedArchive::takeShare(Capture& capture, u32 sector, const u8* data) {
    // the entry's last sector is filled up with other bytes
    const Bytes share(data, std::min(capture.entry.size - sector * DataBytes, DataBytes));
    // Bytes are collected before a difference is known, since the first one may come in a later
    // sector.
    if (capture.isKept) capture.bytes.insert(capture.bytes.end(), share.begin(), share.end());
    if (!capture.isChanged) capture.isChanged = !isRetail(capture, sector, share);
}

void PatchedArchive::take(u32 sector, const u8* data) {
    const u32 here = sector - m_file.sector;
    if (!m_hasTable) gatherTable(here, data);
    if (!m_hasTable) return;
    beginEntries(here);
    for (Capture& capture : m_open) takeShare(capture, here - capture.entry.sector, data);
    // With 2048 data bytes per sector, an entry of 5000 bytes is done two sectors after its first.
    // Removing it then keeps the subtraction in `takeShare` from wrapping.
    const auto isDone = [here](const Capture& capture) { return here - capture.entry.sector + 1 == DiscExtent_Sectors({0, capture.entry.size}); };
    for (const Capture& capture : m_open)
        if (isDone(capture) && capture.isChanged) keep(capture);
    std::erase_if(m_open, isDone);
}

// These entries are incomplete, so they are recorded as changed with offset -1, even if no
// difference was seen.
void PatchedArchive::finish() {
    for (const Capture& capture : m_open) keep(capture);  // the archive or the disc has ended within these entries
    m_open.clear();
}
