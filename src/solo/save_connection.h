// Joins and leaves the multiworld room that a saved adventure plays.
#pragma once
#include "game/asks/save_rooms.h"

enum class SaveConnection { NoRoom, Started, Incomplete, Unreadable };  // Incomplete: server or player is missing, or its solo room can't be served
SaveConnection ApSession_ConnectFromSave(u32 slot);                     // ends the room that is played now
void SaveConnection_Leave();

// The adventure that is played belongs to a room whose seed is not here. What is won now reaches nobody, so the player is asked before he goes on.
bool SaveConnection_IsRoomMissing();
void SaveConnection_PlayWithoutRoom();  // he wants it so, until the next save is loaded

// The room that a new adventure in this slot will play. Until its first save is on the card, the old adventure keeps its own.
void SaveConnection_Choose(u32 slot, const SaveRoomRecord& room);
void SaveConnection_Forget();                                // that choice
bool SaveConnection_GetRoom(u32 slot, SaveRoomRecord& out);  // the chosen one, or else the slot's own

bool SaveConnection_IsReady();    // joined, and all that the adventure needs of the room has come
bool SaveConnection_HasFailed();  // and nobody goes on trying
enum class RoomChange { None, Seed, Save };
RoomChange SaveConnection_FindChange(u32 slot);  // since the save was last played in its room
bool SaveConnection_Confirm(u32 slot);           // room and save belong together from now on
