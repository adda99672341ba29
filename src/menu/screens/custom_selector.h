// Starts the race on a checked package.
#pragma once
#include "tracks/store/verified_package.h"

bool CustomSelector_Start(PackageHolder package, i32 modeKind, std::string& refusal);  // called by the track selection; modeKind: ModeKind
