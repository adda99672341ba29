// Reads tar.gz archives in the ustar format.
#include "updater/update_zip.h"

#include <algorithm>
#include <optional>

namespace {

// MostHeaders limits extended headers and members together.
constexpr std::size_t BlockSize = 512, MostHeaders = 8192, MostExtendedHeader = 64 << 10;
constexpr u64 AnyExecuteBit = 0111;

struct Field {
    std::size_t at, size;
};
constexpr Field Name = {0, 100}, Mode = {100, 8}, Size = {124, 12}, Checksum = {148, 8}, Magic = {257, 5}, Prefix = {345, 155};
constexpr std::size_t TypeAt = 156;

std::string_view fieldOf(Bytes header, Field field) { return Text_Of(header.subspan(field.at, field.size)); }
// A name that fills its whole field has no NUL. `find` then returns npos, and `substr` keeps all
// the characters.
std::string_view nameOf(Bytes header, Field field) { return fieldOf(header, field).substr(0, fieldOf(header, field).find('\0')); }

// Takes leading spaces, at least one digit, and then only NULs or spaces. "0000644" with a NUL
// behind it gives 420; "12x" gives nothing.
std::optional<u64> octalOf(std::string_view field) {  // empty: not an octal number below 2^32
    const auto isOctal = [](char c) { return c >= '0' && c <= '7'; };
    // In a field of spaces alone the search returns npos; `min` turns that into the field's size,
    // and the empty rest is refused.
    field.remove_prefix(std::min(field.find_first_not_of(' '), field.size()));
    if (field.empty() || !isOctal(field[0])) return std::nullopt;
    u64 value = 0;
    for (; !field.empty() && isOctal(field[0]); field.remove_prefix(1)) {
        value = value << 3 | (field[0] - '0');
        // Tested after each digit, so the value is below 2^32 before the next shift and can't
        // overflow 64 bits.
        if (value >> 32) return std::nullopt;
    }
    if (field.find_first_not_of(std::string_view("\0 ", 2)) != field.npos) return std::nullopt;
    return value;
}

bool isEmptyBlock(Bytes block) {
    return std::all_of(block.begin(), block.end(), [](u8 byte) { return !byte; });
}

bool isHeader(Bytes header) {
    u64 sum = 0;
    // The checksum is computed as if its own 8 bytes were spaces. For `i` below 148 the unsigned
    // subtraction wraps to a huge number, so one comparison tests both ends of the field.
    for (std::size_t i = 0; i < BlockSize; ++i) sum += i - Checksum.at < Checksum.size ? ' ' : header[i];
    // An unreadable checksum is an empty optional, which equals no sum, so the header is refused.
    return octalOf(fieldOf(header, Checksum)) == sum && fieldOf(header, Magic) == "ustar";
}

// Records look like "23 path=some/long/name\n". The number is the length of the record.
bool readExtendedHeader(std::string_view data, std::string& path) {
    // These keys change neither a member's name nor its content. Others, such as "size" or
    // "linkpath", are refused, because skipping them would misread the archive.
    static constexpr std::string_view Ignored[] = {"mtime", "atime", "ctime", "uid", "gid", "uname", "gname"};
    static constexpr std::size_t MostDigits = 8;
    while (!data.empty()) {
        const std::size_t digits = std::min(data.find_first_not_of("0123456789"), data.size());
        // With at most 8 digits `stoul` can't overflow and throw.
        if (digits < 1 || digits > MostDigits) return false;
        const std::size_t length = std::stoul(std::string(data.substr(0, digits)));
        // For "12 path=abc\n" there are 2 digits and the length is 12, so the record is the 8
        // characters from position 3: "path=abc". The lower limit leaves room for the space and
        // the line break, and keeps the subtraction below from wrapping.
        if (length < digits + 2 || length > data.size() || data[digits] != ' ' || data[length - 1] != '\n') return false;
        const std::string_view record = data.substr(digits + 1, length - digits - 2);
        const std::size_t equals = record.find('=');
        if (equals == record.npos || !equals) return false;
        const std::string_view key = record.substr(0, equals);
        if (key == "path")
            path = record.substr(equals + 1);
        else if (std::find(std::begin(Ignored), std::end(Ignored), key) == std::end(Ignored))
            return false;
        data.remove_prefix(length);
    }
    return true;
}

class TarReader {
public:
    TarReader(Bytes stream, UpdateMembers& members) : m_stream(stream), m_members(members) {}

