// The four saved adventures, with their multiworld rooms.
#pragma once
#include "game/asks/save_rooms.h"

#include <string>

inline constexpr u32 ProfileCount = 4;

i32& SlotsSave_PlayedProfile();                    // index of the played adventure among the four saved ones
std::string SlotsSave_FormatSummary(u32 profile);  // the adventure on the card: name and per cent, or "Empty" or "Unavailable"
bool SlotsSave_LoadProfile(u32 profile);           // makes the saved adventure the running one; false: there is no adventure in this place
bool SlotsSave_StoreProfile(u32 profile);          // begins to store the running adventure; false: refused
bool SlotsSave_DeleteProfile(u32 profile);
bool SlotsSave_CopyProfile(u32 from, u32 to);
void SlotsSave_OnCommitted(bool stored);  // call when storing has ended; stored: true if the card has the new file
void SlotsSave_RestoreAgain();            // after RestoreFailed: tries again to put the card's old file back

// How storing, deleting or copying an adventure with its multiworld room has ended. `RestoreFailed`: the card's old file couldn't be put back;
// `RoomNotUpdated`: the card has the change, but the room's data couldn't be changed.
enum class SlotsRoomStatus : i32 {
    None,
    Refused = 6,  // nothing was saved: the old adventure and its room are unchanged
    RestoreFailed = 7,
    RoomNotUpdated = 11,
    RoomUnused = 14  // no adventure plays the solo room `unusedRoom` any more, so the player is asked whether to delete the room
};
struct SlotsRoom {
    i32 boundProfile = -1;      // saved adventure that the next save replaces with a new one and its room; -1: none
    i32 selectedProfile = -1;   // place (0 to 3) of the adventure that was chosen or saved last; -1: none, or the adventure's room was left
    SaveRoomRecord record{};    // room of the new adventure that replaces `boundProfile`
    char fingerprint[17] = {};  // hash of the old adventure in `boundProfile`; if the card holds another one by now, the save is refused
    SlotsRoomStatus status = SlotsRoomStatus::None;
    char unusedRoom[17] = {};
};
SlotsRoom& SlotsSave_Room();
