// Laps, places and the end of the race for each kart.
#pragma once
#include "game/engine/driver.h"

struct GameState;
struct LevelHeader;

inline constexpr i32 NotPlaced = -1;  // Driver::distanceToFinish before the first measurement in a race

i64 Race_Progress(const Driver& driver, i32 lapLength);  // world units since the finish line was first crossed; below 0 before that
void Race_UpdateLapsAndPlaces(GameState& game);          // call in each frame without a pause
void Race_EndForDriver(Driver& driver);                  // if the track has lanes, the computer then drives a player's kart on
void Race_EstimateTimes(GameState& game);                // estimates final times for karts that haven't finished, from their speed so far
