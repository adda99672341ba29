// Reads zip archives: compares the directory at the archive's end with the members' own headers, then unpacks the wanted members.
#include "updater/update_zip.h"

#include "core/text.h"
#include <set>

namespace {

constexpr u32 EndMark = 0x06054B50, DirectoryMark = 0x02014B50, MemberMark = 0x04034B50;
constexpr std::size_t EndSize = 22, RecordSize = 46, HeaderSize = 30, LongestComment = 65535;
constexpr u32 MostRecords = 4096, In64BitExtension = 0xFFFFFFFF;
constexpr u32 Encrypted = 1 << 0, StronglyEncrypted = 1 << 6;
constexpr u32 Stored = 0, Deflated = 8;
constexpr u32 FromUnix = 3, TypeBits = 0xF000, RegularType = 0x8000, FolderType = 0x4000;

struct Directory {
    std::size_t begin, end;
    u32 records;
};
struct Record {  // a member's entry in the directory
    u32 system, flags, method, crc, packedSize, size, disk, attributes, header;
    std::string_view name;
    std::size_t length;  // size of the entry in the directory
};
struct Member {  // a member that will be unpacked
    std::string path;
    Bytes packed;
    u32 size, crc;
    bool isDeflated;
};

class ZipReader {
public:
    ZipReader(Bytes archive, std::string_view topFolder) : m_archive(archive), m_topFolder(topFolder) {}
    UpdateResult read(UpdateArchiveEntries& entries);

private:
    u32 u16At(std::size_t at) const { return m_archive[at] | m_archive[at + 1] << 8; }
    u32 u32At(std::size_t at) const { return u16At(at) | u16At(at + 2) << 16; }
    std::string_view textAt(std::size_t at, std::size_t size) const { return {reinterpret_cast<const char*>(m_archive.data()) + at, size}; }

    bool findDirectory();
    bool readRecord(std::size_t at, Record& record) const;
    bool findData(const Record& record, Bytes& packed) const;
    UpdateResult takeRecord(const Record& record);

    Bytes m_archive;
    std::string_view m_topFolder;
    Directory m_directory = {};
    std::set<std::string> m_names;  // lower-case names of all members
    std::size_t m_total = 0;
    std::vector<Member> m_members;
};

bool ZipReader::findDirectory() {
    if (m_archive.size() < EndSize) return false;
    std::size_t at = m_archive.size() - EndSize;
    const std::size_t lowest = at > LongestComment ? at - LongestComment : 0;
    while (u32At(at) != EndMark || at + EndSize + u16At(at + 20) != m_archive.size())
        if (at-- == lowest) return false;

    const u32 disk = u16At(at + 4), directoryDisk = u16At(at + 6), recordsHere = u16At(at + 8), size = u32At(at + 12), begin = u32At(at + 16);
    m_directory = {begin, at, u16At(at + 10)};
    const bool isWhole = !disk && !directoryDisk && recordsHere == m_directory.records && u64(begin) + size == at;
    return isWhole && begin != In64BitExtension && m_directory.records >= 1 && m_directory.records <= MostRecords;
}

bool ZipReader::readRecord(std::size_t at, Record& record) const {
    if (m_directory.end - at < RecordSize || u32At(at) != DirectoryMark) return false;
    const u32 nameLength = u16At(at + 28);
    record = {m_archive[at + 5],
              u16At(at + 8),
              u16At(at + 10),
              u32At(at + 16),
              u32At(at + 20),
              u32At(at + 24),
              u16At(at + 34),
              u32At(at + 38),
              u32At(at + 42),
              {},
              RecordSize + nameLength + u16At(at + 30) + u16At(at + 32)};
    if (m_directory.end - at < record.length) return false;
    record.name = textAt(at + RecordSize, nameLength);
    return true;
}

bool isKnownKind(const Record& record) {
    const u32 type = record.attributes >> 16 & TypeBits;
    const bool isPlainFile = record.system != FromUnix || type == RegularType || type == FolderType || !type;
    const bool isSmall = record.packedSize != In64BitExtension && record.size != In64BitExtension && record.header != In64BitExtension;
    return isPlainFile && isSmall && !record.disk && !(record.flags & (Encrypted | StronglyEncrypted)) &&
           (record.method == Stored || record.method == Deflated);
}

bool ZipReader::findData(const Record& record, Bytes& packed) const {  // all data must lie before the directory
    const std::size_t at = record.header;
    if (at + HeaderSize > m_directory.begin || u32At(at) != MemberMark || u16At(at + 8) != record.method) return false;
    const std::size_t nameLength = u16At(at + 26), data = at + HeaderSize + nameLength + u16At(at + 28);
    if (data + record.packedSize > m_directory.begin || textAt(at + HeaderSize, nameLength) != record.name) return false;
    packed = m_archive.subspan(data, record.packedSize);
    return true;
}

UpdateResult ZipReader::takeRecord(const Record& record) {
    const bool isFolder = record.name.ends_with('/');
    std::string path;
    if (!isKnownKind(record) || (isFolder && record.size)) return UpdateResult::ArchiveRefused;
    if (!UpdateZip_MapEntryPath(record.name, m_topFolder, isFolder, path)) return UpdateResult::ArchiveRefused;
    if (!m_names.insert(Str_Lower(record.name)).second) return UpdateResult::ArchiveRefused;

    m_total += record.size;
    if (m_total > MostUpdateFiles) return UpdateResult::TooLarge;
    Bytes packed;
    if (!findData(record, packed)) return UpdateResult::ArchiveRefused;
    if (isFolder || !UpdateFiles_IsAllowedPath(path, ArchiveKind::Zip)) return UpdateResult::Ok;
    if (record.size > MostUpdateFile) return UpdateResult::TooLarge;
    m_members.push_back({std::move(path), packed, record.size, record.crc, record.method == Deflated});
    return UpdateResult::Ok;
}

bool unpack(const Member& member, std::vector<u8>& data) {
    std::size_t consumed = member.packed.size();
    if (!member.isDeflated)
        data.assign(member.packed.begin(), member.packed.end());
    else if (!UpdateZip_Inflate(member.packed, InflateFormat::Raw, member.size, data, consumed))
        return false;
    return consumed == member.packed.size() && data.size() == member.size && Crc32_Of(data) == member.crc;
}

UpdateResult ZipReader::read(UpdateArchiveEntries& entries) {
    if (!findDirectory()) return UpdateResult::ArchiveRefused;
    std::size_t at = m_directory.begin;
    for (u32 i = 0; i < m_directory.records; ++i) {
        Record record;
        if (!readRecord(at, record)) return UpdateResult::ArchiveRefused;
        if (const UpdateResult result = takeRecord(record); result != UpdateResult::Ok) return result;
        at += record.length;
    }
    if (at != m_directory.end) return UpdateResult::ArchiveRefused;

    for (const Member& member : m_members) {
        entries.push_back({member.path, {}, {}, false});
        if (!unpack(member, entries.back().bytes)) return UpdateResult::ArchiveRefused;
    }
    return UpdateResult::Ok;
}

}  // namespace

UpdateResult UpdateZip_ReadZip(Bytes archive, std::string_view topFolder, UpdateArchiveEntries& entries) { return ZipReader(archive, topFolder).read(entries); }
