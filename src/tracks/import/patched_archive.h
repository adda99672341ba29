// The archive of a patched disc, read as a stream, and its changed entries.
#pragma once
#include "tracks/import/disc_layout.h"
#include "tracks/import/import_scratch.h"

struct RetailDisc {  // the player's own disc: the patch is applied to it, and the result is compared with it
    DiscSectors sectors;
    DiscLayout layout = {};

    bool holds(u64 sector, u32 offset, Bytes bytes);  // true: the raw sector has these bytes at `offset`
};

struct StreamPass {  // one pass over the patched disc, whose sectors arrive in order; shared by the readers of its archive and of its other files
    RetailDisc& retail;
    ImportScratch& scratch;
    i64 sector = -1;  // sector that is being read; -1 before the first
    bool needsAnother = false;

    // call when something that has to be read turns out to begin at sector `place`: if this pass has already reached that sector, another pass is needed
    void learn(u64 place) { needsAnother |= sector >= i64(place); }
};

struct CapturedEntry {  // an entry of the archive that the patch changed
    u32 number, size;
    i64 offset;  // in the scratch file; -1: not kept, since the entry is too large or incomplete
};

class PatchedArchive {
public:
    explicit PatchedArchive(StreamPass& pass) : m_pass(pass) {}
    void place(DiscExtent file);            // notes where the archive lies on the disc; only the first call counts
    void useTable(std::vector<u8> table);   // table: the archive's whole list of entries, read in this pass or an earlier one
    void take(u32 sector, const u8* data);  // sector: counted from the disc's start
    void finish();

    bool isFound() const { return m_isFound; }
    bool isWhole() const { return m_isFound && m_hasTable; }  // true: the list of entries is whole; the data of entries may be missing
    bool covers(u32 sector) const { return m_isFound && sector >= m_file.sector && sector - m_file.sector < DiscExtent_Sectors(m_file); }
    const std::vector<u8>& tableBytes() const { return m_tableBytes; }
    const std::vector<ArchiveSpan>& table() const { return m_table; }
    const std::vector<CapturedEntry>& changed() const { return m_changed; }

private:
    struct Capture {  // an entry that is being read
        u32 number;
        ArchiveSpan entry;
        std::vector<u8> bytes;
        bool isKept, isChanged;
    };
    void gatherTable(u32 sector, const u8* data);
    void beginEntries(u32 sector);
    void takeShare(Capture& capture, u32 sector, const u8* data);
    bool isRetail(const Capture& capture, u32 sector, Bytes share) const;
    void keep(const Capture& capture);

    StreamPass& m_pass;
    DiscExtent m_file = {};
    bool m_isFound = false, m_hasTable = false;
    std::vector<u8> m_tableBytes;
    std::vector<ArchiveSpan> m_table;
    std::vector<u32> m_order;  // numbers of the entries with data, in their order on the disc
    std::size_t m_next = 0;    // index of the next entry in `m_order`
    std::vector<Capture> m_open;
    std::vector<CapturedEntry> m_changed;
};
