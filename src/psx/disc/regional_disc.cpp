/*
 * Opens the disc images in the assets folder one after the other until one has a readable root
 * folder and the wanted boot file. `RegionalDisc_IsThere` keeps the answers in a static map
 * without a lock, so call it from one thread at a time.
 */
#include "psx/disc/regional_disc.h"

#include "core/files.h"
#include "psx/disc/assets.h"
#include "psx/disc/disc.h"

#include <SDL3/SDL_timer.h>
#include <map>

DiscImage RegionalDisc_FindImage(std::string_view bootFile) {
    std::vector<PlatEntry> entries;
    Plat_ListDir(Assets_GetDir(), entries);
    for (const PlatEntry& entry : entries) {
        if (!Path_HasBinSuffix(entry.name)) continue;
        DiscImage disc = DiscImage_Open(Path_Join(Assets_GetDir(), entry.name));
        // The order matters: the path search begins at the root that `Iso9660_ReadRoot` sets.
        if (disc && Iso9660_ReadRoot(disc) && Iso9660_FindPath(bootFile, disc)) return disc;
    }
    return {};
}

bool RegionalDisc_IsThere(std::string_view bootFile) {
    constexpr u64 KnownForMs = 1000;  // an answer is reused for this long, since each search opens disc images
    struct Answer {
        u64 until = 0;
        bool isThere = false;
    };
    static std::map<std::string, Answer, std::less<>> s_answers;
    Answer& answer = s_answers[std::string(bootFile)];
    // A new entry has `until` 0, so the first call for a name does search.
    if (const u64 now = SDL_GetTicks(); now >= answer.until) answer = {now + KnownForMs, bool(RegionalDisc_FindImage(bootFile))};
    return answer.isThere;
}
