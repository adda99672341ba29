// The line that tells the player who made a track.
#pragma once
#include "tracks/store/package_presentation.h"

struct CreditQuery {
    std::string_view levSha256 = {}, vrmSha256 = {};
    i32 serviceTrackId = 0;
    std::string_view author = {}, source = {};  // as the package tells them
};
std::string TrackCredits_Format(const CreditQuery& query);
std::string TrackCredits_FormatForPackage(const PackagePresentation& package, std::string_view author);

inline constexpr std::string_view UnknownPatchTitle = "an imported xdelta pack";
std::string XdeltaPack_TitleForPatch(std::string_view title, std::string_view patchSha256);  // the title itself, if there is one; empty: no patch
