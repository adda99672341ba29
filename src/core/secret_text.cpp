#include "core/secret_text.h"
#include "core/digest.h"
#include "core/types.h"
#include "platform/plat.h"

#include <cerrno>
#include <memory>
#include <mutex>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>
#include <string_view>

// AES-256-GCM: a random number (`NonceSize`), a seal that shows any change (`SealSize`), and the encrypted text.
static constexpr std::size_t KeySize = 32, NonceSize = 12, SealSize = 16;
static constexpr std::string_view Mark = "vek1:";
static constexpr const char* KeyName = "saved-rooms";

using Cipher = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

static u8* bytesOf(std::string& text) { return reinterpret_cast<u8*>(text.data()); }

static std::string randomBytes(std::size_t size) {
    std::string bytes(size, '\0');
    return RAND_bytes(bytesOf(bytes), int(size)) == 1 ? bytes : std::string();
}

static std::string readKey(bool mayMake) {
    static std::mutex s_lock;  // if two threads each made a new key, one of the keys would be lost
    const std::lock_guard guard(s_lock);
    std::string key;
    const bool isRead = Plat_SecretGet(KeyName, key), isMissing = !isRead && errno == ENOENT;
    if (isRead && key.size() == KeySize) return key;
    // A key that exists but can't be read at the moment must not be replaced: texts encrypted with it would be lost.
    key = mayMake && (isRead || isMissing) ? randomBytes(KeySize) : std::string();
    return !key.empty() && Plat_SecretSet(KeyName, key) ? key : std::string();
}

// Encrypts or decrypts `text` in place. False after a failure, such as a wrong seal.
static bool run(bool encrypts, std::string& key, std::string& nonce, std::string& owner, std::string& text, std::string& seal) {
    const Cipher cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    int length = 0;
    u8 rest[SealSize];
    const auto control = [&](int what) { return EVP_CIPHER_CTX_ctrl(cipher.get(), what, int(SealSize), seal.data()) == 1; };
    return EVP_CipherInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, bytesOf(key), bytesOf(nonce), encrypts) == 1 &&
           EVP_CipherUpdate(cipher.get(), nullptr, &length, bytesOf(owner), int(owner.size())) == 1 &&  // the seal also covers the owner, which isn't stored
           EVP_CipherUpdate(cipher.get(), bytesOf(text), &length, bytesOf(text), int(text.size())) == 1 && (encrypts || control(EVP_CTRL_GCM_SET_TAG)) &&
           EVP_CipherFinal_ex(cipher.get(), rest, &length) == 1 && (!encrypts || control(EVP_CTRL_GCM_GET_TAG));
}

static std::string toBase64(std::string bytes) {
    std::string text(4 * ((bytes.size() + 2) / 3) + 1, '\0');
    text.resize(std::size_t(EVP_EncodeBlock(bytesOf(text), bytesOf(bytes), int(bytes.size()))));
    return text;
}

static std::string fromBase64(std::string text) {
    std::string bytes(text.size(), '\0');
    const int length = EVP_DecodeBlock(bytesOf(bytes), bytesOf(text), int(text.size()));
    const std::size_t padding = text.ends_with("==") ? 2 : text.ends_with('=');
    bytes.resize(length < int(padding) ? 0 : std::size_t(length) - padding);
    return bytes;
}

std::string Secret_Protect(const std::string& text, std::string owner) {
    std::string key = readKey(true), nonce = randomBytes(NonceSize), secret = text, seal(SealSize, '\0');
    if (text.empty() || key.empty() || nonce.empty() || !run(true, key, nonce, owner, secret, seal)) return {};
    return std::string(Mark) + toBase64(nonce + seal + secret);
}

bool Secret_IsProtected(const std::string& text) { return text.starts_with(Mark); }

std::string Secret_Unprotect(const std::string& text, std::string owner) {
    const std::string bytes = Secret_IsProtected(text) ? fromBase64(text.substr(Mark.size())) : "";
    if (bytes.size() < NonceSize + SealSize) return {};
    std::string key = readKey(false), nonce = bytes.substr(0, NonceSize), seal = bytes.substr(NonceSize, SealSize), secret = bytes.substr(NonceSize + SealSize);
    return !key.empty() && run(false, key, nonce, owner, secret, seal) ? secret : std::string();
}

bool Secret_IsKeyReadable() {
    std::string key;
    return Plat_SecretGet(KeyName, key) || errno == ENOENT;
}

std::string Secret_NameOf(std::string_view text) {
    constexpr std::size_t Digits = 40;
    const std::string key = readKey(true);
    if (key.empty()) return {};  // without a key anybody could make the same digits
    std::array<u8, 32> seal{};
    HMAC(EVP_sha256(), key.data(), int(key.size()), Bytes_Of(text).data(), text.size(), seal.data(), nullptr);
    return Sha256_ToHex(seal).substr(0, Digits);
}
