// Laps, places and the end of the race for each kart.
#pragma once
#include "game/engine/driver.h"

struct GameState;
struct LevelHeader;

inline constexpr i32 NotPlaced = -1;  // Driver::distanceToFinish before the first measurement in a race

// way in world units, counted from the finish line at the beginning of the first lap; below 0 before that line
i64 Race_Progress(const Driver& driver, i32 lapLength);
void Race_UpdateLapsAndPlaces(GameState& game);  // call in each frame without a pause
void Race_EndForDriver(Driver& driver);          // if the track has lanes, the computer then drives a player's kart on
void Race_EstimateTimes(GameState& game);        // estimates final times for karts that haven't finished, from their speed so far
