/*
 * Computes digests and checksums with OpenSSL and zlib, and turns digests into lower-case hex
 * text. Data that is in memory as a whole goes through digestOf, while Sha256 takes it in pieces:
 * any number of add calls, then one finish. A failed OpenSSL call ends in an exception, so no
 * caller gets a half-made digest.
 */
#include "core/digest.h"

#include <openssl/evp.h>
#include <stdexcept>
#include <zlib.h>

static void require(int done) {
    if (done != 1) throw std::runtime_error("The digest could not be made");
}

// Size must be the digest length of `method`, since OpenSSL writes that many bytes whatever the
// array holds.
template <std::size_t Size> static std::array<u8, Size> digestOf(const EVP_MD* method, Bytes data) {
    std::array<u8, Size> digest;
    require(EVP_Digest(data.data(), data.size(), digest.data(), nullptr, method, nullptr));
    return digest;
}

struct Sha256::State {
    EVP_MD_CTX* context = EVP_MD_CTX_new();
    ~State() { EVP_MD_CTX_free(context); }
};

Sha256::Sha256() : m_state(std::make_unique<State>()) { require(EVP_DigestInit_ex(m_state->context, EVP_sha256(), nullptr)); }
Sha256::~Sha256() = default;
void Sha256::add(Bytes data) { require(EVP_DigestUpdate(m_state->context, data.data(), data.size())); }

// Ends the calculation: the context isn't started again, so nothing can be added afterwards.
std::array<u8, 32> Sha256::finish() {
    std::array<u8, 32> digest;
    require(EVP_DigestFinal_ex(m_state->context, digest.data(), nullptr));
    return digest;
}

std::string Sha256_ToHex(const std::array<u8, 32>& digest) {
    std::string hex;
    hex.reserve(64);
    for (const u8 byte : digest) {
        hex += "0123456789abcdef"[byte >> 4];
        hex += "0123456789abcdef"[byte & 15];
    }
    return hex;
}

std::string Sha256_Hex(Bytes data) { return Sha256_ToHex(digestOf<32>(EVP_sha256(), data)); }

static char lowerHexDigit(char c) { return c >= 'A' && c <= 'F' ? static_cast<char>(c + ('a' - 'A')) : c; }

bool Text_IsLowerHex(std::string_view text, std::size_t length) { return text.size() == length && text.find_first_not_of("0123456789abcdef") == text.npos; }
bool Hex64_IsLowerDigest(std::string_view text) { return Text_IsLowerHex(text, 64); }

// `expected` may use capital letters, but `lowerHex` may not. A wrong length or a character that
// isn't hex gives false.
bool Sha256Hex_Equals(std::string_view expected, std::string_view lowerHex) {
    if (expected.size() != 64 || !Hex64_IsLowerDigest(lowerHex)) return false;
    for (std::size_t i = 0; i < 64; ++i)
        if (lowerHexDigit(expected[i]) != lowerHex[i]) return false;
    return true;
}

std::array<u8, 20> Sha1_Of(Bytes data) { return digestOf<20>(EVP_sha1(), data); }
std::string Uuid_OfUrl(std::string_view url) {
    // The length is given because the bytes contain a zero, at which the text would otherwise end.
    std::string name("\x6B\xA7\xB8\x11\x9D\xAD\x11\xD1\x80\xB4\0\xC0\x4F\xD4\x30\xC8", 16);  // the namespace for URLs, from RFC 4122
    // SHA-1 gives 20 bytes, of which the UUID uses the first 16.
    auto id = Sha1_Of(Bytes_Of(name.append(url)));
    id[6] = (id[6] & 0x0F) | 0x50;  // UUID version 5
    id[8] = (id[8] & 0x3F) | 0x80;  // UUID variant of RFC 4122
    std::string text;
    for (std::size_t i = 0; i < 16; ++i) {
        if (i == 4 || i == 6 || i == 8 || i == 10) text += '-';
        text += {"0123456789abcdef"[id[i] >> 4], "0123456789abcdef"[id[i] & 15]};
    }
    return text;
}

std::array<u8, 64> Blake2b_Of(Bytes data) { return digestOf<64>(EVP_blake2b512(), data); }
u32 Crc32_Of(Bytes data) { return static_cast<u32>(crc32_z(0, data.data(), data.size())); }

// `hash` is the start value. Passing in an earlier result continues over the next piece of data.
u32 Fnv1a32(Bytes data, u32 hash) {
    for (const u8 byte : data) hash = (hash ^ byte) * 0x01000193u;
    return hash;
}

u64 Fnv1a64(Bytes data, u64 hash) {
    for (const u8 byte : data) hash = (hash ^ byte) * 0x100000001B3u;
    return hash;
}
