// Custom racers from their repository. In a job; each throws its sentence.
#pragma once
#include "tracks/registry/racer_package.h"

std::vector<NativeRacerCatalogueEntry> RacerDownload_FetchList();
RacerPortrait RacerDownload_FetchPortrait(const NativeRacerCatalogueEntry& racer, const std::string& cacheFolder);  // what was fetched once comes from a file
void RacerDownload_Install(const NativeRacerCatalogueEntry& racer, const std::string& racersFolder);
