// Downloads files of tracks from the track service.
#pragma once
#include "tracks/service/track_catalogue.h"
#include "tracks/store/package_presentation.h"

std::string TrackPage_PackageUuid(i32 serviceTrackId);  // the same for every revision of the track and on every machine
// UUIDs that installed packages of the track can have
std::vector<std::string> TrackPage_PackageUuids(const CustomDedavRevision& track);

// throws a Refusal after any failure
std::vector<u8> TrackService_DownloadRevisionFile(const CustomDedavRevision& revision, const DedavMediaFile& file, const ConsentQuery& consent);
std::vector<u8> TrackService_DownloadSca(const DedavMediaFile& file, const ConsentQuery& consent);  // downloads a track's music; empty after any failure

// For jobs. Fetches music for packages that were installed without it. Returns how many of them have the catalogue's music now.
int TrackService_RepairMusic(const std::string& assets, const TrackCatalogue& catalogue, const std::string& registryCachePath);
