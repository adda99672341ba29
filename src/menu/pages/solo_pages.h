// What the pages of Play Solo offer one another. They lie over the list of seeds in the order in which the player comes to them.
#pragma once
#include "menu/page.h"
#include "solo/rooms.h"

inline constexpr const char* SoloTitle = "Play Solo";
inline constexpr int LongestHint = 300;  // of texts from outside

void SoloPages_Open(PageMaker page, i32 row = 0);  // as Page_Open; a file that is dropped there is imported

// The page of the job that was just started; "started" is what its command has answered. It closes when the job ends, and a failure is told.
void SoloPages_Await(bool started, std::function<void()> whenDone);
void SoloPages_AwaitInbox(std::function<void()> whenInstalled);  // the tracks that wait there
void SoloPages_AwaitYaml(bool started);                          // the same of one that saves a file: the player is told where
void SoloPages_ListSeeds(const std::string& openRoom = {});      // reads the list anew; the room's page opens over it
PageRow SoloPages_PasswordRow();
std::string SoloPages_SavesOf(const std::string& roomId);  // that play it: "Slot 1, Slot 3"; empty: none

std::string SoloPages_WhyNotDeleted(const std::string& roomId);

void SoloSeedPage_Open(const std::string& roomId);         // its details
void AdventureSave_SelectSlot(const std::string& roomId);  // to the saved adventure that plays it, or to the choice of one
void SoloNewSeed_Open();                                   // what a seed can be made from
void SoloOptions_OpenGroups(const std::string& title, std::function<void()> whenSet);
void SoloOptions_OpenAt(i32 option);  // over any page
struct SoloTrackActions {
    std::function<void()> saveYaml, goOn, searchAgain;
};
void SoloTracks_Open(SoloTrackActions actions);
