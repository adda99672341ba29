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

int Exit_WaitIfOwnConsole(int status);  // returns the status. After a failure, a console window of the program's own stays open until the player presses Enter

bool Start_PrintVersion(int argc, const char* const* argv);  // true: an argument asked for the version, which is printed now, so the program can end
bool Start_ReadArguments(int argc, const char* const* argv, StartOptions& options);
bool Start_EnterGameFolder();  // enters the game's folder, where relative paths then begin. False: that failed, and the reason has been printed
// The next two return an exit status if this copy of the program must end, for example because another copy already runs the game from the same folder. That
// copy then gets the room link, if there is one.
std::optional<int> Start_BecomeTheGame(const StartOptions& options);
std::optional<int> Start_ChooseDisc(const DiscOptions& options);
void Start_OpenSavedRooms();  // reads which room each saved adventure plays, from a file on the first memory card

void Platform_Initialise(const char* title, int width, int height);  // opens log, window and input devices; ends the program if there is no screen or window
