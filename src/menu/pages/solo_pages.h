// Functions that the pages of Play Solo offer each other, in the order in which the player comes to the pages. All pages lie over the list of seeds.
#pragma once
#include "menu/page.h"
#include "solo/rooms.h"

inline constexpr const char* SoloTitle = "Play Solo";
inline constexpr int LongestHint = 300;  // characters of texts from outside

void SoloPages_Open(PageMaker page, i32 row = 0);  // like Page_Open, and imports a file that is dropped on the page

// Shows a page for the job that was just started, until its end. started: what its command returned. A failure is shown.
void SoloPages_Await(bool started, std::function<void()> whenDone);
void SoloPages_AwaitInbox(std::function<void()> whenInstalled);  // waits for the tracks in the inbox
void SoloPages_AwaitYaml(bool started);                          // waits for a job that saves a file, and then shows where the file is
void SoloPages_ListSeeds(const std::string& openRoom = {});      // reads the list again; openRoom: room whose page opens over it
PageRow SoloPages_PasswordRow();
std::string SoloPages_SavesOf(const std::string& roomId);  // saves that play the room: "Slot 1, Slot 3"; empty: none

std::string SoloPages_WhyNotDeleted(const std::string& roomId);

void SoloSeedPage_Open(const std::string& roomId);         // shows the seed's details
void AdventureSave_SelectSlot(const std::string& roomId);  // goes to the saved adventure that plays the room, or lets the player choose one
void SoloNewSeed_Open();                                   // shows what a seed can be made from
void SoloOptions_OpenGroups(const std::string& title, std::function<void()> whenSet);
void SoloOptions_OpenAt(i32 option);  // works over any page
struct SoloTrackActions {
    std::function<void()> saveYaml, goOn, searchAgain;
};
void SoloTracks_Open(SoloTrackActions actions);
