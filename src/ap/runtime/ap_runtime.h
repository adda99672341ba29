// The multiworld's part in every frame of the game.
#pragma once

struct ControllerBlock;
struct GameState;

void ApRuntime_Tick(GameState& game);
void ApInput_FrameHook(ControllerBlock& controllers);  // buttons that the multiworld takes or presses
