// What runs in every frame besides the game.
#pragma once

struct ControllerBlock;
struct GameState;

// Answered in app/every_frame.cpp
void EveryPass_Begin();  // start of each pass of the main loop, also while a level loads
void EveryPass_End();
void EveryFrame_Begin(GameState& game);  // called before the pads are read

// Answered in ap/runtime/trap_input.cpp
void ApInput_FrameHook(ControllerBlock& controllers);  // changes the first player's buttons and steering for traps and for the author mode of item boxes

// Answered in app/input_events.cpp
void Input_PumpEvents();  // doesn't return if the player closes the window
