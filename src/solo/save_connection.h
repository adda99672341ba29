// Joins and leaves the multiworld room of a saved adventure.
#pragma once
#include "game/asks/save_rooms.h"

enum class SaveConnection { NoRoom, Started, Incomplete, Unreadable };  // Incomplete: server or player is missing, or the solo room can't be served
SaveConnection ApSession_ConnectFromSave(u32 slot);                     // leaves the current room first
void SaveConnection_Leave();

// True if the adventure belongs to a room whose seed is not loaded. New checks would reach nobody, so the player is asked before the adventure goes on.
bool SaveConnection_IsRoomMissing();
void SaveConnection_PlayWithoutRoom();  // the player's decision; valid until the next save is loaded

// Sets the room for a new adventure in this slot. The old adventure keeps its room until the new one is saved.
void SaveConnection_Choose(u32 slot, const SaveRoomRecord& room);
void SaveConnection_Forget();                                // forgets the chosen room
bool SaveConnection_GetRoom(u32 slot, SaveRoomRecord& out);  // the chosen room, else the room of the saved adventure

bool SaveConnection_IsReady();    // the room is joined and has sent everything that the adventure needs
bool SaveConnection_HasFailed();  // no further attempts will be made
enum class RoomChange { None, Seed, Save };
RoomChange SaveConnection_FindChange(u32 slot);  // what has changed since the save was last played in its room
bool SaveConnection_Confirm(u32 slot);           // stores that this room and this save now belong together
