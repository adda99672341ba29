// Which races a package can be used for, and with how many laps.
#pragma once
#include "tracks/store/verified_package.h"

// 1 to 7; 0: the package's number can't be used
i32 VerifiedPackage_ReadLaps(const VerifiedPackage& package, std::string* error = nullptr);
// true: the track is fit for races against computer karts, and its number of laps can be used
bool VerifiedPackage_CheckRaceMode(const VerifiedPackage& package, std::string* refusal = nullptr);
// true: the track is fit for races without computer karts, and its number of laps can be used. If only the number can't be used, this is logged.
bool VerifiedPackage_CheckLapMode(const VerifiedPackage& package, std::string* refusal = nullptr);
