// Checks that a seed's plan and its exported logic agree on how many boosts a finish needs.
#pragma once
#include "ap/contract/seed_state.h"

bool CheckMarkerlessFinish(const Json& plan, const WinLogic& logic);  // false only when both statements are definite and differ
// Like CheckMarkerlessFinish, but also true for a seed whose two statements needn't agree.
bool ContentPlan_IsExportedFinishTrue(const Json& plan, const SeedReading& seed);
