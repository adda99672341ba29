// Joins and leaves the multiworld room that a saved adventure plays.
#pragma once
#include "core/types.h"

enum class SaveConnection { NoRoom, Started, Incomplete, Unreadable };  // Incomplete: server or player is missing
SaveConnection ApSession_ConnectFromSave(u32 slot);                     // ends the room that is played now
void SaveConnection_Leave();

bool SaveConnection_IsReady();  // joined, and all that the adventure needs of the room has come
enum class RoomChange { None, Seed, Save };
RoomChange SaveConnection_FindChange(u32 slot);  // since the save was last played in its room
bool SaveConnection_Confirm(u32 slot);           // room and save belong together from now on
