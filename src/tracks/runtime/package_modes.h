// Which races a package can be used for, and with how many laps.
#pragma once
#include "tracks/store/verified_package.h"

i32 VerifiedPackage_ReadLaps(const VerifiedPackage& package, std::string* error = nullptr);          // 1 to 7; 0 after a failure
bool VerifiedPackage_CheckRaceMode(const VerifiedPackage& package, std::string* refusal = nullptr);  // true: can be raced against computer karts
bool VerifiedPackage_CheckLapMode(const VerifiedPackage& package, std::string* refusal = nullptr);   // true: can be raced in a time trial
