// Opens a raw disc image and reads its sectors of 2352 bytes. The player's own disc is Disc_Current(); other regions' discs are opened beside it.
#pragma once
#include "core/types.h"
#include <cstdio>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace disc_sector {
inline constexpr u32 RawBytes = 2352, HeaderBytes = 16, SubheaderBytes = 8;
inline constexpr u32 StreamBytes = RawBytes - HeaderBytes;  // part of a raw sector that streams use: subheader, data and checksums
inline constexpr u32 DataBytes = 2048;                      // data in a sector of an ordinary file
inline constexpr u32 Limit = 0x7FFFFFFF / RawBytes + 1;     // no disc has a sector with this number or a higher one
}  // namespace disc_sector

struct DiscExtent {  // a file or folder on the disc: its first sector, and its size in bytes
    u32 sector, size;
    bool operator==(const DiscExtent&) const = default;
};
constexpr u32 DiscExtent_Sectors(DiscExtent file) { return file.size / disc_sector::DataBytes + (file.size % disc_sector::DataBytes != 0); }
u32 DiscExtent_StreamSectors(DiscExtent file);  // number of sectors of a stream, whose size counts either 2336 or 2048 bytes for each sector

struct CloseFile {
    void operator()(std::FILE* file) const { std::fclose(file); }
};
using FileHandle = std::unique_ptr<std::FILE, CloseFile>;

struct DiscImage {
    struct Known {  // positions and small files that were read once, so that no race waits for the drive again
        std::map<std::string, DiscExtent, std::less<>> places;
        std::map<std::string, std::vector<u8>, std::less<>> smallFiles;
    };
    FileHandle file;
    std::string path;
    DiscExtent root{};    // the disc's top folder; set by Iso9660_ReadRoot
    u32 sectorCount = 0;  // whole sectors in the image file
    bool isTestDisc = false;
    std::unique_ptr<Known> known = std::make_unique<Known>();

    explicit operator bool() const { return file != nullptr; }
};
DiscImage DiscImage_Open(const std::string& path);  // opens any file; Iso9660_ReadRoot checks whether it's a disc
const DiscImage& Disc_Current();

// All functions below return false if they can't read everything.
bool Disc_ReadRawSector(u32 sector, u8* raw, const DiscImage& disc = Disc_Current());
bool Disc_ReadUserData(u32 sector, u8* data, const DiscImage& disc = Disc_Current());
// `first` counts from the start of the file.
bool Disc_ReadFileSectors(DiscExtent file, u32 first, u32 count, void* out, const DiscImage& disc = Disc_Current());       // files: 2048 bytes of each sector
bool DiscImage_ReadFileSectors(DiscExtent file, u32 first, u32 count, void* out, const DiscImage& disc = Disc_Current());  // streams: 2336 bytes of each
bool DiscFile_ReadHead(DiscExtent file, void* out, u32 size, const DiscImage& disc = Disc_Current());
