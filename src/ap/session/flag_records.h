// Small sets of progress bits that survive a restart and that all clients of the slot share: hub doors, scenes that were seen, bosses that were
// beaten. The room merges them with "or", so nobody can lose another's bits.
#pragma once
#include "ap/session/room_storage.h"
#include <array>

struct FlagRecord : StoredRecord {
    // What tells the records apart.
    const char *name, *writer, *logTag;
    u32 allowed;
    bool writesAlone;  // one write at a time

    std::string identity;  // whose bits these are: room and server
    u32 known = 0;         // the room's and our own
    u32 pending = 0;       // which of them the room has not confirmed
    u32 inFlight = 0;      // and which were sent

    FlagRecord(const char* name, const char* writer, const char* logTag, u32 allowed, bool writesAlone)
        : name(name), writer(writer), logTag(logTag), allowed(allowed), writesAlone(writesAlone) {}

    bool bind(const RoomScope& scope);  // true when it still is the same room: our own bits stay
    void forget();
    bool set(u32 bits);  // false: one of them is known already, or none of ours
    void write();
    void take(const nlohmann::json& value);  // what the room holds
    void clear() { known = pending = inFlight = 0; }
    void takeReply(const nlohmann::json& value);

private:
    void merge(const nlohmann::json& value);
    void log(const char* event) const;
};

struct FlagRecords {
    FlagRecord doors{"vek_doors_v1", "doors_set", "[AP DOOR]", 0xF, false};
    FlagRecord finalScene{"vek_zyrox_final_scene_v1", "zyrox_scene_set", "[AP ZYROX SCENE]", 3, true};
    FlagRecord bossDoorScenes{"vek_boss_door_scene_v1", "boss_door_scene_set", "[AP BOSS DOOR SCENE]", 0xF, true};
    FlagRecord bossesWon{"vek_boss_won_v1", "boss_won_set", "[AP BOSS WON]", 0x3F, true};

    u32 doorsOfConnection = 0;
    bool doorBarrier = false;  // the doors wait until the game has taken the items and the storage
    bool bossesCopied = false;

    std::vector<std::string> bind(const RoomScope& scope);  // the keys
    void clear();                                           // another room
    void forget();
    void write();
    bool take(const std::string& key, const nlohmann::json& value);  // false: none of these
    bool takeReply(const std::string& key, const nlohmann::json& value);

private:
    std::array<FlagRecord*, 4> all() { return {&bossesWon, &bossDoorScenes, &doors, &finalScene}; }
    void copyBossesOfOldRoom();
};
