/*
 * Writes and reads files of tagged chunks: a header with the number of chunks, then for each chunk
 * an entry and directly behind it its payload. The writer appends at the end and rewrites the
 * header after each chunk, so the count on disk follows what was added. All readers start with
 * `openChecked` and then walk the entries in file order, since an entry's place follows from the
 * lengths before it. Payloads are compared with the hash in their entry before a reader reports
 * them as good.
 */
#include "states/chunk_file.h"

#include "platform/plat.h"
#include <algorithm>
#include <cstring>
#include <memory>

namespace {

struct Header {
    char magic[4] = {'V', 'K', 'S', 'T'};
    u32 version = 1, headerSize = 32, entrySize = 32;
    u32 count = 0;
    u32 reserved[3] = {};
};
struct Entry {
    ChunkInfo info;
    u32 reserved[3] = {};
};
static_assert(sizeof(Header) == 32 && sizeof(Entry) == 32);

struct Close {
    void operator()(std::FILE* file) const { std::fclose(file); }
};
using File = std::unique_ptr<std::FILE, Close>;

bool read(std::FILE* file, void* to, std::size_t size) { return std::fread(to, 1, size, file) == size; }
bool write(std::FILE* file, const void* from, std::size_t size) { return std::fwrite(from, 1, size, file) == size; }

// Returns null if the file can't be opened, is shorter than a header or has another magic, version
// or structure size. On success the file stands at the first entry.
File openChecked(const std::string& path, Header& header) {
    File file(Plat_Open(path, "rb"));
    const bool isOurs = file && read(file.get(), &header, sizeof header) && !std::memcmp(&header, Header().magic, sizeof header.magic) && header.version == 1 &&
                        header.headerSize == sizeof(Header) && header.entrySize == sizeof(Entry);
    return isOurs ? std::move(file) : nullptr;
}

// The stored offset must equal the place just behind the entry, so the file has to stand exactly
// at an entry here. With a first payload of 100 bytes, the offsets are 64 and then 64 + 100 + 32 =
// 196.
bool readEntry(std::FILE* file, ChunkInfo& info) {
    Entry entry;
    if (!read(file, &entry, sizeof entry)) return false;
    info = entry.info;
    return info.length && std::ftell(file) == static_cast<long>(info.offset);
}

// Hashes in pieces, so a large payload needs no buffer of its size. A match leaves the file at the
// next entry, which `ChunkFile_ReadIndex` relies on.
bool hashMatches(std::FILE* file, const ChunkInfo& info) {
    u8 piece[4096];
    u32 hash = Fnv1a32({});
    for (u32 left = info.length; left;) {
        const u32 count = std::min<u32>(left, sizeof piece);
        if (!read(file, piece, count)) return false;
        hash = Fnv1a32({piece, count}, hash);
        left -= count;
    }
    return hash == info.hash;
}

bool readPayload(std::FILE* file, const ChunkInfo& info, std::span<u8> payload) {
    return info.length == payload.size() && read(file, payload.data(), payload.size()) && Fnv1a32(payload) == info.hash;
}

// `fgetc` returns EOF for a read error too, which must not pass as the end.
bool isAtEnd(std::FILE* file) { return std::fgetc(file) == EOF && !std::ferror(file); }

}  // namespace

bool ChunkFileWriter::writeHeader() {
    Header header;
    header.count = m_count;
    const long position = std::ftell(m_file);
    // In a new file the position is 0, so the maximum moves it to 32, behind the header. Later
    // calls return to where the next entry belongs.
    return position >= 0 && std::fseek(m_file, 0, SEEK_SET) == 0 && write(m_file, &header, sizeof header) &&
           std::fseek(m_file, std::max<long>(position, sizeof header), SEEK_SET) == 0;
}

bool ChunkFileWriter::create(const std::string& path) {
    close();
    m_file = Plat_Open(path, "wb+");
    m_path = path;
    m_count = 0;
    if (!m_file) return false;
    std::setvbuf(m_file, nullptr, _IONBF, 0);  // without a buffer, data that a full disk has refused isn't written later
    if (writeHeader()) return true;
    close();
    Plat_Remove(path);
    return false;
}

