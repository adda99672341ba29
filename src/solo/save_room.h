// Stores which room each of the four saved adventures plays, in one file next to the memory cards. If another copy of the program changes the file, every write
// and deletion fails until SaveRoom_Open reads the file again. A damaged entry affects only its own adventure, and stays in the file until the player chooses
// another room for that adventure.
#pragma once
#include "game/asks/save_rooms.h"
#include <string>

// Creates the file if it is missing; then the first adventure gets the room of the old settings, if there is one.
bool SaveRoom_Open(const std::string& folder, const std::string& oldServer = {}, const std::string& oldSlot = {}, const std::string& oldPassword = {});
bool SaveRoom_TryAgain();                                 // tries again to create the file, since the disk may have space now
void SaveRoom_SetRoomsFolder(const std::string& folder);  // folder of the rooms on this computer

// Messages for the player when rooms could not be stored.
std::string SaveRoom_DiskTrouble();  // empty if the disk isn't the reason
std::string SaveRoom_FailureText(const char* otherwise);

// player null: any player. Returns -1 if no slot plays the room, or if the file of the rooms couldn't be read
int SaveRoom_FindSoloSlot(const char* roomId, const char* player);
bool SaveRoom_WantsPassword(u32 slot);  // the stored password can't be decrypted, so the player must type it again
bool SaveRoom_GetShowServer();          // whether summaries show the server
bool SaveRoom_SetShowServer(bool show);
std::string SaveRoom_SummaryText(u32 slot);
std::string SaveRoom_Describe(const SaveRoomRecord& room);  // like SaveRoom_SummaryText, for any room

struct SoloSeat {
    u32 slot;
    std::string player;
};
bool SaveRoom_BindSoloPlayers(std::span<const SoloSeat> seats, const std::string& roomId);  // binds all players or none
bool SaveRoom_DeleteRoomFolder(const std::string& roomId);  // false if the folder can't be deleted, for example while an adventure or a session uses the room
bool SaveRoom_HasSession(const std::string& roomId);        // also true after program and server were killed, until the room has been served again
