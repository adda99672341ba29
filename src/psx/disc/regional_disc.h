// Finds disc images of other regions in the assets folder.
#pragma once
#include "psx/disc/iso9660.h"

inline constexpr const char *EuropeanBootFile = "SCES_077.31", *JapaneseBootFile = "SCPS_166.04";

DiscImage RegionalDisc_FindImage(std::string_view bootFile);  // first image that has the file `bootFile`; a closed image if there is none
bool RegionalDisc_IsThere(std::string_view bootFile);         // fit for a call in every frame: searches at most once a second for each `bootFile`
inline std::optional<DiscExtent> RegionalDisc_FindPath(const DiscImage& disc, std::string_view path) { return Iso9660_FindPath(path, disc); }
