// Creates the karts of a level: those of the players, computer karts and ghosts.
#pragma once
#include "game/engine/driver.h"

struct GameState;

void Race_BirthDrivers(GameState& game);
Driver* Race_BirthPlayerDriver(i32 seat);  // null if a pool is empty; the next two functions return null then, too
Driver* Race_BirthAiDriver(i32 seat);
Driver* Race_BirthGhostDriver(i32 seat);  // creates a ghost with the character and class of this seat. The seat's own kart stays in GameState::drivers
i32 Race_SeatEnd(const GameState& game);  // number of seats that the race uses: first the players', then those of computer karts
