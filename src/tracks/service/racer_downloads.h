// Downloads custom racers from their repository. Call these functions only in jobs. A failure throws an exception whose text is for the player.
#pragma once
#include "tracks/registry/racer_package.h"

std::vector<NativeRacerCatalogueEntry> RacerDownload_FetchList();
// returns the picture that is saved in `cacheFolder`; if there is none, downloads and saves it
RacerPortrait RacerDownload_FetchPortrait(const NativeRacerCatalogueEntry& racer, const std::string& cacheFolder);
void RacerDownload_Install(const NativeRacerCatalogueEntry& racer, const std::string& racersFolder);
