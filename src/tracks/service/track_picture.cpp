/*
 * Provides a track's picture as 16-bit texels, from a cache or from its source. A photo of the
 * service is a JPEG that is checked, decoded, cropped and scaled, then cached under the track's
 * number with the number of its download. A repository picture already consists of texels and is
 * accepted only if size and checksum match, whether it comes from the cache or the source. Both
 * ways return an empty picture when they can't get a valid one, and a cache that can't be written
 * doesn't spoil the result.
 */
#include "tracks/service/track_picture.h"

#include "core/files.h"
#include "core/refusal.h"
#include "tracks/service/catalogue_source.h"
#include "tracks/service/service_http.h"
#include "tracks/service/service_records.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <memory>

#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_ONLY_JPEG
#define STBI_NO_STDIO
#define STBI_MALLOC(size) std::calloc(1, size)  // filled with 0: for a damaged photo, the decoder can read tables that it hasn't written
// stb_image needs all three memory macros or none, and they must come before its include.
#define STBI_REALLOC(memory, size) std::realloc(memory, size)
#define STBI_FREE(memory) std::free(memory)
#include <stb/stb_image.h>

namespace {
constexpr std::size_t Texels = TrackPictureWidth * TrackPictureHeight, TexelBytes = Texels * 2;
constexpr std::size_t MostJpegBytes = 1 << 20;
constexpr int LongestSide = 2048;
constexpr char Magic[4] = {'C', 'T', 'P', '1'};
constexpr std::size_t HeaderBytes = 8;  // `Magic` and the number of the photo's download (i32)
}  // namespace

static TrackPicture texelsOf(const u8* data) {
    TrackPicture picture(Texels);
    std::memcpy(picture.data(), data, TexelBytes);
    // Keeps the rule that no texel is 0, as `meanOf` does for photos. 1 differs only in the lowest
    // bit of red.
    std::ranges::replace(picture, u16(0), u16(1));
    return picture;
}

static void saveCache(const std::string& path, Bytes data) {  // if this fails, the picture is fetched again next time
    if (Dir_CreateParents(path)) File_WriteWhole(path, data);
}

// False if a code table has more than 256 codes: the decoder would write out of bounds. `Mark` begins each block of tables. If other data contains these bytes
// too, a good photo may be refused.
static bool hasSoundTables(Bytes file) {
    constexpr u8 Mark[] = {0xFF, 0xC4};
    constexpr int MostCodes = 256;
    // Reads 0 past the end, so a file that is cut off can't cause a read out of bounds.
    const auto byteAt = [&](std::size_t at) { return at < file.size() ? file[at] : 0; };
    for (auto mark = file.begin(); (mark = std::search(mark, file.end(), std::begin(Mark), std::end(Mark))) != file.end(); ++mark) {
        // Skips the mark and the two length bytes, so `at` is the first byte of a table: one byte
        // of identification, 16 counts of codes by length, then the codes. The length, high byte
        // first, includes its own two bytes. A block of length 31 leaves 29, which one table with
        // 12 codes uses up exactly: 17 + 12. `left` falls by at least 17 each round, so the loop
        // ends.
        std::size_t at = static_cast<std::size_t>(mark - file.begin()) + 4;
        for (int left = byteAt(at - 2) * 256 + byteAt(at - 1) - 2; left > 0;) {
            int codes = 0;
            for (std::size_t length = 1; length <= 16; ++length) codes += byteAt(at + length);
            if (codes > MostCodes) return false;
            at += 17 + codes;
            left -= 17 + codes;
        }
    }
    return true;
}

// False for a photo with very many passes, which could keep the decoder busy for long. `Mark` begins each pass.
static bool hasFewPasses(Bytes file) {
    constexpr u8 Mark[] = {0xFF, 0xDA};
    constexpr int MostPasses = 32;
    int passes = 0;
    for (auto mark = file.begin(); (mark = std::search(mark, file.end(), std::begin(Mark), std::end(Mark))) != file.end(); ++mark)
        if (++passes > MostPasses) return false;
    return true;
}

// The box must hold at least one pixel, or the division by `count` fails. The caller makes sure of
// that.
static u16 meanOf(const u8* pixels, int width, int left, int right, int top, int bottom) {
    u32 sums[3] = {};
    for (int y = top; y < bottom; ++y)
        for (int x = left; x < right; ++x)
            for (int channel = 0; channel < 3; ++channel) sums[channel] += pixels[(y * width + x) * 3 + channel];
    const u32 count = (right - left) * (bottom - top);
    // Cuts each channel from 8 to 5 bits, with red lowest and blue highest. The mean color 255,
    // 128, 0 gives 31 | 16 << 5 = 543.
    const u16 texel = static_cast<u16>(sums[0] / count >> 3 | (sums[1] / count >> 3) << 5 | (sums[2] / count >> 3) << 10);
    return std::max<u16>(texel, 1);
}

