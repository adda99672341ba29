// Makes the image of the test disc, with an ISO 9660 file system.
#pragma once
#include "payload.h"
#include <string>

struct DiscFile {
    std::string path;  // upper case, with '/' between folders
    Blob data;
    bool streamed = false;  // true for music, voices and film: `data` consists of sectors of `StreamSectorBytes`, with their subheaders
};

enum class SectorForm { Raw, Cooked };  // `Raw`: 2352 bytes a sector; `Cooked`: the 2048 bytes of user data
Blob DiscImage_Make(const std::vector<DiscFile>& files, SectorForm form);
// `path` "": the root folder. Throws if the path is unknown.
u32 DiscImage_SectorOf(const std::vector<DiscFile>& files, std::string_view path);
inline constexpr u32 VolumeSector = 16;
