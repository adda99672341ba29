// The track package that can come with the program: the extra track Malgrim Vortex, called the venue.
#pragma once
#include "core/types.h"
#include <string>
#include <string_view>

struct BuiltinPackage {
    struct Input {
        std::string_view role, fileName;
    };
    std::string_view uuid, slug;  // slug: folder in <assets>/tracks/ with the track's source files
    std::string_view pin, manifest, presentation;
    Input inputs[4];
};
extern BuiltinPackage g_builtinPackage;

// also true if there is no folder with the track's source files
bool CustomPackage_EnsureBuiltins(const std::string& assets, std::string* error = nullptr);
bool PackageStore_IsBuiltinPackageUuid(std::string_view uuid);
// true for the files of Malgrim Vortex, also for those of its relic race
bool TrackPins_MatchKnownPair(std::string_view levSha256, std::string_view vrmSha256);
