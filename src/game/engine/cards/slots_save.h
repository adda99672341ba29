// The four saved adventures, each with its multiworld room, if it has one.
#pragma once
#include "game/asks/save_rooms.h"

#include <string>

inline constexpr u32 ProfileCount = 4;

i32& SlotsSave_PlayedProfile();                    // index of the running adventure's place among the four saved adventures
std::string SlotsSave_FormatSummary(u32 profile);  // the adventure on the card: name and per cent, or "Empty" or "Unavailable"
bool SlotsSave_LoadProfile(u32 profile);           // makes the saved adventure the running one; false: there is no adventure in this place
bool SlotsSave_StoreProfile(u32 profile);          // begins to store the running adventure with options and records; false: refused
bool SlotsSave_DeleteProfile(u32 profile);
bool SlotsSave_CopyProfile(u32 from, u32 to);  // replaces adventure `to`; like deleting, copying changes nothing if the card can't be written
void SlotsSave_OnCommitted(bool stored);       // call when a store of the adventures has ended; stored: the card has the new file
void SlotsSave_RestoreAgain();                 // tries again to put the card's old file back, after RestoreFailed

// How storing, deleting or copying an adventure with its multiworld room has ended. If a new adventure replaces an old one and its room can't be stored, the
// old adventure is put back on the card. In all other cases the card keeps the change, and only the room is out of date (RoomNotUpdated).
enum class SlotsRoomStatus : i32 {
    None,
    Refused = 6,  // nothing was saved: the old adventure and its room are unchanged
    RestoreFailed = 7,
    RoomNotUpdated = 11,
    RoomUnused = 14  // no adventure plays the solo room unusedRoom any more, so the player is asked whether to delete the room
};
struct SlotsRoom {
    i32 boundProfile = -1;                           // saved adventure that the next save replaces with a new one and its room; -1 none
    i32 selectedProfile = -1;                        // saved adventure that is played, with its room if there is one; -1: none, or the room was left
    SaveRoomRecord record{};                         // room of the new adventure in boundProfile
    char fingerprint[17] = {};                       // hash of the old adventure in boundProfile; if the card holds another one by now, the save is refused
    SlotsRoomStatus status = SlotsRoomStatus::None;  // what the player has to be told; None: nothing
    char unusedRoom[17] = {};                        // solo room that no saved adventure plays any more
};
SlotsRoom& SlotsSave_Room();
