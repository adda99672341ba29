// Which races a package can be used for, and with how many laps.
#pragma once
#include "tracks/store/verified_package.h"

// number of laps, 1 to 7: 3 if the package gives none; 0 if its number can't be used
i32 VerifiedPackage_ReadLaps(const VerifiedPackage& package, std::string* error = nullptr);
bool VerifiedPackage_CheckRaceMode(const VerifiedPackage& package, std::string* refusal = nullptr);  // true: can be raced against computer karts
bool VerifiedPackage_CheckLapMode(const VerifiedPackage& package, std::string* refusal = nullptr);   // true: can be raced in a time trial
