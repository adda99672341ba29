// The drivers of a level: threads, karts and records for everybody who races.
#pragma once
#include "game/engine/driver.h"

struct GameState;

void Race_BirthDrivers(GameState& game);
Driver* Race_BirthPlayerDriver(i32 seat);  // null when a pool is empty, as the next
Driver* Race_BirthAiDriver(i32 seat);
Driver* Race_BirthGhostDriver(i32 seat);  // takes no seat, but has the character and the class of one
i32 Race_SeatEnd(const GameState& game);  // from 0 up to here; those behind the players' race by themselves
