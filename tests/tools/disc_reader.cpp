/*
 * Takes a raw disc image apart in layers: sectors, the files in its folders, the entries of an
 * archive, and payloads with their pointer lists. Each layer checks lengths and positions and
 * throws on bad data, while a path that is not on the disc gives an empty optional. The file
 * lookup returns a copy, but sectors, entries and payloads are views, so the bytes they were cut
 * from must outlive them.
 */
#include "tests/tools/disc_reader.h"
#include <algorithm>
#include <fstream>

FileData Reader_File(const std::filesystem::path& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file) throw std::runtime_error("cannot read " + path.string());
    FileData data(std::filesystem::file_size(path));
    file.read(reinterpret_cast<char*>(data.data()), std::streamsize(data.size()));
    return data;
}

std::span<const u8> DiscReader::sector(u32 number) const {
    const std::span<const u8> all(m_image);
    if (number >= sectors()) throw std::out_of_range("sector " + std::to_string(number) + " lies behind the image");
    const std::span<const u8> raw = all.subspan(number * RawBytes, RawBytes);
    // A raw CD sector opens with a zero, ten bytes of FF and another zero. Byte 15 holds the mode,
    // and mode 2 puts the data at byte 24.
    const bool sync = raw[0] == 0 && raw[11] == 0 && std::all_of(raw.begin() + 1, raw.begin() + 11, [](u8 b) { return b == 0xFF; });
    if (!sync || raw[15] != 2) throw std::runtime_error("sector " + std::to_string(number) + " has no header");
    return raw.subspan(UserAt, UserBytes);
}

DiscReader::Record DiscReader::record(std::span<const u8> data, std::size_t at) {
    const u8 length = data[at], nameLength = data[at + 32];
    // The name starts at byte 33, so the shortest record, with a name of one character, has 34
    // bytes.
    if (length < 34 || !nameLength || 33 + nameLength > length || at + length > data.size()) throw std::runtime_error("a bad record in a folder");
    std::string name(reinterpret_cast<const char*>(data.data()) + at + 33, nameLength);
    // ISO 9660 stores these numbers in both byte orders, and the offsets pick the little-endian
    // copies. The version is cut off, so BIGFILE.BIG;1 is found as BIGFILE.BIG.
    return {Reader_Get<u32>(data, at + 2), Reader_Get<u32>(data, at + 10), name.substr(0, name.find(';'))};
}

std::optional<FileData> DiscReader::file(std::string_view path) const {
    // Sector 16 is the volume descriptor, which holds the root folder's record at byte 156.
    Record here = record(sector(16), 156);
    while (!path.empty()) {
        const std::string_view name = path.substr(0, path.find('/'));
        path.remove_prefix(std::min(path.size(), name.size() + 1));
        std::optional<Record> found;
        for (u32 i = 0; i * UserBytes < here.size; ++i) {
            const std::span<const u8> data = sector(here.sector + i);
            // Records do not cross sectors: a zero length means that the rest of this sector is
            // padding.
            for (std::size_t at = 0; at + 34 <= data.size() && data[at]; at += data[at])
                if (const Record r = record(data, at); r.name == name) found = r;
        }
        if (!found) return {};
        here = *found;
    }
    FileData out;
    for (u32 i = 0; i * UserBytes < here.size; ++i) {
        const std::span<const u8> data = sector(here.sector + i);
        out.insert(out.end(), data.begin(), data.end());
    }
    // Whole sectors were appended, so a file of 3,000 bytes has grown to 4,096 and is cut back
    // here.
    out.resize(here.size);
    return out;
}

std::string DiscReader::bootId() const {
    const FileData data = file("SYSTEM.CNF").value();
    std::string line(data.begin(), data.end());
    if (!line.starts_with("BOOT")) throw std::runtime_error("the first line does not name the program");
    // BOOT = cdrom:\SCUS_908.17;1 becomes SCUS_908.17;1 here, then loses its version, and ends as
    // SCUS90817.
    line = line.substr(line.find_last_of("\\/:") + 1);
    line = line.substr(0, line.find(';'));
    std::erase_if(line, [](char c) { return !std::isalnum(static_cast<unsigned char>(c)); });
    return line;
}

std::span<const u8> ArchiveReader::entry(int index) const {
    const i32 sector = Reader_Get<i32>(m_data, 8 + 8 * std::size_t(index));
    const u32 size = Reader_Get<u32>(m_data, 12 + 8 * std::size_t(index));
    const u64 start = u64(sector) * DiscReader::UserBytes;
    // The signed comparison also stops negative sectors, whose cast above gives a huge start.
    if (sector < 8 || size <= 4 || start + size > m_data.size()) throw std::out_of_range("entry " + std::to_string(index) + " lies outside the archive");
    return std::span<const u8>(m_data).subspan(start, size);
}

PayloadReader::PayloadReader(std::span<const u8> file) {
    const u32 size = Reader_Get<u32>(file, 0);
    // The 8 bytes are the length words of the data and of the list behind it. The sum is made in
    // 64 bits so that a huge size cannot wrap.
    if (size % 4 || u64(size) + 8 > file.size()) throw std::runtime_error("the payload is longer than its file");
    m_data = file.subspan(4, size);
    readLinks(file.subspan(4 + size));
}
PayloadReader::PayloadReader(std::span<const u8> data, std::span<const u8> pointerMap) : m_data(data.subspan(4)) {
    if (Reader_Get<u32>(data, 0) != m_data.size()) throw std::runtime_error("the payload has another length than it says");
    readLinks(pointerMap);
}

void PayloadReader::readLinks(std::span<const u8> map) {
    const u32 bytes = Reader_Get<u32>(map, 0);
    if (bytes % 4 || bytes != map.size() - 4) throw std::runtime_error("the pointer map does not end with its file");
    u32 last = 0;
    for (std::size_t at = 4; at < map.size(); at += 4) {
        const u32 slot = Reader_Get<u32>(map, at), target = get<u32>(slot);
        if (slot % 4 || (at > 4 && slot <= last)) throw std::runtime_error("the pointer map is not in order");
        // Null pointers must not be listed, so a listed slot leads to a place inside the data.
        if (!target || target >= m_data.size()) throw std::runtime_error("a pointer at " + std::to_string(slot) + " leads outside its file");
        m_links.insert(last = slot);
    }
}
