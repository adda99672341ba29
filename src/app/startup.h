// The steps of the program's start.
#pragma once
#include "ap/link/launch.h"
#include "app/disc_choice.h"
#include <optional>

struct StartOptions {
    DiscOptions disc;
    LaunchRequest request;
    bool hasRequest = false;
};

int Exit_WaitIfOwnConsole(int status);  // returns `status`; after a failure, keeps the program's own console window open until Enter is pressed

bool Start_PrintVersion(int argc, const char* const* argv);  // true: the version was asked for and printed, so the program can end
bool Start_ReadArguments(int argc, const char* const* argv, StartOptions& options);
bool Start_EnterGameFolder();  // relative paths begin in this folder afterwards
// The next two return an exit status if this copy of the program must end.
std::optional<int> Start_BecomeTheGame(const StartOptions& options);
std::optional<int> Start_ChooseDisc(const DiscOptions& options);
void Start_OpenSavedRooms();  // reads which room each saved adventure plays, from a file beside the adventures

void Platform_Initialise(const char* title, int width, int height);  // opens log, window and input devices; ends the program if there is no screen or window
