// Downloads as background jobs. A start returns false if the job can't begin. "Take" and "Poll" return a job's result once, else none.
#pragma once
#include "core/job.h"
#include "tracks/service/catalogue_refresh.h"
#include "tracks/service/racer_downloads.h"
#include "tracks/service/revision_install.h"
#include "tracks/service/track_picture.h"

bool TrackCatalogue_StartRefresh(const std::string& assets, const TrackCatalogue& before);
std::optional<JobResult<CatalogueResult>> TrackService_TakeCatalogue();

// False also if the author doesn't allow the download. `companion` is left out if the relic race doesn't need it.
bool TrackService_StartRevisionInstall(const RevisionInstall& install);
std::optional<JobResult<RevisionInstalled>> TrackService_TakeRevisionResult();

// fetches music that installed packages lack, as far as the catalogue has it
bool TrackService_StartInstalledSweep(const TrackCatalogue& catalogue, const std::string& assets);
std::optional<JobResult<int>> TrackService_PollInstalledSweep();  // the result of `TrackService_RepairMusic`

struct FetchedPicture {
    i32 trackId = 0;  // number at the track service, or 0; nothing reads it
    TrackPicture picture;
};
bool TrackPicture_StartFetch(const CustomDedavRevision& track, const std::string& cacheFolder);
std::optional<JobResult<FetchedPicture>> TrackService_TakePicture();

bool RacerDownload_StartListFetch();
std::optional<JobResult<std::vector<NativeRacerCatalogueEntry>>> TrackService_TakeRacerList();

struct FetchedPortrait {
    std::string racerId;
    std::optional<RacerPortrait> portrait;  // none: the picture couldn't be fetched
};
bool RacerDownload_StartPortraitFetch(const NativeRacerCatalogueEntry& racer, const std::string& cacheFolder);
std::optional<JobResult<FetchedPortrait>> TrackService_TakeRacerPortrait();

bool RacerDownload_StartInstall(const NativeRacerCatalogueEntry& racer, const std::string& racersFolder);
std::optional<JobResult<std::string>> TrackService_TakeRacerInstallResult();  // after a success, `value` is the installed racer's id
