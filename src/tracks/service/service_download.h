// Single files of a track from the track service, each checked before anybody uses it; and the music that installed packages still lack.
#pragma once
#include "tracks/service/track_catalogue.h"
#include "tracks/store/package_presentation.h"

std::string TrackPage_PackageUuid(i32 serviceTrackId);                              // the same for every revision of the track and on every machine
std::vector<std::string> TrackPage_PackageUuids(const CustomDedavRevision& track);  // those that its packages have, by where they came from

std::vector<u8> TrackService_DownloadRevisionFile(const CustomDedavRevision& revision, const DedavMediaFile& file, const ConsentQuery& consent);  // throws
std::vector<u8> TrackService_DownloadSca(const DedavMediaFile& file, const ConsentQuery& consent);  // empty after any failure

// Fetches the music that the catalogue has for packages in this folder. How many have some now; in a job.
int TrackService_RepairMusic(const std::string& assets, const TrackCatalogue& catalogue, const std::string& registryCachePath);
