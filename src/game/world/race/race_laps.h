// Counts the laps of all karts, orders the karts by place, and ends the race for each kart that has driven all laps.
#pragma once
#include "game/engine/driver.h"

struct GameState;
struct LevelHeader;

inline constexpr i32 NotPlaced = -1;  // Driver::distanceToFinish before the first measurement in a race

i64 Race_Progress(const Driver& driver, i32 lapLength);  // world units driven since the finish line was first crossed; below 0 before that
void Race_UpdateLapsAndPlaces(GameState& game);          // call in each frame without a pause; also ends the race (Race_EndWhenPlayersAreIn)
void Race_EndForDriver(Driver& driver);                  // ends this kart's race, however many laps are left; the computer then drives a player's kart on
void Race_EstimateTimes(GameState& game);                // estimates final times for karts that haven't finished, from their speed so far
