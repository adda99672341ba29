// Two statements of one seed held against each other: the boosts that its tracks ask of those who finish, and its exported logic.
#pragma once
#include "ap/contract/seed_state.h"

bool CheckMarkerlessFinish(const Json& plan, const WinLogic& logic);               // false only where both are definite and differ
bool ContentPlan_IsExportedFinishTrue(const Json& plan, const SeedReading& seed);  // only a plan without rulings of its own for a track that has some is asked
