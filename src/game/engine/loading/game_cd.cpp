/*
 * Looks up files on the disc by name and loads the archive's directory into the game's memory,
 * where later reads find it through GameGlobals::bigfile.
 */
#include "game/engine/loading/game_cd.h"

#include "core/fatal.h"
#include "game/engine/game_globals.h"
#include "game/engine/mempack.h"
#include "game/engine/sound/xa.h"
#include "psx/disc/assets.h"
#include "psx/disc/disc_image.h"

#include <algorithm>

using disc_sector::DataBytes;

bool GameCd_SearchFile(CdFileRecord* out, const char* name) {
    // XA sound streams from the same drive, so it has to stop before the search.
    if (Globals().xaState) Xa_Stop();
    return Cd_SearchFileRecord(out, name);
}

ArchiveDirectory* GameCd_LoadBigfileDirectory(const char* name) {
    static constexpr u32 MostSectors = 8, MostEntries = (MostSectors * DataBytes - sizeof(ArchiveDirectory)) / sizeof(ArchiveEntry);
    CdFileRecord file;
    if (!GameCd_SearchFile(&file, name)) return nullptr;
    auto* directory = static_cast<ArchiveDirectory*>(AllocMem(MostSectors * DataBytes));
    // The archive is far longer than its directory, so the read is cut to the 8 sectors allocated.
    Cd_ReadOrStop(file.position, directory, std::min(MostSectors, DiscExtent_Sectors({0, file.size})));
    // Must come before entryCount is used for the new size below.
    if (directory->entryCount > MostEntries)
        Native_Fatal("VEK Native - Disc", ("The game archive BIGFILE.BIG is damaged. Please replace or move away " + Assets_SourceOf("BIGFILE.BIG")).c_str());
    // Stored after the read, which would overwrite it.
    directory->position = file.position;
    // Works on the last allocation, so nothing else may be allocated since AllocMem above.
    MemPack_ReallocLast(i32(sizeof(ArchiveDirectory) + directory->entryCount * sizeof(ArchiveEntry)));
    Globals().bigfile = directory;
    return directory;
}
