// Computer karts hold no weapons: near a player they fire one now and then. Bosses follow a script.
#pragma once
#include "game/engine/driver.h"

struct GameState;

void Race_AiWeaponTick();                                    // once a frame of a race
void Boss_UseScriptedWeapon(GameState& game, Driver& boss);  // BossWeapons::bossDecision tells whether it came to a decision
void Boss_ForgetLast();                                      // before a race: its boss begins with his own script
void Boss_Upkeep(GameState& game);                           // effects with which a boss protects itself

bool Robot_MayFire(const Driver& driver);  // drives, and nothing is in its way
