// The rooms that this computer can serve, and the files that a new one can be made from, as the runtime has listed them.
#pragma once
#include "core/types.h"
#include <algorithm>
#include <string>
#include <vector>

struct SoloPlayerRecord {
    std::string name = {};
    i32 slotId = 0;                           // from 1
    i32 checksDone = -1, locationsTotal = 0;  // -1: unknown
    bool goal = false;
};

struct SoloRoomSummary {
    std::string roomId = {}, seedName = {}, slot = {};
    std::string label = {};                       // what it was made from
    std::string created = {}, worldVersion = {};  // as "2027-01-02 18:30"
    i32 checksDone = -1, locationsTotal = 0;      // -1: unknown
    bool versionMismatch = false, done = false;
    std::vector<SoloPlayerRecord> players = {};  // none is told of a room for one
};

inline std::string Solo_DayAndTime(const SoloRoomSummary& room) {  // tells apart what was made from the same preset
    constexpr std::size_t Year = 5;
    return room.created.substr(std::min(Year, room.created.size()));
}

struct SoloFileEntry {
    bool isPreset = false;
    std::string title = {}, path = {}, id = {}, summary = {}, name = {};
    std::string error = {};  // why it can't be used; empty: it can
};

const std::vector<SoloRoomSummary>& Solo_GetRooms();
const SoloRoomSummary* Solo_FindRoom(const std::string& roomId);                             // null: there is none
const std::vector<SoloFileEntry>& Solo_GetFiles();                                           // presets first
const std::string& Solo_GetInboxPath();                                                      // where files are found without a dialog
std::string Solo_FormatRoomLine(const std::string& roomId, const std::string& player = {});  // empty: no such room
