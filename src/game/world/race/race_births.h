// Creates the karts of a level.
#pragma once
#include "game/engine/driver.h"

struct GameState;

void Race_BirthDrivers(GameState& game);
Driver* Race_BirthPlayerDriver(i32 seat);  // null: a pool is empty, as for the next two functions
Driver* Race_BirthAiDriver(i32 seat);
Driver* Race_BirthGhostDriver(i32 seat);  // the ghost gets the seat's character and class; the seat's own kart stays in GameState::drivers
i32 Race_SeatEnd(const GameState& game);  // number of seats that the race uses: first the players', then those of computer karts
