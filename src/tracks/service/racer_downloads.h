// Downloads custom racers. For jobs; a failure throws a text for the player.
#pragma once
#include "tracks/registry/racer_package.h"

std::vector<NativeRacerCatalogueEntry> RacerDownload_FetchList();
// returns the picture that is saved in `cacheFolder`; if there is none, downloads and saves it
RacerPortrait RacerDownload_FetchPortrait(const NativeRacerCatalogueEntry& racer, const std::string& cacheFolder);
void RacerDownload_Install(const NativeRacerCatalogueEntry& racer, const std::string& racersFolder);
