// Folders of a disc.
#pragma once
#include "core/digest.h"
#include "psx/disc/disc_image.h"
#include <optional>

struct IsoRecord {  // a file or folder, as its folder lists it
    DiscExtent extent;
    bool isFolder;
    std::string_view name;
    u32 bytes;  // of the record
};
std::optional<IsoRecord> Iso9660_ParseDirRecord(Bytes room);
bool Iso9660_NameMatches(std::string_view a, std::string_view b);  // without case and without the version ";1"
bool Iso9660_ReadRoot(DiscImage& disc);                            // false: no raw image of a disc
// '/' or '\' between the names; a leading one is ignored.
std::optional<DiscExtent> Iso9660_FindPath(std::string_view path, const DiscImage& disc = Disc_Current());
