// Stores which room each of the four saved adventures plays.
#pragma once
#include "game/asks/save_rooms.h"
#include <string>

// A missing file is created, with the room at `oldServer`, if any, for the first adventure. False: rooms can't be read or stored.
bool SaveRoom_Open(const std::string& folder, const std::string& oldServer = {}, const std::string& oldSlot = {}, const std::string& oldPassword = {});
bool SaveRoom_TryAgain();                                 // tries again to create the missing file; false: rooms can still not be read or stored
void SaveRoom_SetRoomsFolder(const std::string& folder);  // also finishes interrupted deletions of rooms

// Messages for the player when rooms could not be read or stored.
std::string SaveRoom_DiskTrouble();  // empty unless the disk is full, is read-only or refuses access
std::string SaveRoom_FailureText(const char* otherwise);

// Index of the saved adventure that plays the room; -1: none, or unknown. player null: any player.
int SaveRoom_FindSoloSlot(const char* roomId, const char* player);
bool SaveRoom_WantsPassword(u32 slot);  // true: the stored password can't be decrypted
bool SaveRoom_GetShowServer();          // whether texts that describe a room contain the server's address
bool SaveRoom_SetShowServer(bool show);
std::string SaveRoom_SummaryText(u32 slot);
std::string SaveRoom_Describe(const SaveRoomRecord& room);

struct SoloSeat {
    u32 slot;
    std::string player;
};
// False: nothing was changed.
bool SaveRoom_BindSoloPlayers(std::span<const SoloSeat> seats, const std::string& roomId);
bool SaveRoom_DeleteRoomFolder(const std::string& roomId);  // false if the folder can't be deleted, for example while an adventure or a session uses the room
bool SaveRoom_HasSession(const std::string& roomId);        // true while the room is served; may stay true after a crash
