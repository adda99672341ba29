// The store of the rooms that the four saved adventures play: one file beside the memory cards. It is read once; when another copy of the program
// has changed it since, every write and deletion fails until the store is opened again. A damaged room shuts out its own adventure alone, and stays in the
// file as it is until the player sets up another one there.
#pragma once
#include "game/asks/save_rooms.h"
#include <string>

// Makes the file when it is missing; then the first adventure plays the room of the old settings, if there is one.
bool SaveRoom_Open(const std::string& folder, const std::string& oldServer = {}, const std::string& oldSlot = {}, const std::string& oldPassword = {});
bool SaveRoom_TryAgain();                                 // where that could not be made the disk may have room by now
void SaveRoom_SetRoomsFolder(const std::string& folder);  // where the rooms of this computer lie

// What the player reads when rooms could not be stored.
std::string SaveRoom_DiskTrouble();  // empty when the disk is not to blame
std::string SaveRoom_FailureText(const char* otherwise);

int SaveRoom_FindSoloSlot(const char* roomId, const char* player);  // player null: any. -1: none
bool SaveRoom_WantsPassword(u32 slot);                              // the file has one that doesn't belong to this server and player: it has to be typed again
bool SaveRoom_GetShowServer();                                      // in summaries
bool SaveRoom_SetShowServer(bool show);
std::string SaveRoom_SummaryText(u32 slot);
std::string SaveRoom_Describe(const SaveRoomRecord& room);  // the same of a room that no slot has yet

struct SoloSeat {
    u32 slot;
    std::string player;
};
bool SaveRoom_BindSoloPlayers(std::span<const SoloSeat> seats, const std::string& roomId);  // all of them or none
bool SaveRoom_DeleteRoomFolder(const std::string& roomId);                                  // false while an adventure or a session uses it
bool SaveRoom_HasSession(const std::string& roomId);  // also one that was killed with the program: the next session there ends it
