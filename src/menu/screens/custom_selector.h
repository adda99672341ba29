// The way from a checked package to its race.
#pragma once
#include "tracks/store/verified_package.h"

bool CustomSelector_Start(PackageHolder package, i32 modeKind, std::string& refusal);  // from the track selection; ModeKind
