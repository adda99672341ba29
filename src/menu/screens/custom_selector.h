// Starts a race on an installed custom track.
#pragma once
#include "tracks/store/verified_package.h"

// modeKind: Arcade, TimeTrial or RelicRace of ModeKind. False: the race can't start, and `refusal` says why
bool CustomSelector_Start(PackageHolder package, i32 modeKind, std::string& refusal);
