#include "ap/session/ws_libraries.h"

#include <SDL3/SDL_version.h>
#include <asio/version.hpp>
#include <curl/curl.h>
#include <nlohmann/json.hpp>
#include <openssl/crypto.h>
#include <utf8proc.h>
#include <websocketpp/version.hpp>
#include <zlib.h>

static std::string version(int major, int minor, int patch) { return std::to_string(major) + '.' + std::to_string(minor) + '.' + std::to_string(patch); }

// Returns the libraries' names and versions. For a linked library it is the version that really runs, which may differ from that of its headers.
std::string Libraries_Versions() {
    const int sdl = SDL_GetVersion();
    return "websocketpp " + version(websocketpp::major_version, websocketpp::minor_version, websocketpp::patch_version) + ", asio " +
           version(ASIO_VERSION / 100000, ASIO_VERSION / 100 % 1000, ASIO_VERSION % 100) + ", json " +
           version(NLOHMANN_JSON_VERSION_MAJOR, NLOHMANN_JSON_VERSION_MINOR, NLOHMANN_JSON_VERSION_PATCH) + ", SDL " +
           version(SDL_VERSIONNUM_MAJOR(sdl), SDL_VERSIONNUM_MINOR(sdl), SDL_VERSIONNUM_MICRO(sdl)) + ", OpenSSL " + OpenSSL_version(OPENSSL_VERSION_STRING) +
           ", curl " + curl_version_info(CURLVERSION_NOW)->version + ", zlib " + zlibVersion() + ", utf8proc " + utf8proc_version();
}
