// Beaten bosses and banked fruit need no check, and the program may end before the line is back. What the room has not confirmed lies in the name of an
// empty file until then, beside those of the checks.
#pragma once
#include "ap/session/location_checks.h"
#include "ap/session/room_admission.h"

inline constexpr u32 Session_Bosses = 0x1F;            // of FlagRecords::bossesWon: the last bit is none
void Session_RestoreProgress(u32 bosses, i64 banked);  // as if the program had never ended; what the room knows it confirms

struct UntoldProgress {
    PendingStore store;  // of the room that is played; none before that has told its feed token
    u64 room = 0;        // the token
    std::string file;    // empty: the room knows all
    u32 bosses = 0;      // as the file tells them, and the bank's total
    i64 total = 0;

    void take(const RoomAdmission::Room& joined, u64 token);  // what an earlier run could not tell this very room
    void watch();                                             // once a frame
    void keep();
};
