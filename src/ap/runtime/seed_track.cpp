#include "ap/runtime/seed_track.h"

#include "ap/contract/plan_package.h"
#include "ap/contract/seed.h"
#include "ap/runtime/needed_tracks.h"
#include "core/files.h"
#include "core/ids/item.h"
#include "core/log.h"
#include "core/refusal.h"
#include "game/asks/custom_tracks.h"
#include "psx/disc/assets.h"
#include "tracks/runtime/active_track.h"
#include "tracks/runtime/lev_file.h"
#include "tracks/store/package_draft.h"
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

// Files that the player has put into the track's own folder are raced like an installed package.
static PackageHolder loadOwnFiles(const PlanPackage& track, bool forRelicRace, std::string& refusal) {
    ManagerPackageState found;
    if (NeededTrack_FindFiles(Assets_GetDir(), track, forRelicRace, found) != ManagerState::Ready) return nullptr;
    auto lev = File_ReadWhole(found.levPath, MostLevBytes), vrm = File_ReadWhole(found.vrmPath, MostVrmBytes);
    if (!lev || !vrm) return nullptr;
    return Refusal_Catch(&refusal, [&]() -> PackageHolder {
        PackageDraft draft(std::move(*lev), "track.lev", std::move(*vrm), "track.vrm");
        const PinnedFiles& pins = NeededTrack_Pins(track, forRelicRace);
        Refuse_If(draft.levSha256() != pins.levSha256 || draft.vrmSha256() != pins.vrmSha256, "its files have changed");
        return draft.build(track.uuid, track.revision, track.displayName);
    });
}

static PackageHolder load(const PlanPackage& track, bool forRelicRace, std::string& refusal) {
    refusal = "it is not installed";
    const std::string pin = findPin(NeededTrack_Pins(track, forRelicRace));
    if (PackageHolder package = pin.empty() ? nullptr : PackageFolder_LoadVerified(PackageStore_PackageFolder(Assets_GetDir(), pin), pin, &refusal))
        return package;
    return loadOwnFiles(track, forRelicRace, refusal);
}

static const NeededTrack* checkOf(i32 package) {
    const std::vector<NeededTrack>& tracks = NeededTracks_Get();
    return package >= 0 && std::size_t(package) < tracks.size() ? &tracks[std::size_t(package)] : nullptr;
}
bool SeedTrack_IsReady(i32 package) {
    const NeededTrack* const check = checkOf(package);
    return check && check->isReady();
}

void SeedTrack_Leave() {
    if (!ActiveTrack_ModeKind()) ActiveTrack_Clear();
}

i32 SeedTrack_Seat(i32 number, i32 mode) {
    const PlanPackage* const wanted = ContentPlan_GetEntryRecord(number);
    if (!wanted) return -1;
    SeedTrack_Leave();
    const NeededTrack* const check = checkOf(number);
    std::string refusal = check && check->isRefused() ? check->message : "";
    PackageHolder package = refusal.empty() ? load(*wanted, mode == TrackMode::Relic && wanted->hasRelicFiles, refusal) : nullptr;
    if (package && ActiveTrack_SetForSeed(std::move(package), CustomTrackHost, &refusal)) {
        ActiveTrack_SetLaps(wanted->laps);
        return CustomTrackHost;
    }
    ApLog_Print("[CustomTracks] the seed's track \"%s\" can't be raced: %s\n", wanted->displayName.c_str(), refusal.c_str());
    NeededTracks_Check();
    return -1;
}
