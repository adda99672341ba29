// One frame of the game's logic.
#pragma once

struct ControllerBlock;
struct GameState;

void Game_LogicFrame(GameState& game, ControllerBlock& controllers);
