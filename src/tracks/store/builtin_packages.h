// The track package that can come with the program: the extra track Malgrim Vortex, called the venue. A scan of the store installs the venue if its files are
// in the assets folder and `g_builtinPackage` has its manifest.
#pragma once
#include "core/types.h"
#include <string>
#include <string_view>

struct BuiltinPackage {
    struct Input {
        std::string_view role, fileName;
    };
    std::string_view uuid, slug;  // slug: name of the folder in <assets>/tracks/ with the track's source files
    std::string_view pin, manifest, presentation;
    Input inputs[4];
};
extern BuiltinPackage g_builtinPackage;

// installs the built-in track Malgrim Vortex and removes its other revisions; also true if the folder for its source files doesn't exist, but false if one of
// these files is missing
bool CustomPackage_EnsureBuiltins(const std::string& assets, std::string* error = nullptr);
bool PackageStore_IsBuiltinPackageUuid(std::string_view uuid);
// true for the files of Malgrim Vortex, also for those of its relic race
bool TrackPins_MatchKnownPair(std::string_view levSha256, std::string_view vrmSha256);