TrackPicture TrackPicture_DecodeJpeg(Bytes file) {
    if (file.size() < 4 || file.size() > MostJpegBytes || file[0] != 0xFF || file[1] != 0xD8 || !hasSoundTables(file) || !hasFewPasses(file)) return {};
    const int size = static_cast<int>(file.size());
    int width = 0, height = 0, channels = 0;
    if (!stbi_info_from_memory(file.data(), size, &width, &height, &channels)) return {};
    // The size is checked from the header alone, before the decoder allocates pixels. At 2048 by
    // 2048 with three channels, these take about 12.6 MB.
    if (width < 1 || height < 1 || width > LongestSide || height > LongestSide) return {};
    const std::unique_ptr<u8, void (*)(void*)> pixels(stbi_load_from_memory(file.data(), size, &width, &height, &channels, 3), stbi_image_free);
    if (!pixels) return {};

    // Cuts the photo to 3:2, the shape of the picture on the screen.
    const bool isWide = 3 * height < 2 * width;
    // A photo of 1000 by 600 is too wide and is cut to 900 by 600, with `left` = 50. One of 600 by
    // 800 is cut to 600 by 400, with `top` = 200. The minimum of 1 matters for photos that are one
    // pixel wide.
    const int cropWidth = isWide ? std::max(height * 3 / 2, 1) : width, cropHeight = isWide ? height : std::max(width * 2 / 3, 1);
    const int left = (width - cropWidth) / 2, top = (height - cropHeight) / 2;
    TrackPicture picture;
    for (int y = 0; y < TrackPictureHeight; ++y)
        for (int x = 0; x < TrackPictureWidth; ++x) {
            // Each texel averages its own box of pixels. If the photo is smaller than the picture,
            // x0 and x1 can be equal before the `max`; the box then takes one pixel, which several
            // texels share.
            const int x0 = cropWidth * x / TrackPictureWidth, x1 = std::max(cropWidth * (x + 1) / TrackPictureWidth, x0 + 1);
            const int y0 = cropHeight * y / TrackPictureHeight, y1 = std::max(cropHeight * (y + 1) / TrackPictureHeight, y0 + 1);
            picture.push_back(meanOf(pixels.get(), width, left + x0, left + x1, top + y0, top + y1));
        }
    return picture;
}

static TrackPicture readServiceCache(const std::string& path, i32 downloadId) {
    const auto data = File_ReadWhole(path, HeaderBytes + TexelBytes);
    if (!data || data->size() != HeaderBytes + TexelBytes || std::memcmp(data->data(), Magic, sizeof Magic) != 0) return {};
    i32 id;
    std::memcpy(&id, data->data() + sizeof Magic, sizeof id);
    // A different download number makes the cached picture outdated, so it is fetched again.
    // Without a known number, any cached picture of the track will do.
    return !downloadId || id == downloadId ? texelsOf(data->data() + HeaderBytes) : TrackPicture();
}

TrackPicture TrackPicture_FetchFromService(i32 trackId, const DedavMediaFile& picture, const std::string& cacheFolder) {
    const std::string cache = Path_Join(cacheFolder, std::to_string(trackId) + ".bin");
    if (TrackPicture cached = readServiceCache(cache, picture.id); !cached.empty()) return cached;
    // The path must belong to this very track, because the cache file is named after the track's
    // number.
    if (!picture.path.starts_with("/api/v3/tracks/" + std::to_string(trackId) + "/downloads/")) return {};
    const auto photo = Refusal_Catch(nullptr, [&] { return TrackService_GetFromService(picture.path, MostJpegBytes); });
    TrackPicture decoded = TrackPicture_DecodeJpeg(photo);
    if (decoded.empty()) return {};

    std::vector<u8> file(HeaderBytes + TexelBytes);
    std::memcpy(file.data(), Magic, sizeof Magic);
    std::memcpy(file.data() + sizeof Magic, &picture.id, sizeof picture.id);
    std::memcpy(file.data() + HeaderBytes, decoded.data(), TexelBytes);
    saveCache(cache, file);
    return decoded;
}

TrackPicture TrackPicture_LoadCached(const DedavMediaFile& picture, const std::string& cacheFolder) {
    const auto isWanted = [&](const std::vector<u8>& data) {
        // Used for cached and fetched data alike, so a damaged cache file is simply fetched again.
        return data.size() == TexelBytes && picture.size == int(TexelBytes) && Crc32_Of(data) == picture.crc32;
    };
    char name[32];
    // The checksum is part of the name, so a changed picture gets a new cache file instead of
    // colliding with the old one.
    std::snprintf(name, sizeof name, "catalogue-%08x.bin", picture.crc32);
    const std::string cache = Path_Join(cacheFolder, name);
    if (const auto data = File_ReadWhole(cache, TexelBytes); data && isWanted(*data)) return texelsOf(data->data());

    const bool isSafe = picture.path.starts_with("tracks/") && picture.path.find("..") == picture.path.npos;
    if (!isSafe) return {};
    const auto data = Refusal_Catch(nullptr, [&] { return TrackCatalogue_ReadSource(picture.path, TexelBytes); });
    if (!isWanted(data)) return {};
    // Saves the bytes as fetched. After `texelsOf` has replaced zeros, they might no longer match
    // the checksum at the next start.
    saveCache(cache, data);
    return texelsOf(data.data());
}
