// The picture of one frame: all drawing passes in their order.
#pragma once

struct ControllerBlock;
struct GameState;

void Game_RenderFrame(GameState& game, ControllerBlock& controllers);
