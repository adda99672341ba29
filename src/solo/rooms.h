// Rooms that this computer can serve, and files for new rooms.
#pragma once
#include "core/types.h"
#include <algorithm>
#include <string>
#include <vector>

struct SoloPlayerRecord {
    std::string name = {};
    i32 slotId = 0;                           // the player's number in the room, from 1
    i32 checksDone = -1, locationsTotal = 0;  // checksDone -1: unknown
    bool goal = false;
};

struct SoloRoomSummary {
    std::string roomId = {}, seedName = {}, slot = {};
    std::string label = {};                       // id of the room's preset, "YAML" or "Imported room"
    std::string created = {}, worldVersion = {};  // created: like "2027-01-02 18:30"
    i32 checksDone = -1, locationsTotal = 0;      // checksDone -1: unknown
    bool versionMismatch = false, done = false;
    std::vector<SoloPlayerRecord> players = {};  // empty: the room has a single player
};

inline std::string Solo_DayAndTime(const SoloRoomSummary& room) {  // for example "01-02 18:30"
    constexpr std::size_t Year = 5;
    return room.created.substr(std::min(Year, room.created.size()));
}

struct SoloFileEntry {
    bool isPreset = false;
    std::string title = {}, path = {}, id = {}, summary = {}, name = {};
    std::string error = {};  // empty: the file can be used
};

const std::vector<SoloRoomSummary>& Solo_GetRooms();
const SoloRoomSummary* Solo_FindRoom(const std::string& roomId);
const std::vector<SoloFileEntry>& Solo_GetFiles();  // presets come first
const std::string& Solo_GetInboxPath();             // folder for files to import; empty: not known yet
// like "Solo: YAML, 01-02 18:30, P2 of 3"; empty if the room isn't in `Solo_GetRooms`
std::string Solo_FormatRoomLine(const std::string& roomId, const std::string& player = {});
