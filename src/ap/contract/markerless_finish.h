// Checks that a seed's plan and its exported logic require the same number of boosts for "markerless" finishes: those for which the plan itself names no
// number.
#pragma once
#include "ap/contract/seed_state.h"

bool CheckMarkerlessFinish(const Json& plan, const WinLogic& logic);  // false: for some finish, plan and logic require different numbers of boosts
// Like CheckMarkerlessFinish, but always true for a seed with track rulings, with goalZyrox 0, without accepted logic, without a package whose revision the
// program knows, or with a plan that can't be compiled.
bool ContentPlan_IsExportedFinishTrue(const Json& plan, const SeedReading& seed);
