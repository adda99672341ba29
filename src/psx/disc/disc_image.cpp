/*
 * Opens a raw disc image and copies a chosen range of bytes out of each sector asked for. The
 * sector readers differ only in that range and in how they turn a place in a file into a sector
 * number; they all end in `readParts`, which checks the request against the image, seeks once and
 * reads on in batches. Each read moves the image's one file position, so two threads must not read
 * through the same `DiscImage` at once.
 */
#include "psx/disc/disc_image.h"

#include "core/dev_switches.h"
#include "platform/plat.h"

#include <SDL3/SDL_timer.h>
#include <algorithm>
#include <cstring>
#include <mutex>

using namespace disc_sector;

static constexpr u32 SectorsAtOnce = 16;

// A size that divides evenly by 2336 is taken to count 2336 bytes for each sector, other sizes
// 2048: both 23360 and 20480 give 10 sectors.
u32 DiscExtent_StreamSectors(DiscExtent file) { return file.size % StreamBytes ? DiscExtent_Sectors(file) : file.size / StreamBytes; }

DiscImage DiscImage_Open(const std::string& path) {
    DiscImage disc;
    disc.file.reset(Plat_OpenLinked(path));
    if (disc) std::setvbuf(disc.file.get(), nullptr, _IONBF, 0);  // no buffer, since whole sectors are read from changing positions
    if (!disc || std::fseek(disc.file.get(), 0, SEEK_END) != 0) return {};
    const long size = std::ftell(disc.file.get());
    if (size < 0) return {};
    disc.path = path;
    // An incomplete sector at the end isn't counted. The cap keeps byte offsets within a signed
    // 32-bit `long`: the last sector it allows, 913045, begins at byte 2147481840.
    disc.sectorCount = u32(std::min<u64>(u64(size) / RawBytes, Limit));
    return disc;
}

static bool hasHeader(const u8* raw) {
    static constexpr u8 Sync[12] = {0, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0};
    return std::memcmp(raw, Sync, sizeof Sync) == 0 && raw[15] == 2;
}

// Imitates a slow drive, for developers. Sectors that were read before take no extra time.
static void waitForSlowDrive(u32 first, u32 count) {
    const int delay = Dev_Switches().slowDisc;
    if (delay <= 0) return;
    static std::mutex lock;
    static std::vector<bool> isKept(Limit);
    std::unique_lock hold(lock);
    const auto begin = isKept.begin() + first, end = begin + count;
    if (std::find(begin, end, false) == end) return;
    std::fill(begin, end, true);
    // Waiting without the lock lets other threads pass if their sectors are marked already.
    hold.unlock();
    SDL_Delay(u32(delay));
}

// `offset`, `length`: the bytes that are copied from each sector
static bool readParts(const DiscImage& disc, u32 first, u32 count, u32 offset, u32 length, u8* out) {
    // Comparing `count` with a difference avoids a sum that could overflow. The ~0 from `placeOf`
    // fails here too, as `sectorCount` is at most `Limit`.
    if (!disc || first > disc.sectorCount || count > disc.sectorCount - first) return false;
    waitForSlowDrive(first, count);
    if (count && std::fseek(disc.file.get(), long(first) * RawBytes, SEEK_SET) != 0) return false;
    u8 raw[SectorsAtOnce * RawBytes];
    while (count) {
        const u32 now = std::min(count, SectorsAtOnce);
        if (std::fread(raw, RawBytes, now, disc.file.get()) != now) return false;
        for (u32 i = 0; i < now; ++i, out += length) {
            if (!hasHeader(raw + i * RawBytes)) return false;
            std::memcpy(out, raw + i * RawBytes + offset, length);
        }
        count -= now;
    }
    return true;
}

bool Disc_ReadRawSector(u32 sector, u8* raw, const DiscImage& disc) { return readParts(disc, sector, 1, 0, RawBytes, raw); }

bool Disc_ReadUserData(u32 sector, u8* data, const DiscImage& disc) { return readParts(disc, sector, 1, HeaderBytes + SubheaderBytes, DataBytes, data); }

// ~0: the file or the disc has too few sectors
static u32 placeOf(DiscExtent file, u32 sectors, u32 first, u32 count) {
    // With both numbers below `Limit`, the sum can't wrap round to a low sector number.
    const bool inside = first <= sectors && count <= sectors - first && file.sector < Limit && first < Limit;
    return inside ? file.sector + first : ~0u;
}

bool Disc_ReadFileSectors(DiscExtent file, u32 first, u32 count, void* out, const DiscImage& disc) {
    const u32 place = placeOf(file, DiscExtent_Sectors(file), first, count);
    return readParts(disc, place, count, HeaderBytes + SubheaderBytes, DataBytes, static_cast<u8*>(out));
}

bool DiscImage_ReadFileSectors(DiscExtent file, u32 first, u32 count, void* out, const DiscImage& disc) {
    const u32 place = placeOf(file, DiscExtent_StreamSectors(file), first, count);
    return readParts(disc, place, count, HeaderBytes, StreamBytes, static_cast<u8*>(out));
}

bool DiscFile_ReadHead(DiscExtent file, void* out, u32 size, const DiscImage& disc) {
    if (size > file.size) return false;
    const u32 whole = size / DataBytes, rest = size % DataBytes;
    if (!Disc_ReadFileSectors(file, 0, whole, out, disc)) return false;
    // The last part goes through a buffer, so `out` needs room for no more than `size` bytes: 5000
    // bytes are two whole sectors and 904 bytes of the third.
    u8 last[DataBytes];
    if (rest && !Disc_ReadFileSectors(file, whole, 1, last, disc)) return false;
    std::memcpy(static_cast<u8*>(out) + whole * DataBytes, last, rest);
    return true;
}
