// Reads zip archives.
#include "updater/update_zip.h"

#include <cstring>

namespace {

constexpr u32 EndMark = 0x06054B50, DirectoryMark = 0x02014B50, MemberMark = 0x04034B50;
// The highest value of the 16-bit `commentLength`, and so the furthest that the end record can be
// from the archive's end.
constexpr std::size_t LongestComment = 65535;
// In zip archives this value in a size or position field says that the real number is in a Zip64
// extension. isKnownKind refuses such members.
constexpr u32 MostRecords = 4096, In64BitExtension = 0xFFFFFFFF;
constexpr u32 Encrypted = 1 << 0, StronglyEncrypted = 1 << 6;
constexpr u32 Stored = 0, Deflated = 8;
constexpr u32 FromUnix = 3, TypeBits = 0xF000, RegularType = 0x8000, FolderType = 0x4000;

#pragma pack(push, 1)  // in the archive there are no gaps between a record's fields
// The structs are filled by copying bytes, so their layout must match the archive's, and the
// machine must be little-endian like the zip format.
struct End {
    u32 mark;
    u16 disk, directoryDisk, recordsHere, records;
    u32 size, begin;  // size and position of the directory, the list of all members
    u16 commentLength;
};
struct Record {  // a member's entry in the directory
    u32 mark;
    u8 version, system;
    u16 neededVersion, flags, method, time, date;
    u32 crc, packedSize, size;
    u16 nameLength, extraLength, commentLength, disk, textFlag;
    u32 attributes, header;  // header: position of the member's own header
};
struct Header {
    u32 mark;
    u16 neededVersion, flags, method, time, date;
    u32 crc, packedSize, size;
    u16 nameLength, extraLength;
};
#pragma pack(pop)
// Positions are computed with these sizes, so a gap between fields would shift all that follows.
static_assert(sizeof(End) == 22 && sizeof(Record) == 46 && sizeof(Header) == 30);

bool isKnownKind(const Record& record) {
    // Unix systems keep the file mode in the upper 16 bits: 0x81A40000 gives 0x81A4, and its type
    // bits 0x8000 mean a regular file. A link has 0xA000 and is refused; 0 means that no type was
    // stored.
    const u32 type = record.attributes >> 16 & TypeBits;
    const bool isPlainFile = record.system != FromUnix || type == RegularType || type == FolderType || !type;
    const bool isSmall = record.packedSize != In64BitExtension && record.size != In64BitExtension && record.header != In64BitExtension;
    return isPlainFile && isSmall && !record.disk && !(record.flags & (Encrypted | StronglyEncrypted)) &&
           (record.method == Stored || record.method == Deflated);
}

bool unpack(const Record& record, Bytes packed, std::vector<u8>& data) {
    std::size_t consumed = packed.size();
    if (record.method == Stored)
        data.assign(packed.begin(), packed.end());
    else if (!UpdateZip_Inflate(packed, InflateFormat::Raw, record.size, data, consumed))
        return false;
    // Packed data must be used up exactly, without bytes left over, and the result must have the
    // size and checksum that the directory states.
    return consumed == packed.size() && data.size() == record.size && Crc32_Of(data) == record.crc;
}

class ZipReader {
public:
    ZipReader(Bytes archive, UpdateMembers& members) : m_archive(archive), m_members(members) {}

    UpdateResult read(UpdateArchiveEntries& entries) {
        if (!findEnd()) return UpdateResult::ArchiveRefused;
        std::size_t at = m_end.begin;
        for (u32 i = 0; i < m_end.records; ++i)
            if (const UpdateResult result = takeRecord(at, entries); result != UpdateResult::Ok) return result;
        // The records must fill the directory exactly; bytes between the last one and the end
        // record are refused.
        return at == m_endAt ? UpdateResult::Ok : UpdateResult::ArchiveRefused;
    }

private:
    // Copies, because a record may start at an address that isn't aligned for its fields. The
    // caller must make sure that the whole part lies within the archive.
    template <class Part> Part partAt(std::size_t at) const {
        Part part;
        std::memcpy(&part, m_archive.data() + at, sizeof part);
        return part;
    }
    std::string_view textAt(std::size_t at, std::size_t size) const { return Text_Of(m_archive.subspan(at, size)); }

