// Checks that a seed's plan and its exported logic require the same number of boosts for "markerless" finishes: those for which the plan itself names no
// number.
#pragma once
#include "ap/contract/seed_state.h"

bool CheckMarkerlessFinish(const Json& plan, const WinLogic& logic);  // false: for some finish, plan and logic require different numbers of boosts
// Like `CheckMarkerlessFinish`, but also true for seeds that aren't compared, for example those with track rulings.
bool ContentPlan_IsExportedFinishTrue(const Json& plan, const SeedReading& seed);
