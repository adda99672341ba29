#include "ap/runtime/seed_track.h"

#include "ap/contract/plan_package.h"
#include "ap/contract/seed.h"
#include "core/ids/item.h"
#include "core/log.h"
#include "game/asks/custom_tracks.h"
#include "psx/disc/assets.h"
#include "tracks/runtime/active_track.h"
#include "tracks/store/package_store.h"

using namespace ids;

// Whatever the package is called there: the files decide.
static std::string findPin(const PinnedFiles& files) {
    std::string found;
    const auto isFile = [](const PackageFile* file, const std::string& sha256) { return file && file->sha256 == sha256; };
    PackageScan scan = {.visit = [](const InstalledRevisionRecord&) {}};
    scan.filter = [&](const std::string& pin, const CustomPackageManifest* manifest) {
        if (manifest && isFile(manifest->file("lev"), files.levSha256) && isFile(manifest->file("vrm"), files.vrmSha256)) found = pin;
        return false;  // it is checked when it is loaded
    };
    PackageStore_Scan(PackageStore_Folder(Assets_GetDir()), scan);
    return found;
}

void SeedTrack_Leave() {
    if (!ActiveTrack_ModeKind()) ActiveTrack_Clear();
}

i32 SeedTrack_Seat(i32 number, i32 mode) {
    const PlanPackage* const wanted = ContentPlan_GetEntryRecord(number);
    if (!wanted) return -1;
    const std::string pin = findPin(mode == TrackMode::Relic && wanted->hasRelicFiles ? wanted->relicFiles : wanted->files);
    std::string refusal = "it is not installed";
    PackageHolder package = pin.empty() ? nullptr : PackageFolder_LoadVerified(PackageStore_PackageFolder(Assets_GetDir(), pin), pin, &refusal);
    SeedTrack_Leave();
    if (package && ActiveTrack_SetForSeed(std::move(package), CustomTrackHost, &refusal)) return CustomTrackHost;
    ApLog_Print("[CustomTracks] the seed's track \"%s\" can't be raced: %s\n", wanted->displayName.c_str(), refusal.c_str());
    return -1;
}
