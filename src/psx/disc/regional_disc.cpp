#include "psx/disc/regional_disc.h"

#include "core/files.h"
#include "psx/disc/assets.h"
#include "psx/disc/disc.h"

DiscImage RegionalDisc_FindImage(std::string_view bootFile) {
    std::vector<PlatEntry> entries;
    Plat_ListDir(Assets_GetDir(), entries);
    for (const PlatEntry& entry : entries) {
        if (!Path_HasBinSuffix(entry.name)) continue;
        DiscImage disc = DiscImage_Open(Path_Join(Assets_GetDir(), entry.name));
        if (disc && Iso9660_ReadRoot(disc) && Iso9660_FindPath(bootFile, disc)) return disc;
    }
    return {};
}
