// The screen for the settings of a battle: points, time or lives, their limit, and the teams.
#pragma once

void BattleSetup_Enter();
