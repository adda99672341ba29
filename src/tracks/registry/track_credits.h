// The line that names a track's authors or its source.
#pragma once
#include "tracks/store/package_presentation.h"

struct CreditQuery {
    std::string_view levSha256 = {}, vrmSha256 = {};
    i32 serviceTrackId = 0;
    std::string_view author = {}, source = {};  // author: used if the registry names none; source: name of the patch or service, may be empty
};
std::string TrackCredits_Format(const CreditQuery& query);
std::string TrackCredits_FormatForPackage(const PackagePresentation& package, std::string_view author);

inline constexpr std::string_view UnknownPatchTitle = "an imported xdelta pack";
// Returns `title` or, if it's empty, a name for the patch. Empty if both arguments are empty.
std::string XdeltaPack_TitleForPatch(std::string_view title, std::string_view patchSha256);
