// Downloads single files of a track from the track service and checks each. Also fetches music that installed packages still lack.
#pragma once
#include "tracks/service/track_catalogue.h"
#include "tracks/store/package_presentation.h"

std::string TrackPage_PackageUuid(i32 serviceTrackId);  // the same for every revision of the track and on every machine
// UUIDs that installed packages of the track can have: one from the repository of tracks, and one made from the track's number at the track service
std::vector<std::string> TrackPage_PackageUuids(const CustomDedavRevision& track);

// throws a Refusal after any failure
std::vector<u8> TrackService_DownloadRevisionFile(const CustomDedavRevision& revision, const DedavMediaFile& file, const ConsentQuery& consent);
std::vector<u8> TrackService_DownloadSca(const DedavMediaFile& file, const ConsentQuery& consent);  // downloads a track's music; empty after any failure

// Only for jobs. Fetches the catalogue's music for packages that came from the track service without music. Returns how many of them have that music now.
int TrackService_RepairMusic(const std::string& assets, const TrackCatalogue& catalogue, const std::string& registryCachePath);
