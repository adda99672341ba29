// Downloads as background jobs, one of each kind at a time. A start returns false if the job can't begin, for example because the last job's result wasn't
// taken yet. A function with "Take" or "Poll" returns none until the job has ended, and then its result once.
#pragma once
#include "core/job.h"
#include "tracks/service/catalogue_refresh.h"
#include "tracks/service/racer_downloads.h"
#include "tracks/service/revision_install.h"
#include "tracks/service/track_picture.h"

bool TrackCatalogue_StartRefresh(const std::string& assets, const TrackCatalogue& before);
std::optional<JobResult<CatalogueResult>> TrackService_TakeCatalogue();

// Returns false, too, if the author doesn't allow the download of `revision`. `companion` is only installed if the track's relic race is known to need it, and
// if its own download is allowed.
bool TrackService_StartRevisionInstall(const RevisionInstall& install);
std::optional<JobResult<RevisionInstalled>> TrackService_TakeRevisionResult();

// fetches music that installed packages lack, as far as the catalogue has it
bool TrackService_StartInstalledSweep(const TrackCatalogue& catalogue, const std::string& assets);
std::optional<JobResult<int>> TrackService_PollInstalledSweep();  // number of installed packages that now have music from the catalogue

struct FetchedPicture {
    i32 trackId = 0;  // number at the track service; 0: the service doesn't have the track. Nothing reads this field at present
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
