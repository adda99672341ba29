// The line that shows the player who made a track.
#pragma once
#include "tracks/store/package_presentation.h"

struct CreditQuery {
    std::string_view levSha256 = {}, vrmSha256 = {};
    i32 serviceTrackId = 0;
    std::string_view author = {}, source = {};  // as given in the package
};
std::string TrackCredits_Format(const CreditQuery& query);
std::string TrackCredits_FormatForPackage(const PackagePresentation& package, std::string_view author);

inline constexpr std::string_view UnknownPatchTitle = "an imported xdelta pack";
// `title` if that isn't empty, otherwise the patch's known name or a general one; "" without a title and a patch.
std::string XdeltaPack_TitleForPatch(std::string_view title, std::string_view patchSha256);
