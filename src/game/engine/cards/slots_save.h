// The four saved adventures, and the multiworld room that each of them plays.
#pragma once
#include "game/asks/save_rooms.h"

#include <string>

inline constexpr u32 ProfileCount = 4;

i32& SlotsSave_PlayedProfile();                    // that the running adventure belongs to
std::string SlotsSave_FormatSummary(u32 profile);  // of the file on the card: name and per cent, "Empty" or "Unavailable"
bool SlotsSave_LoadProfile(u32 profile);           // makes it the adventure that is played; false: there is none
bool SlotsSave_StoreProfile(u32 profile);          // the adventure that is played, with options and records. False: not now, or its room forbids it
bool SlotsSave_DeleteProfile(u32 profile);
bool SlotsSave_CopyProfile(u32 from, u32 to);  // in the place of what is there. These two change nothing when the card can't be written
void SlotsSave_OnCommitted(bool stored);       // the card's answer
void SlotsSave_RestoreAgain();                 // after RestoreFailed

// What the room of a profile and its saved game have to do with each other. They are stored one after the other, and both or none are changed.
enum class SlotsRoomStatus : i32 {
    None,
    Refused = 6,  // nothing was saved: the old game and its room are there as before
    RestoreFailed = 7,
    RoomNotUpdated = 11,
    RoomUnused = 14  // an offer to delete unusedRoom
};
struct SlotsRoom {
    i32 boundProfile = -1;                           // whose room is being changed
    i32 selectedProfile = -1;                        // whose room is played
    bool changed = false;                            // the player left that room since the game was loaded
    bool unbound = false;                            // the adventure plays without a room
    SaveRoomRecord record{};                         // of boundProfile
    char fingerprint[17] = {};                       // of the adventure that boundProfile had on the card when the room was chosen
    SlotsRoomStatus status = SlotsRoomStatus::None;  // until the player has read it
    char unusedRoom[17] = {};                        // a solo room whose last saved adventure is gone
};
SlotsRoom& SlotsSave_Room();

// Answered in game/world/kart/apply_stats.cpp
void Session_ResetRacerState();  // asked of the karts: the player leaves a multiworld room
