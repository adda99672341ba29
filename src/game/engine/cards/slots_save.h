// The four saved adventures, each with its multiworld room, if it has one.
#pragma once
#include "game/asks/save_rooms.h"

#include <string>

inline constexpr u32 ProfileCount = 4;

i32& SlotsSave_PlayedProfile();                    // number of the saved adventure that the running one belongs to
std::string SlotsSave_FormatSummary(u32 profile);  // the adventure on the card: name and per cent, or "Empty" or "Unavailable"
bool SlotsSave_LoadProfile(u32 profile);           // makes this the running adventure; false: the slot is empty
bool SlotsSave_StoreProfile(u32 profile);  // stores the running adventure with options and records. False: the card isn't read yet, or the room forbids saving
bool SlotsSave_DeleteProfile(u32 profile);
bool SlotsSave_CopyProfile(u32 from, u32 to);  // replaces `to`. Deleting and copying change nothing if the card can't be written
void SlotsSave_OnCommitted(bool stored);       // stored: the card has the new file
void SlotsSave_RestoreAgain();                 // tries again to put the card's old file back, after RestoreFailed

// How storing an adventure and its multiworld room has ended. The adventure is stored first. If the player has chosen a new room for the adventure, both are
// changed or neither.
enum class SlotsRoomStatus : i32 {
    None,
    Refused = 6,  // nothing was saved: the old adventure and its room are unchanged
    RestoreFailed = 7,
    RoomNotUpdated = 11,
    RoomUnused = 14  // the player is asked whether to delete unusedRoom
};
struct SlotsRoom {
    i32 boundProfile = -1;                           // saved adventure that gets a new room with its next save; -1 none
    i32 selectedProfile = -1;                        // saved adventure whose room is played; -1 none
    SaveRoomRecord record{};                         // the new room of boundProfile
    char fingerprint[17] = {};                       // identifies the adventure that boundProfile held when the room was chosen
    SlotsRoomStatus status = SlotsRoomStatus::None;  // stays until the player has read the message
    char unusedRoom[17] = {};                        // solo room that no saved adventure plays any more
};
SlotsRoom& SlotsSave_Room();
