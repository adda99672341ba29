// Joins and leaves the multiworld room of a saved adventure.
#pragma once
#include "game/asks/save_rooms.h"

// Incomplete: server or player is missing, or the solo room can't be served; Unreadable: the stored room can't be read
enum class SaveConnection { NoRoom, Started, Incomplete, Unreadable };
SaveConnection ApSession_ConnectFromSave(u32 slot);  // leaves any other room, even if the adventure has no room
void SaveConnection_Leave();

// True: the played adventure belongs to a room whose seed isn't loaded, so no checks can be earned.
bool SaveConnection_IsRoomMissing();
// `SaveConnection_IsRoomMissing` then stays false until the next `ApSession_ConnectFromSave`
void SaveConnection_PlayWithoutRoom();

// The old adventure in this slot keeps its room until the new one is saved.
void SaveConnection_Choose(u32 slot, const SaveRoomRecord& room);
void SaveConnection_Forget();  // forgets the room from `SaveConnection_Choose`; stored rooms stay
// the room from `SaveConnection_Choose`, or else the stored one; false: the stored room can't be read
bool SaveConnection_GetRoom(u32 slot, SaveRoomRecord& out);

bool SaveConnection_IsReady();    // the room is joined and has sent everything that the adventure needs
bool SaveConnection_HasFailed();  // further attempts may follow
enum class RoomChange { None, Seed, Save };
// Seed: the room has another seed than before; Save: the saved adventure isn't the one that was last stored with this room
RoomChange SaveConnection_FindChange(u32 slot);
bool SaveConnection_Confirm(u32 slot);  // stores the room's seed for `SaveConnection_FindChange`; false: the room can't be read or stored
