// What runs beside the game in every frame. The list is in app/every_frame.cpp.
#pragma once

struct ControllerBlock;
struct GameState;

// Answered in app/every_frame.cpp
void EveryPass_Begin();  // start of each pass of the main loop, also while a level loads
void EveryPass_End();
void EveryFrame_Begin(GameState& game);  // called before the pads are read

// Answered in ap/runtime/trap_input.cpp
void ApInput_FrameHook(ControllerBlock& controllers);  // changes the buttons that traps hold down or block

// Answered in app/input_events.cpp
void Input_PumpEvents();  // handles the window's events at every vertical blank; ends the program when the player closes the window
