// A disc image: the file system and the sectors around the files.
#pragma once
#include "payload.h"
#include <string>

struct DiscFile {
    std::string path;  // upper case, with '/'
    Blob data;
    bool streamed = false;  // true: `data` consists of sectors that begin with their subheaders
};

enum class SectorForm { Raw, Cooked };  // 2352 bytes with sync and headers, or the 2048 bytes of user data alone
Blob DiscImage_Make(const std::vector<DiscFile>& files, SectorForm form);
u32 DiscImage_SectorOf(const std::vector<DiscFile>& files, std::string_view path);  // number of a file's first sector; "": the root folder's
inline constexpr u32 VolumeSector = 16;
