// Stores which room each of the four saved adventures plays, in one file in the folder of the first memory card. If something else changes this file, rooms can
// neither be stored nor deleted until SaveRoom_Open reads the file again. A damaged entry doesn't affect the other adventures, and stays in the file until the
// player chooses a room for its adventure.
#pragma once
#include "game/asks/save_rooms.h"
#include <string>

// Reads the file in `folder`. A missing file is created, and then the first adventure gets the room at `oldServer`, unless this text is empty. False: no room
// can be read or stored.
bool SaveRoom_Open(const std::string& folder, const std::string& oldServer = {}, const std::string& oldSlot = {}, const std::string& oldPassword = {});
bool SaveRoom_TryAgain();                                 // tries again to create the missing file; false: rooms can still not be read or stored
void SaveRoom_SetRoomsFolder(const std::string& folder);  // `folder` contains the solo rooms. Also finishes interrupted deletions of rooms

// Messages for the player when rooms could not be stored.
std::string SaveRoom_DiskTrouble();  // empty unless the disk is full, is read-only or refuses access
std::string SaveRoom_FailureText(const char* otherwise);

// player null: any player. Returns the index of the saved adventure that plays the room. -1: none, or the rooms of the adventures aren't known
int SaveRoom_FindSoloSlot(const char* roomId, const char* player);
bool SaveRoom_WantsPassword(u32 slot);  // the stored password can't be decrypted, so the player must type it again
bool SaveRoom_GetShowServer();          // whether texts that describe a room contain the server's address
bool SaveRoom_SetShowServer(bool show);
std::string SaveRoom_SummaryText(u32 slot);
std::string SaveRoom_Describe(const SaveRoomRecord& room);  // one line for the menu that describes the room

struct SoloSeat {
    u32 slot;
    std::string player;
};
// Gives the room to each of these adventures, with the player that its SoloSeat names. False: nothing was changed.
bool SaveRoom_BindSoloPlayers(std::span<const SoloSeat> seats, const std::string& roomId);
bool SaveRoom_DeleteRoomFolder(const std::string& roomId);  // false if the folder can't be deleted, for example while an adventure or a session uses the room
bool SaveRoom_HasSession(const std::string& roomId);        // true while the room is served; may stay true after a crash until the room is served again
