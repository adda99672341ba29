// Where the karts are on the track: laps, places, and who has finished.
#pragma once
#include "game/engine/driver.h"

struct GameState;
struct LevelHeader;

inline constexpr i32 NotPlaced = -1;  // Driver::distanceToFinish until the first frame of a race

i64 Race_Progress(const Driver& driver, i32 lapLength);  // the way from the start
void Race_UpdateLapsAndPlaces(GameState& game);          // once a frame while the race runs
void Race_EndForDriver(Driver& driver);                  // over for this kart, whatever its laps
void Race_EstimateTimes(GameState& game);                // who is still on his way when the race ends gets the time that he would need at his pace so far
