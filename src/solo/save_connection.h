// Joins and leaves the multiworld room of a saved adventure.
#pragma once
#include "game/asks/save_rooms.h"

// Incomplete: server or player is missing, or the solo room can't be served; Unreadable: the adventure's stored room can't be read
enum class SaveConnection { NoRoom, Started, Incomplete, Unreadable };
SaveConnection ApSession_ConnectFromSave(u32 slot);  // begins to join the adventure's room. Any other room is left, even if the adventure has none
void SaveConnection_Leave();

// True if the played adventure belongs to a room whose seed isn't loaded, unless the player has agreed to play without the room. Nobody would get new checks,
// so the player is asked first.
bool SaveConnection_IsRoomMissing();
// call when the player agrees to play without the room: SaveConnection_IsRoomMissing is false until the next ApSession_ConnectFromSave
void SaveConnection_PlayWithoutRoom();

// Sets the room for a new adventure in this slot. The old adventure keeps its room until the new one is saved.
void SaveConnection_Choose(u32 slot, const SaveRoomRecord& room);
void SaveConnection_Forget();  // forgets the room from SaveConnection_Choose; the saved adventure's room stays
// the room from SaveConnection_Choose, otherwise that of the saved adventure; false: the stored room can't be read
bool SaveConnection_GetRoom(u32 slot, SaveRoomRecord& out);

bool SaveConnection_IsReady();    // the room is joined and has sent everything that the adventure needs
bool SaveConnection_HasFailed();  // joining the room has failed; further attempts may follow
enum class RoomChange { None, Seed, Save };
// Seed: the room has another seed than before; Save: the saved adventure isn't the one that was last stored with this room
RoomChange SaveConnection_FindChange(u32 slot);
bool SaveConnection_Confirm(u32 slot);  // remembers the joined room's seed for SaveConnection_FindChange; false: the room can't be read or stored
