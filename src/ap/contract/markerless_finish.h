// Two statements of one seed held against each other: the boosts that its tracks ask of those who finish, and its exported logic.
#pragma once
#include "ap/contract/win_logic.h"

bool CheckMarkerlessFinish(const Json& plan, const WinLogic& logic);  // false only where both are definite and differ
// Refuses the seed that was just read when they differ. Asked only of plans that bring no rulings of their own for a track that has some.
void ContentPlan_CheckExportedFinish();
