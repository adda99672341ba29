// The steps of start-up. Their order stands in main.cpp.
#pragma once
#include "ap/link/launch.h"
#include "app/disc_choice.h"
#include <optional>

struct StartOptions {
    DiscOptions disc;
    LaunchRequest request;
    bool hasRequest = false;
};

int Exit_WaitIfOwnConsole(int status);  // after a failure: a console that closes with the program stays until the player has read it

bool Start_PrintVersion(int argc, const char* const* argv);  // when that is all that was asked for
bool Start_ReadArguments(int argc, const char* const* argv, StartOptions& options);
bool Start_EnterGameFolder();  // where every relative path begins from then on
// One copy of the program is the game of its folder. Any other hands over its request and ends with the status that is returned.
std::optional<int> Start_BecomeTheGame(const StartOptions& options);
std::optional<int> Start_ChooseDisc(const DiscOptions& options);
void Start_OpenSavedRooms();  // of the adventures, beside the memory cards

void Platform_Initialise(const char* title, int width, int height);  // window, picture and devices; ends the program when there is no picture
