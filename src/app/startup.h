// The steps of the start. main.cpp has their order.
#pragma once
#include "ap/link/launch.h"
#include "app/disc_choice.h"
#include <optional>

struct StartOptions {
    DiscOptions disc;
    LaunchRequest request;
    bool hasRequest = false;
};

int Exit_WaitIfOwnConsole(int status);  // after a failure in a console window of the program's own: waits until the player has read the message

bool Start_PrintVersion(int argc, const char* const* argv);  // true if the arguments ask for the version, whatever else they ask for
bool Start_ReadArguments(int argc, const char* const* argv, StartOptions& options);
bool Start_EnterGameFolder();  // from now on relative paths begin in this folder
// Only one copy of the program is the game of its folder. Any other copy hands over its request and ends with the returned status.
std::optional<int> Start_BecomeTheGame(const StartOptions& options);
std::optional<int> Start_ChooseDisc(const DiscOptions& options);
void Start_OpenSavedRooms();  // rooms of the saved adventures, from a file next to them on the first memory card

void Platform_Initialise(const char* title, int width, int height);  // creates window, picture and devices; ends the program if there is no picture
