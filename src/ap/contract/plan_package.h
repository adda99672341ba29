// A custom track's package as a seed describes it.
#pragma once
#include "ap/contract/track_fill.h"

namespace PackageOffer {  // what a package's level offers: kinds of races, VEK letters and Quenna
inline constexpr u32 TimeTrial = 1, Arcade = 2, Relic = 4, Letters = 8, Quenna = 16;
}

struct PinnedFiles {
    std::string levSha256, vrmSha256;
    i32 levBytes = 0, vrmBytes = 0;
};
struct PlanPackage {
    std::string trackId() const { return "custom" + id.substr(id.find('/')); }  // id of the package's track, like "custom/corvel-point/1.2.0"

    std::string id, contentId, uuid, revision, displayName, author;
    PinnedFiles files;
    i32 laps = 0;
    u32 offers = 0;  // bits of PackageOffer

    bool hasRelicFiles = false;  // true: the Relic Race uses a level of its own, whose files are `relicFiles`
    PinnedFiles relicFiles;
    std::string relicRevision;
    bool hasRelicTargets = false;
    RelicTargets relicTargets;

    TrackFill fill;
    // Measured in the level file; -1 when the seed doesn't say. `superTurboPads` and `aiNav` (lanes for computer karts) are 0 or 1, the others are counts.
    i32 superTurboPads = -1, weaponCrates = -1, fruitCrates = -1, looseFruit = -1, checkpoints = -1, aiNav = -1;

    i32 bigfileIndex = -1;  // index of the level in the patched disc's archive; -1: no patch
    std::string patchSha256, patchName;
};
PlanPackage ValidatePackageRecord(const Json& package);
