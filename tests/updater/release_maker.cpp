/*
 * Builds the parts of a release in memory: archives, signatures in the minisign format, the
 * manifest and the answer that describes the latest release. The archive headers are put together
 * byte by byte, while zlib compresses and OpenSSL signs and encodes. The same key, message and
 * comment give the same signature file, because Ed25519 uses no randomness.
 */
#include "tests/updater/release_maker.h"

#include "updater/update_files.h"
#include <cstdio>
#include <nlohmann/json.hpp>
#include <openssl/evp.h>
#include <zlib.h>

// Pads with zeros on the left: 0644 with 7 digits becomes "0000644". A value with more digits
// isn't cut, so it would lengthen the tar header it is put into.
static std::string octal(unsigned long value, int digits) {
    char text[32];
    std::snprintf(text, sizeof text, "%0*lo", digits, value);
    return text;
}

std::string Make_Tar(const ArchiveMembers& members) {
    std::string tar;
    for (const ArchiveMember& member : members) {
        std::string header(512, '\0');
        // Each replacement has the length of what it replaces, so the header stays 512 bytes long.
        // The name may have at most 100 bytes, because the mode is written from byte 100 on.
        header.replace(0, member.name.size(), member.name);
        header.replace(100, 7, octal(member.mode, 7));
        header.replace(124, 11, octal(member.data.size(), 11));
        // The checksum is defined as the sum of the header with its own field full of spaces, so
        // the spaces must be there before the loop adds up the bytes.
        header.replace(148, 8, 8, ' ');
        header[156] = member.type;
        // The explicit length keeps the zero byte inside the string. The literal is in two parts
        // because "\000" would be read as a single character.
        header.replace(257, 8,
                       std::string("ustar\0"
                                   "00",
                                   8));
        unsigned sum = 0;
        for (const char c : header) sum += static_cast<u8>(c);
        // Six digits and a zero byte fill 7 of the 8 bytes; the last one stays a space.
        header.replace(148, 7, octal(sum, 6) + '\0');
        tar += header + member.data;
        // Rounds up to whole blocks: a header with 10 bytes of data grows from 522 to 1024 bytes,
        // and an empty member adds only its header.
        tar.resize((tar.size() + 511) / 512 * 512);
    }
    return tar.append(1024, '\0');
}

