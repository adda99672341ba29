// The ways out of a race that is over.
#pragma once
#include "core/types.h"

struct GameState;

bool RaceExit_IsConfirmed(i32 x, i32 y);  // draws the prompt; true in the frame in which a player goes on
void RaceExit_Leave(GameState& game);     // to the hub, the next race of a cup, or a menu: once
void RaceExit_OpenMenu(GameState& game);
bool RaceExit_IsWon(const GameState& game);     // by the player of an adventure
i32 RaceExit_RewardBit(const GameState& game);  // RewardBit of winning it, -1 none
