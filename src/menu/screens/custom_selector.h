// Starts a race on an installed custom track.
#pragma once
#include "tracks/store/verified_package.h"

bool CustomSelector_Start(PackageHolder package, i32 modeKind, std::string& refusal);  // false: `refusal` says why; modeKind: ModeKind
