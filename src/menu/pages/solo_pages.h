// What the pages of Play Solo share, for example the functions that open them.
#pragma once
#include "menu/page.h"
#include "solo/rooms.h"

inline constexpr const char* SoloTitle = "Play Solo";
inline constexpr int LongestHint = 300;  // limits the length of texts in hints, which may come from outside the program

void SoloPages_Open(PageMaker page, i32 row = 0);  // like `Page_Open`; the page also imports a room or YAML file that is dropped on the window

// `started`: result of the function that started the job. If the job fails or is cancelled, `whenDone` isn't called.
void SoloPages_Await(bool started, std::function<void()> whenDone);
void SoloPages_AwaitInbox(std::function<void()> whenInstalled);  // shows a page while the tracks in the inbox are installed
void SoloPages_AwaitYaml(bool started);                          // shows a page while a job saves a YAML file, then the file's path
void SoloPages_ListSeeds(const std::string& openRoom = {});      // `openRoom`: room whose details open over the list
PageRow SoloPages_PasswordRow();
std::string SoloPages_SavesOf(const std::string& roomId);  // such as "Slot 1, Slot 3"; empty: none

std::string SoloPages_WhyNotDeleted(const std::string& roomId);

void SoloSeedPage_Open(const std::string& roomId);
void AdventureSave_SelectSlot(const std::string& roomId);  // plays the room in its saved adventure; first asks for the player or the save if needed
void SoloNewSeed_Open();                                   // lists the files that a seed can be made from
void SoloOptions_OpenGroups(const std::string& title, std::function<void()> whenSet);
void SoloOptions_OpenAt(i32 option);  // puts the cursor on the option
struct SoloTrackActions {
    std::function<void()> saveYaml, goOn, searchAgain;
};
void SoloTracks_Open(SoloTrackActions actions);
