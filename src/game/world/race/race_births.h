// Creates the drivers of a level: threads, karts and records.
#pragma once
#include "game/engine/driver.h"

struct GameState;

void Race_BirthDrivers(GameState& game);
Driver* Race_BirthPlayerDriver(i32 seat);  // null if a pool is empty, as for the other two kinds of drivers
Driver* Race_BirthAiDriver(i32 seat);
Driver* Race_BirthGhostDriver(i32 seat);  // needs no seat, but uses a seat's character and class
i32 Race_SeatEnd(const GameState& game);  // end of the range of seats; computer karts have the seats after the players'
