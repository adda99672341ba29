// Finds out whether the seed's generator is newer than this program knows.
#include "ap/contract/seed.h"
#include "ap/contract/slot_options.h"
#include "core/log.h"
#include "core/version.h"
#include "game/asks/seed_display.h"

// Returns null unless the seed's version can be parsed and is newer than `SeedPairVersion`. The
// last version is remembered, so repeated calls return the same lines and log only once; an older
// or unreadable version clears it, and a newer one is then logged again. The lines are static and
// change with the next newer version.
const SeedVersionLines* ApVersion_CheckSeedPair() {
    static std::string s_lastVersion;
    static SeedVersionLines s_lines;
    const std::string& version = ContentPlan_Options().worldVersion;
    VersionParts seed, own;
    Version_Parse(SeedPairVersion, own);
    if (!Version_Parse(version, seed) || seed <= own) {
        s_lastVersion.clear();
        return nullptr;
    }
    if (version == s_lastVersion) return &s_lines;
    s_lastVersion = version;
    const std::string number = version.substr(version.find_first_of("0123456789"));
    s_lines = {"THIS SEED WAS BUILT WITH VEK-AP v" + number, "You are on v" + std::string(SeedPairVersion) + "."};
    ApLog_Print("[AP UPD] seed pair version %s > client %s\n", number.c_str(), SeedPairVersion.data());
    return &s_lines;
}
