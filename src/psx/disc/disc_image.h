// A raw disc image with sectors of 2352 bytes.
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

struct DiscExtent {  // a file or folder on the disc; `size` in bytes
    u32 sector, size;
    bool operator==(const DiscExtent&) const = default;
};
constexpr u32 DiscExtent_Sectors(DiscExtent file) { return file.size / disc_sector::DataBytes + (file.size % disc_sector::DataBytes != 0); }
u32 DiscExtent_StreamSectors(DiscExtent file);  // A stream's size counts either 2336 or 2048 bytes for each sector.

struct CloseFile {
    void operator()(std::FILE* file) const { std::fclose(file); }
};
using FileHandle = std::unique_ptr<std::FILE, CloseFile>;

struct DiscImage {
    struct Known {  // positions of files and whole small files, kept so that no race waits for the drive to read them again
        std::map<std::string, DiscExtent, std::less<>> places;
        std::map<std::string, std::vector<u8>, std::less<>> smallFiles;
    };
    FileHandle file;
    std::string path;
    DiscExtent root{};
    u32 sectorCount = 0;
    bool isTestDisc = false;
    std::unique_ptr<Known> known = std::make_unique<Known>();

    explicit operator bool() const { return file != nullptr; }
};
DiscImage DiscImage_Open(const std::string& path);  // opens any file; `Iso9660_ReadRoot` checks whether the file is a disc
const DiscImage& Disc_Current();

// The functions below return false if they can't read everything.
bool Disc_ReadRawSector(u32 sector, u8* raw, const DiscImage& disc = Disc_Current());
bool Disc_ReadUserData(u32 sector, u8* data, const DiscImage& disc = Disc_Current());
// `first` counts from the start of the file.
bool Disc_ReadFileSectors(DiscExtent file, u32 first, u32 count, void* out, const DiscImage& disc = Disc_Current());  // 2048 bytes of each sector
// for streams: 2336 bytes of each sector
bool DiscImage_ReadFileSectors(DiscExtent file, u32 first, u32 count, void* out, const DiscImage& disc = Disc_Current());
bool DiscFile_ReadHead(DiscExtent file, void* out, u32 size, const DiscImage& disc = Disc_Current());
