/*
 * Reads catalogue files by relative name, from a developer folder if one is set and otherwise from
 * the public host. Callers use the same names for both.
 */
#include "tracks/service/catalogue_source.h"

#include "core/files.h"
#include "core/publisher_settings.h"
#include "core/refusal.h"
#include "core/text.h"
#include "tracks/service/service_http.h"

#include <cstdlib>

const char* TrackCatalogue_DevFolder() {
    // The environment is read once, at the first call, so later changes have no effect. An empty
    // value counts as unset.
    static const char* const folder = std::getenv("VEK_DEV_TRACK_CATALOGUE");
    return folder && *folder ? folder : nullptr;
}

static std::string encodePath(std::string_view path) {
    std::string encoded;
    // Encodes the parts between slashes one by one, so the slashes stay separators: "tracks/a b/x"
    // becomes "tracks/a%20b/x".
    for (std::size_t slash; (slash = path.find('/')) != path.npos; path.remove_prefix(slash + 1)) encoded += Url_PercentEncode(path.substr(0, slash)) + '/';
    return encoded + Url_PercentEncode(path);
}

std::vector<u8> TrackCatalogue_ReadSource(const std::string& name, std::size_t limit) {
    const char* folder = TrackCatalogue_DevFolder();
    if (!folder) return TrackService_HttpGet(Publisher::RawFileHost, std::string(Publisher::CataloguePath) + encodePath(name), limit);
    auto data = File_ReadWhole(Path_Join(folder, name), limit);
    if (!data || data->empty()) throw Refusal("Cannot read " + name);
    return std::move(*data);
}
