/*
 * Runs the slow work on tracks and racers as background jobs, one file-wide `Job` per kind of
 * work. A start function checks its arguments at once, then copies what the work needs into a
 * lambda and hands that to its job. The matching function further up takes the outcome from the
 * same job. Kinds don't share state here, so a portrait can load while a revision installs.
 */
#include "tracks/service/service_jobs.h"

#include "tracks/registry/track_registry.h"
#include "tracks/service/service_download.h"

#include <algorithm>

namespace {
Job<CatalogueResult> s_catalogue;
Job<RevisionInstalled> s_revision;
Job<int> s_sweep;
Job<FetchedPicture> s_picture;
Job<std::vector<NativeRacerCatalogueEntry>> s_racerList;
Job<FetchedPortrait> s_portrait;
Job<std::string> s_racerInstall;
}  // namespace

std::optional<JobResult<CatalogueResult>> TrackService_TakeCatalogue() { return s_catalogue.take(); }
std::optional<JobResult<RevisionInstalled>> TrackService_TakeRevisionResult() { return s_revision.take(); }
std::optional<JobResult<int>> TrackService_PollInstalledSweep() { return s_sweep.take(); }
std::optional<JobResult<FetchedPicture>> TrackService_TakePicture() { return s_picture.take(); }
std::optional<JobResult<std::vector<NativeRacerCatalogueEntry>>> TrackService_TakeRacerList() { return s_racerList.take(); }
std::optional<JobResult<FetchedPortrait>> TrackService_TakeRacerPortrait() { return s_portrait.take(); }
std::optional<JobResult<std::string>> TrackService_TakeRacerInstallResult() { return s_racerInstall.take(); }

bool TrackCatalogue_StartRefresh(const std::string& assets, const TrackCatalogue& before) {
    return !assets.empty() && s_catalogue.start([assets, before] { return TrackCatalogue_Refresh(TrackRegistry_CachePath(assets), before); });
}

static bool isAllowed(const CustomDedavRevision& revision) {
    return revision.isFromRepository || Consent_IsDownloadAllowed({revision.trackId, revision.authorId, revision.permission, ""}) == ConsentDecision::Allowed;
}

// Both hashes must match in the same pinned row. A level from one row with textures from another
// doesn't count.
static bool isPinnedCompanion(const CustomDedavRevision& companion) {
    const auto pinned = TrackRegistry_CopyPinnedRevisions();
    return std::ranges::any_of(
        pinned, [&](const PinnedTrackRevision& row) { return row.relic.levSha256 == companion.lev.sha256 && row.relic.vrmSha256 == companion.vrm.sha256; });
}

// Only a problem with the main revision makes this return false. An unsuitable companion is
// dropped, and the install starts without it.
bool TrackService_StartRevisionInstall(const RevisionInstall& wanted) {
    // A copy, because the companion may be removed below. `revision` refers into this copy.
    RevisionInstall install = wanted;
    const CustomDedavRevision& revision = install.revision;
    if (install.assets.empty() || !revision.status.empty() || !isAllowed(revision)) return false;
    // The test for a companion comes first, since the later conditions dereference it.
    const bool takesCompanion = install.companion && !revision.isFromRepository && install.companion->trackId == revision.trackId &&
                                isAllowed(*install.companion) && isPinnedCompanion(*install.companion);
    if (!takesCompanion) install.companion.reset();
    return s_revision.start([install] { return SourceRevision_InstallJob(install); });
}

bool TrackService_StartInstalledSweep(const TrackCatalogue& catalogue, const std::string& assets) {
    // While a sweep is running, `isIdle` ends the expression early, so the whole catalogue isn't
    // copied into a lambda for nothing.
    return !assets.empty() && s_sweep.isIdle() &&
           s_sweep.start([catalogue, assets] { return TrackService_RepairMusic(assets, catalogue, TrackRegistry_CachePath(assets)); });
}

bool TrackPicture_StartFetch(const CustomDedavRevision& track, const std::string& cacheFolder) {
    // A track of the service needs its number for the cache file's name and for the check of the
    // download path. A repository track may have 0.
    if (cacheFolder.empty() || (!track.isFromRepository && track.trackId < 1)) return false;
    return s_picture.start([id = track.trackId, file = track.picture, cacheFolder]() -> FetchedPicture {
        // The path decides, not `isFromRepository`: a repository track that is also at the service
        // may carry the service's picture, whose path begins with "/api/".
        const bool isOfRepository = file.path.starts_with("tracks/");
        return {id, isOfRepository ? TrackPicture_LoadCached(file, cacheFolder) : TrackPicture_FetchFromService(id, file, cacheFolder)};
    });
}

bool RacerDownload_StartListFetch() { return s_racerList.start(RacerDownload_FetchList); }

bool RacerDownload_StartPortraitFetch(const NativeRacerCatalogueEntry& racer, const std::string& cacheFolder) {
    return !cacheFolder.empty() && s_portrait.start([racer, cacheFolder]() -> FetchedPortrait {
        // The exception is caught inside the job so that the result still names the racer whose
        // portrait failed.
        try {
            return {racer.id, RacerDownload_FetchPortrait(racer, cacheFolder)};
        } catch (const std::exception&) { return {racer.id, std::nullopt}; }  // the menu shows the racer without a picture
    });
}

bool RacerDownload_StartInstall(const NativeRacerCatalogueEntry& racer, const std::string& racersFolder) {
    return !racersFolder.empty() && s_racerInstall.start([racer, racersFolder] {
        RacerDownload_Install(racer, racersFolder);
        return racer.id;
    });
}