    bool findEnd() {
        if (m_archive.size() < sizeof m_end) return false;
        m_endAt = m_archive.size() - sizeof m_end;
        const std::size_t lowest = m_endAt > LongestComment ? m_endAt - LongestComment : 0;
        for (;; --m_endAt) {
            m_end = partAt<End>(m_endAt);
            // The mark's bytes may also occur by chance in a comment or in packed data. So the
            // comment's length must reach exactly to the archive's end as well.
            if (m_end.mark == EndMark && m_endAt + sizeof m_end + m_end.commentLength == m_archive.size()) break;
            if (m_endAt == lowest) return false;
        }
        // The directory must lie right before the end record, on a single disk. The sum uses 64
        // bits because two 32-bit numbers could wrap.
        const bool isWhole = !m_end.disk && !m_end.directoryDisk && m_end.recordsHere == m_end.records && u64(m_end.begin) + m_end.size == m_endAt;
        return isWhole && m_end.records >= 1 && m_end.records <= MostRecords;
    }

    // packed: gets the member's bytes as they are in the archive. False: the archive is inconsistent.
    bool findData(const Record& record, std::string_view name, Bytes& packed) const {
        const std::size_t nameAt = record.header + sizeof(Header);
        if (nameAt > m_end.begin) return false;
        const Header header = partAt<Header>(record.header);
        // The member's own header may have another `extraLength` than its directory record, so the
        // data's position comes from the header. The packed size comes from the directory, since
        // some writers leave it zero in the header.
        const std::size_t data = nameAt + header.nameLength + header.extraLength;
        if (header.mark != MemberMark || header.method != record.method || data + record.packedSize > m_end.begin) return false;
        packed = m_archive.subspan(data, record.packedSize);
        // Both names must agree, otherwise the checks could apply to one name and the data belong
        // to another.
        return textAt(nameAt, header.nameLength) == name;
    }

    UpdateResult takeRecord(std::size_t& at, UpdateArchiveEntries& entries) {
        const std::size_t nameAt = at + sizeof(Record);
        if (nameAt > m_endAt) return UpdateResult::ArchiveRefused;
        const Record record = partAt<Record>(at);
        // Moves on to the next record. The limit is checked before the name is read.
        at = nameAt + record.nameLength + record.extraLength + record.commentLength;
        if (record.mark != DirectoryMark || at > m_endAt || !isKnownKind(record)) return UpdateResult::ArchiveRefused;

        const std::string_view name = textAt(nameAt, record.nameLength);
        Bytes packed;
        if (!findData(record, name, packed)) return UpdateResult::ArchiveRefused;
        // Adds the stated size before anything is unpacked. `unpack` later holds each member to
        // this size.
        m_total += record.size;
        if (m_total > MostUpdateFiles) return UpdateResult::TooLarge;
        std::string path;
        const UpdateResult result = m_members.take(name, name.ends_with('/'), record.size, path);
        // A member that isn't needed is skipped here without being unpacked, so its checksum isn't
        // tested.
        if (result != UpdateResult::Ok || path.empty()) return result;
        // Added first so that the data is unpacked right into the entry. If that fails, the
        // incomplete entry stays in the list, so the list may be used only after Ok.
        entries.push_back({std::move(path), {}, {}, false});
        return unpack(record, packed, entries.back().bytes) ? UpdateResult::Ok : UpdateResult::ArchiveRefused;
    }

    Bytes m_archive;
    UpdateMembers& m_members;
    End m_end = {};  // record at the archive's end, which says where the directory is
    std::size_t m_endAt = 0;
    std::size_t m_total = 0;  // unpacked size, in bytes, of all members so far, also of those that aren't installed
};

}  // namespace

UpdateResult UpdateZip_ReadZip(Bytes archive, UpdateMembers& members, UpdateArchiveEntries& entries) { return ZipReader(archive, members).read(entries); }
