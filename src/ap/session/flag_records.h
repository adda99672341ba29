// Small sets of progress bits that the room keeps for the slot's clients, for example opened doors. The room merges them with "or", so that clients don't
// delete each other's bits.
#pragma once
#include "ap/session/room_storage.h"
#include <array>

struct FlagRecord : StoredRecord {
    const char *name, *writer, *logTag;
    u32 allowed;
    bool writesAlone;  // true: no new write is sent until the room has answered the last one

    std::string identity;  // server, room and slot that the bits belong to
    u32 known = 0;         // bits that the room has sent, or that this client has set
    u32 pending = 0;       // known bits that the room may still lack
    u32 inFlight = 0;      // pending bits that were already sent

    FlagRecord(const char* name, const char* writer, const char* logTag, u32 allowed, bool writesAlone)
        : name(name), writer(writer), logTag(logTag), allowed(allowed), writesAlone(writesAlone) {}

    bool bind(const RoomScope& scope);  // call when a slot was joined. True: server, seed and slot are the same as before, so this client's bits are kept
    void forget();
    bool set(u32 bits);  // adds progress bits; false: nothing was added, for example because a bit is already known
    void write();
    // adds the room's bits to the known ones and calls `write`; false: the value is invalid and must be replaced
    bool take(const nlohmann::json& value, bool isReply);
    void clear() { known = pending = inFlight = 0; }
};

struct FlagRecords {
    FlagRecord doors{"vek_doors_v1", "doors_set", "[AP DOOR]", 0xF, false};
    FlagRecord finalScene{"vek_zyrox_final_scene_v1", "zyrox_scene_set", "[AP ZYROX SCENE]", 3, true};
    FlagRecord bossDoorScenes{"vek_boss_door_scene_v1", "boss_door_scene_set", "[AP BOSS DOOR SCENE]", 0xF, true};
    FlagRecord bossesWon{"vek_boss_won_v1", "boss_won_set", "[AP BOSS WON]", 0x3F, true};
    // The Final Challenge has a record of its own, since older versions of this program refuse new bits in `bossesWon`.
    FlagRecord finalWon{"vek_zyrox_final_won_v1", "zyrox_final_won_set", "[AP BOSS WON]", 0x40, true};

    u32 doorsOfConnection = 0;
    bool doorBarrier = false;  // true from the joining of a slot until `ApSession_TakeDoorBarrier`; no door can be marked meanwhile
    bool bossesCopied = false;

    void bind(const RoomScope& scope, std::vector<RoomStorage::Value>& values);
    void clear();  // call when the joined room isn't the one that the bits belong to
    void forget();
    void write();
    void copyBossesOfOldRoom();  // call when the room has no record of beaten bosses yet; makes that record

private:
    std::array<FlagRecord*, 5> all() { return {&bossesWon, &finalWon, &bossDoorScenes, &doors, &finalScene}; }
};
