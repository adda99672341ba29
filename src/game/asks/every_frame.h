// What runs beside the game. app/every_frame.cpp has the list.
#pragma once

struct ControllerBlock;
struct GameState;

// Answered in app/every_frame.cpp
void EveryPass_Begin();  // of the main loop, also while a level loads
void EveryPass_End();
void EveryFrame_Begin(GameState& game);  // before the pads are read

// Answered in ap/runtime/trap_input.cpp
void ApInput_FrameHook(ControllerBlock& controllers);  // buttons that the multiworld takes or presses

// Answered in app/input_events.cpp
void Input_PumpEvents();  // of the window, at every vertical blank; ends the program when the player closes it
