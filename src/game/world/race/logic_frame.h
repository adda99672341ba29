// One step of the game's logic: threads, timers, pause and the end of a race.
#pragma once

struct ControllerBlock;
struct GameState;

void Game_LogicFrame(GameState& game, ControllerBlock& controllers);
