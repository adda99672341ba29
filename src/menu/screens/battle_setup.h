// What a battle is about: points, time or lives, up to where, and who fights for whom.
#pragma once

void BattleSetup_Enter();
