// Reads the sectors, folders and archive of a disc for the import.
#pragma once
#include "core/digest.h"
#include "psx/disc/iso9660.h"
#include <functional>
#include <map>
#include <vector>

inline constexpr const char* ArchivePath = "/BIGFILE.BIG";
inline constexpr u32 MostFolderBytes = 1 << 20, MostArchiveEntries = 4096;

class DiscSectors {
public:
    explicit DiscSectors(const std::string& path);  // throws a Refusal if the file can't be opened
    std::FILE* file() const { return m_file.get(); }
    u64 size() const { return m_size; }
    i32 readAt(u64 offset, u8* out, i32 length);  // returns the number of bytes; -1: failure

    // 2352 bytes with the headers, valid until `raw` or `readData` is called again; null: unreadable
    const u8* raw(u32 sector);
    std::vector<u8> readData(u32 firstSector, u32 size);  // the sectors' data without their headers; throws a Refusal if the disc can't be read

private:
    FileHandle m_file;
    u64 m_size = 0;
    std::vector<u8> m_ahead;  // sectors that were read in advance, since most are asked for in order
    u32 m_first = 0, m_count = 0;
};

struct ArchiveSpan {
    u32 sector, size;  // sector: counted from the start of the archive; size: in bytes
};
struct DiscLayout {
    std::map<std::string, DiscExtent> files;  // by path, like "/XA/ENG.XNF"
    DiscExtent archive = {};
    std::vector<ArchiveSpan> entries;
};
DiscLayout DiscLayout_Read(DiscSectors& disc);  // throws if the disc can't be used

// stops at the first damaged record
void IsoFolder_ForEach(Bytes folder, const std::function<void(const IsoRecord& record, const std::string& name)>& visit);
bool IsoVolume_FindRoot(const u8* volumeSector, DiscExtent& root);
u64 ArchiveTable_Bytes(const u8* firstSector);  // size of the whole table with its header, in bytes; not checked, so a damaged disc may give any size
std::vector<ArchiveSpan> ArchiveTable_Decode(Bytes table);