    UpdateResult read(UpdateArchiveEntries& entries) {
        std::size_t headers = 0;
        while (m_stream.size() >= BlockSize) {
            const Bytes header = m_stream.first(BlockSize);
            // An empty block ends the archive: all that follows must be zero too, and no extended
            // header may still wait for its member.
            if (isEmptyBlock(header)) return isEmptyBlock(m_stream) && !m_longName ? UpdateResult::Ok : UpdateResult::ArchiveRefused;
            if (++headers > MostHeaders || !isHeader(header)) return UpdateResult::ArchiveRefused;

            m_stream = m_stream.subspan(BlockSize);
            const auto size = octalOf(fieldOf(header, Size));
            if (!size || *size > m_stream.size()) return UpdateResult::ArchiveRefused;
            const Bytes data = m_stream.first(*size);
            // A size of 513 takes 1024 bytes, and 0 takes none. This can't run past the end,
            // because UpdateZip_ReadTarGz accepts only whole blocks and the size was checked
            // against the rest.
            m_stream = m_stream.subspan((*size + BlockSize - 1) / BlockSize * BlockSize);  // members are padded to whole blocks

            if (header[TypeAt] == 'x') {
                // `emplace` marks an extended header as pending even if it names no path, so two
                // in a row are refused.
                if (m_longName || data.size() > MostExtendedHeader || !readExtendedHeader(Text_Of(data), m_longName.emplace()))
                    return UpdateResult::ArchiveRefused;
            } else if (const UpdateResult result = takeMember(header, data, entries); result != UpdateResult::Ok)
                return result;
        }
        return UpdateResult::ArchiveRefused;  // the end of the archive is missing
    }

private:
    // Joins prefix "a/b" and name "c.txt" to "a/b/c.txt", unless an extended header gave a path.
    // That path is used for one member only, and then dropped.
    std::string takeName(Bytes header) {
        std::string name(nameOf(header, Prefix));
        if (!name.empty()) name += '/';
        name += nameOf(header, Name);
        if (m_longName && !m_longName->empty()) name = *m_longName;
        m_longName.reset();
        return name;
    }

    UpdateResult takeMember(Bytes header, Bytes data, UpdateArchiveEntries& entries) {
        const bool isFolder = header[TypeAt] == '5';
        if (!isFolder && header[TypeAt] != '0' && header[TypeAt]) return UpdateResult::ArchiveRefused;  // neither a file nor a folder, for example a link
        std::string path;
        const UpdateResult result = m_members.take(takeName(header), isFolder, data.size(), path);
        // Ok with an empty path means that the member isn't needed; it is skipped without an
        // error.
        if (result != UpdateResult::Ok || path.empty()) return result;
        const bool isExecutable = octalOf(fieldOf(header, Mode)).value_or(0) & AnyExecuteBit;
        entries.push_back({std::move(path), {data.begin(), data.end()}, {}, isExecutable});
        return UpdateResult::Ok;
    }

    Bytes m_stream;
    UpdateMembers& m_members;
    std::optional<std::string> m_longName;  // name of the next member, if an extended header gave one
};

}  // namespace

UpdateResult UpdateZip_ReadTarGz(Bytes archive, UpdateMembers& members, UpdateArchiveEntries& entries) {
    std::vector<u8> stream;
    std::size_t consumed;
    // If unpacking fails, the amount of output picks the error: within 64 KiB of the limit the
    // archive counts as too large, otherwise as damaged.
    if (!UpdateZip_Inflate(archive, InflateFormat::Gzip, MostUpdateFiles, stream, consumed))
        return stream.size() > MostUpdateFiles - (64 << 10) ? UpdateResult::TooLarge : UpdateResult::ArchiveRefused;
    if (consumed != archive.size() || stream.size() % BlockSize) return UpdateResult::ArchiveRefused;
    // The reader only views `stream`, but the entries get copies of their bytes, so they outlive
    // it.
    return TarReader(stream, members).read(entries);
}