bool ChunkFileWriter::append(Bytes payload, u32 tag, u32 value, ChunkInfo* info) {
    const long position = m_file ? std::ftell(m_file) : -1;
    const u64 end = static_cast<u64>(position) + sizeof(Entry) + payload.size();
    // Offsets are stored in 32 bits, so the chunk must end within that range. Empty payloads are
    // refused because `readEntry` rejects a length of 0.
    if (payload.empty() || position < 0 || end > 0xFFFFFFFFu) return false;
    Entry entry;
    entry.info = {tag, value, static_cast<u32>(position + sizeof entry), static_cast<u32>(payload.size()), Fnv1a32(payload)};
    const bool isWritten = write(m_file, &entry, sizeof entry) && write(m_file, payload.data(), payload.size());
    if (!isWritten) {
        // Removes the partly written chunk. The count hasn't been raised yet, so the header still
        // fits the file.
        Plat_CutEnd(m_file, u64(position));
        std::fseek(m_file, position, SEEK_SET);
        return false;
    }
    ++m_count;
    if (!writeHeader()) return false;
    if (info) *info = entry.info;
    return true;
}

bool ChunkFileWriter::close(bool commits) {
    if (!m_file) return true;
    const bool isWritten = writeHeader() && (!commits || Plat_Commit(m_file));
    const bool isClosed = std::fclose(m_file) == 0;
    m_file = nullptr;
    m_count = 0;
    return isWritten && isClosed;
}

bool ChunkFile_WriteSingle(const std::string& path, Bytes payload, u32 tag, u32 value) {
    const std::string fresh = path + ".new";  // the old file is kept until the new one is complete
    ChunkFileWriter writer;
    const bool isWritten = writer.create(fresh) && writer.append(payload, tag, value);
    // `close` stands first so that the file is closed even after a failed write, before it is
    // renamed or removed.
    if (writer.close(true) && isWritten && Plat_Replace(fresh, path)) return true;
    Plat_Remove(fresh);
    return false;
}

bool ChunkFile_ReadIndex(const std::string& path, std::vector<ChunkInfo>& chunks, std::size_t most) {
    Header header;
    const File file = openChecked(path, header);
    if (!file || header.count > most) return false;
    std::vector<ChunkInfo> found;
    for (u32 i = 0; i < header.count; ++i) {
        ChunkInfo info;
        if (!readEntry(file.get(), info) || !hashMatches(file.get(), info)) return false;
        found.push_back(info);
    }
    if (!isAtEnd(file.get())) return false;
    // `chunks` changes only if the whole file is sound.
    chunks = std::move(found);
    return true;
}

bool ChunkFile_ReadFile(const std::string& path, std::span<u8> payload, ChunkInfo* out) {
    Header header;
    ChunkInfo info;
    const File file = openChecked(path, header);
    // The chunk must fill `payload` exactly. On a wrong hash, `payload` has already been
    // overwritten.
    if (!file || header.count != 1 || !readEntry(file.get(), info) || !readPayload(file.get(), info, payload) || !isAtEnd(file.get())) return false;
    if (out) *out = info;
    return true;
}

// Takes the first chunk with this tag. Payloads before it are skipped without checking their hash,
// and what follows it isn't read.
bool ChunkFile_ReadChunk(const std::string& path, u32 tag, std::span<u8> payload, ChunkInfo* out) {
    Header header;
    const File file = openChecked(path, header);
    for (u32 i = 0; file && i < header.count; ++i) {
        ChunkInfo info;
        if (!readEntry(file.get(), info)) return false;
        if (info.tag == tag) {
            if (!readPayload(file.get(), info, payload)) return false;
            if (out) *out = info;
            return true;
        }
        if (std::fseek(file.get(), static_cast<long>(info.length), SEEK_CUR) != 0) return false;
    }
    return false;
}
