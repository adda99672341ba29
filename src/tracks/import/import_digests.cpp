/*
 * Computes a file's SHA-256 in pieces, so that large files need little memory, and makes
 * repeatable UUIDs from a digest and a number.
 */
#include "tracks/import/import_digests.h"
#include "core/digest.h"
#include "core/job.h"

#include <algorithm>
#include <stdexcept>
#include <vector>

static constexpr std::size_t PieceSize = 1 << 20;

static std::string lastName(const std::string& path) { return path.substr(path.rfind('/') + 1); }

std::string ImportSha256_HexOfFile(std::FILE* file, const std::string& path, u64* size) {
    Sha256 sha;
    u64 total = 0;
    std::vector<u8> piece(PieceSize);
    std::rewind(file);
    while (const std::size_t count = std::fread(piece.data(), 1, piece.size(), file)) {
        // Checked for each piece, so that a stopped job needn't read a large file to its end.
        if (Job_IsStopped()) throw std::runtime_error("Cancelled");
        sha.add({piece.data(), count});
        total += count;
    }
    // `fread` returns 0 for an error too, which would otherwise yield the digest of only a part.
    if (std::ferror(file)) throw std::runtime_error("Cannot read " + lastName(path));
    std::rewind(file);
    if (size) *size = total;
    return Sha256_ToHex(sha.finish());
}

std::string NameUuid_Make(std::string_view text, i32 number) { return Uuid_OfUrl("xdelta:" + std::string(text) + ":" + std::to_string(number)); }