// The window bits choose the wrapping: 31 gives a gzip header and trailer, -15 gives bare deflate
// data as zip archives hold it. A single call with Z_FINISH is enough, because deflateBound makes
// room for the worst case.
static std::string deflated(const std::string& data, int windowBits) {
    z_stream stream = {};
    deflateInit2(&stream, Z_BEST_SPEED, Z_DEFLATED, windowBits, 8, Z_DEFAULT_STRATEGY);
    std::string packed(deflateBound(&stream, data.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(data.data()));
    stream.avail_in = static_cast<uInt>(data.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = static_cast<uInt>(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

std::string Make_Gzip(const std::string& data) { return deflated(data, 31); }
std::string Make_Deflated(const std::string& data) { return deflated(data, -15); }

// Puts the lowest byte first: 0x1234 in 2 bytes becomes 0x34, 0x12. Higher bytes that don't fit
// are dropped.
static std::string little(unsigned long value, int bytes) {
    std::string text;
    for (int i = 0; i < bytes; ++i) text += static_cast<char>(value >> 8 * i);
    return text;
}

std::string Make_Zip(const std::vector<ZipMember>& members, const std::string& comment) {
    std::string zip, directory;
    for (const ZipMember& member : members) {
        const std::string packed = member.isDeflated ? Make_Deflated(member.data) : member.data;
        // These fields, from the flags to the length of the extra data, stand in the same order in
        // the local header and in the directory entry. Method 8 is deflate and 0 is stored.
        const std::string common = little(0, 2) + little(member.isDeflated ? 8 : 0, 2) + little(0, 4) + little(Crc32_Of(Bytes_Of(member.data)), 4) +
                                   little(packed.size(), 4) + little(member.data.size(), 4) + little(member.name.size(), 2) + little(0, 2);
        // The entry must be made before the member is appended, because zip.size() is still the
        // offset of the member's local header. The 3 marks the entry as made on Unix, so that the
        // upper 16 bits of the attributes count as the file mode.
        directory += "PK\1\2" + little(20, 1) + little(3, 1) + little(20, 2) + common + little(0, 2) + little(0, 2) + little(0, 2) +
                     little(static_cast<unsigned long>(member.unixMode) << 16, 4) + little(zip.size(), 4) + member.name;
        zip += "PK\3\4" + little(20, 2) + common + member.name + packed;
    }
    const std::string count = little(members.size(), 2);
    return zip + directory + "PK\5\6" + little(0, 4) + count + count + little(directory.size(), 4) + little(zip.size(), 4) + little(comment.size(), 2) +
           comment;
}

std::string Make_Base64(const std::string& bytes) {
    // Every 3 bytes begun become 4 characters, and EVP_EncodeBlock adds a zero byte that it
    // doesn't count. For 42 bytes there is room for 57, and the result is cut to 56.
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');
    text.resize(EVP_EncodeBlock(reinterpret_cast<u8*>(text.data()), reinterpret_cast<const u8*>(bytes.data()), static_cast<int>(bytes.size())));
    return text;
}

// An Ed25519 seed must be exactly 32 bytes long, as the default one is. The caller owns the key
// and must free it.
static EVP_PKEY* keyOf(const std::string& seed) {
    return EVP_PKEY_new_raw_private_key(EVP_PKEY_ED25519, nullptr, reinterpret_cast<const u8*>(seed.data()), seed.size());
}

std::string SigningKey::publicText() const {
    EVP_PKEY* key = keyOf(seed);
    std::string bytes(32, '\0');
    std::size_t size = bytes.size();
    EVP_PKEY_get_raw_public_key(key, reinterpret_cast<u8*>(bytes.data()), &size);
    EVP_PKEY_free(key);
    // Two letters for the algorithm, 8 bytes of id and 32 bytes of key make the 42 bytes of a
    // minisign public key.
    return Make_Base64("Ed" + id + bytes);
}

std::string SigningKey::sign(const std::string& message) const {
    EVP_PKEY* key = keyOf(seed);
    EVP_MD_CTX* context = EVP_MD_CTX_new();
    std::string signature(64, '\0');
    std::size_t size = signature.size();
    // Ed25519 does its own hashing, so no digest is named, and the message must be signed in one
    // call.
    EVP_DigestSignInit(context, nullptr, nullptr, nullptr, key);
    EVP_DigestSign(context, reinterpret_cast<u8*>(signature.data()), &size, reinterpret_cast<const u8*>(message.data()), message.size());
    EVP_MD_CTX_free(context);
    EVP_PKEY_free(key);
    return signature;
}

// "Ed" marks a signature of the message itself, "ED" one of its BLAKE2b digest. The last line
// signs the signature together with the trusted comment, so a change to either one breaks it.
std::string SigningKey::signatureFile(const std::string& message, const std::string& comment, bool isOfDigest) const {
    const auto digest = Blake2b_Of(Bytes_Of(message));
    const std::string signature = sign(isOfDigest ? std::string(digest.begin(), digest.end()) : message);
    return "untrusted comment: signature\n" + Make_Base64((isOfDigest ? "ED" : "Ed") + id + signature) + "\ntrusted comment: " + comment + "\n" +
           Make_Base64(sign(signature + comment)) + "\n";
}

std::string Make_Manifest(const std::string& tag, const std::string& archive) {
    nlohmann::json manifest = {{"version", tag}};
    for (int platform = 0; platform < UpdatePlatforms; ++platform)
        manifest["artifacts"][UpdateFiles_ArchiveName(tag, platform)] = Sha256_Hex(Bytes_Of(archive));
    return manifest.dump();
}

std::string Make_LatestAnswer(const std::string& tag) {
    nlohmann::json release = {{"tag_name", tag}, {"draft", false}, {"prerelease", false}, {"body", "Faster karts."}};
    // The inner braces make an object with one key, and the first push_back turns the still empty
    // "assets" into an array.
    for (const char* name : {"manifest.json", "manifest.json.minisig"}) release["assets"].push_back({{"name", name}});
    for (int platform = 0; platform < UpdatePlatforms; ++platform) release["assets"].push_back({{"name", UpdateFiles_ArchiveName(tag, platform)}});
    return release.dump();
}
