#include "tracks/import/import_digests.h"
#include "core/digest.h"

#include <algorithm>
#include <stdexcept>
#include <vector>

static constexpr std::size_t PieceSize = 1 << 20;

static std::string lastName(const std::string& path) { return path.substr(path.find_last_of("/\\") + 1); }

std::string ImportSha256_HexOfFile(std::FILE* file, const std::string& path, u64* size, const std::atomic<i32>* cancel) {
    Sha256 sha;
    u64 total = 0;
    std::vector<u8> piece(PieceSize);
    std::rewind(file);
    while (const std::size_t count = std::fread(piece.data(), 1, piece.size(), file)) {
        if (cancel && cancel->load(std::memory_order_relaxed)) throw std::runtime_error("Cancelled");
        sha.add({piece.data(), count});
        total += count;
    }
    if (std::ferror(file)) throw std::runtime_error("Cannot read " + lastName(path));
    std::rewind(file);
    if (size) *size = total;
    return Sha256_ToHex(sha.finish());
}

static std::string uuidText(Bytes id) {
    std::string text;
    for (std::size_t i = 0; i < 16; ++i) {
        if (i == 4 || i == 6 || i == 8 || i == 10) text += '-';
        text += "0123456789abcdef"[id[i] >> 4];
        text += "0123456789abcdef"[id[i] & 15];
    }
    return text;
}

std::string NameUuid_Make(std::string_view text, i32 number) {
    std::string name = "\x6B\xA7\xB8\x11\x9D\xAD\x11\xD1\x80\xB4";  // the namespace of URLs, then the name
    name.append("\0\xC0\x4F\xD4\x30\xC8", 6).append("xdelta:").append(text).append(":").append(std::to_string(number));
    auto id = Sha1_Of(Bytes_Of(name));
    id[6] = (id[6] & 0x0F) | 0x50;  // version 5
    id[8] = (id[8] & 0x3F) | 0x80;  // variant of RFC 4122
    return uuidText(id);
}
