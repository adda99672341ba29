// Finds files on a disc by their paths, in the file system ISO 9660.
#pragma once
#include "core/digest.h"
#include "psx/disc/disc_image.h"
#include <optional>

struct IsoRecord {
    DiscExtent extent;
    bool isFolder;
    std::string_view name;
    u32 bytes;  // length of the record
};
std::optional<IsoRecord> Iso9660_ParseDirRecord(Bytes entries);
bool Iso9660_NameMatches(std::string_view a, std::string_view b);  // ignores case and the version ";1"
bool Iso9660_ReadRoot(DiscImage& disc);                            // sets `disc.root`; false: the file isn't a raw disc image, or its file system can't be read
// Names in `path` are separated by '/' or '\'.
std::optional<DiscExtent> Iso9660_FindPath(std::string_view path, const DiscImage& disc = Disc_Current());
