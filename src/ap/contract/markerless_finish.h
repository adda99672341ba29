// Compares two statements of one seed: the boosts that its tracks require for a finish, and its exported logic.
#pragma once
#include "ap/contract/seed_state.h"

bool CheckMarkerlessFinish(const Json& plan, const WinLogic& logic);               // false only when both statements are definite and differ
bool ContentPlan_IsExportedFinishTrue(const Json& plan, const SeedReading& seed);  // always true for plans that have rulings, or no track with carried ones
