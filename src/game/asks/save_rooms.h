// Which multiworld room a saved adventure plays.
#pragma once
#include "core/digest.h"

#include <string>

enum class SaveRoomKind : i32 { None, Hosted, Solo };
struct SaveRoomRecord {
    SaveRoomKind kind;
    char server[128], slot[64], password[64];  // slot: the player's name in the room
    char room_id[17];                          // 16 hexadecimal digits; empty: not a solo room
    char seed_name[256], fingerprint[17];

    bool operator==(const SaveRoomRecord&) const = default;
};

// Answered in solo/save_room.cpp
bool SaveRoom_GetSlotRecord(u32 slot, SaveRoomRecord* out);
bool SaveRoom_CanBindSlot(u32 slot, const SaveRoomRecord& record);
bool SaveRoom_UpdateSlotRecord(u32 slot, const SaveRoomRecord& record);
bool SaveRoom_BindSlotChecked(u32 slot, const SaveRoomRecord& record);
int SaveRoom_CountSoloSlots(const char* roomId);
// true: a saved adventure of another disc plays this room; usually also true if that disc's rooms can't be read
bool SaveRoom_IsPlayedOnOtherDisc(const std::string& roomId);
void SaveRoom_HashFingerprint(Bytes bytes, char (&out)[17]);
