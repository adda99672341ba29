// The screen for the settings of a battle.
#pragma once

void BattleSetup_Enter();
