// Downloads custom racers from their repository. Call these functions only in jobs. A failure throws an exception whose text is for the player.
#pragma once
#include "tracks/registry/racer_package.h"

std::vector<NativeRacerCatalogueEntry> RacerDownload_FetchList();
RacerPortrait RacerDownload_FetchPortrait(const NativeRacerCatalogueEntry& racer, const std::string& cacheFolder);  // fetched once, then read from a file
void RacerDownload_Install(const NativeRacerCatalogueEntry& racer, const std::string& racersFolder);
