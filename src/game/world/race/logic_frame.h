// One frame of the game's logic, such as threads, clocks, laps, pauses and the end of a race.
#pragma once

struct ControllerBlock;
struct GameState;

void Game_LogicFrame(GameState& game, ControllerBlock& controllers);
