// Compares two statements of one seed: the boosts that its tracks require for a finish, and its exported logic.
#pragma once
#include "ap/contract/seed_state.h"

bool CheckMarkerlessFinish(const Json& plan, const WinLogic& logic);  // false only when both statements are definite and differ
// Compares the two statements only if the plan has no rulings, but has a package from the program's list of revisions. Otherwise the answer is true.
bool ContentPlan_IsExportedFinishTrue(const Json& plan, const SeedReading& seed);
