// Stores secrets such as a room's password in files that only the user can read.
#include "platform/plat.h"
#include "platform/user_folders.h"

#include <cerrno>
#include <sys/stat.h>

static constexpr std::size_t LongestSecret = 64 << 10;

static std::string pathOf(const std::string& key) {  // path of the secret's file; empty if the key is empty or the user's data folder is unknown
    const std::string own = User_OwnDataFolder();
    if (own.empty() || key.empty()) return {};
    mkdir((own + "/secrets").c_str(), 0700);
    std::string path = own + "/secrets/";
    for (const char c : key) {
        const bool isPlain = (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '-' || c == '_';
        if (isPlain)
            path += c;
        else
            (path += '%').append({"0123456789ABCDEF"[static_cast<u8>(c) >> 4], "0123456789ABCDEF"[c & 15]});
    }
    return path;
}

bool Plat_SecretSet(const std::string& key, const std::string& secret) {
    const std::string path = pathOf(key);
    if (secret.empty()) return Plat_Remove(path) || errno == ENOENT;
    return secret.size() <= LongestSecret && Plat_WriteWhole(path, secret.data(), secret.size(), true);
}

bool Plat_SecretGet(const std::string& key, std::string& secret) {
    std::FILE* const file = Plat_Open(pathOf(key), "rb");  // follows a link, as `Plat_WriteWhole` does when a secret is stored
    secret.resize(file ? LongestSecret : 0);
    if (!file) return false;
    errno = ENOENT;  // an empty secret counts as missing
    secret.resize(std::fread(secret.data(), 1, secret.size(), file));
    const int error = errno;
    std::fclose(file);
    errno = error;
    return !secret.empty();
}
