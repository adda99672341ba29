// The identity under which a race's recorded lanes are stored, and the race that belongs to a loaded save state.
#pragma once
#include "core/types.h"

#include <array>

struct GameState;

struct RecordingIdentity {
    bool valid, isCustom;
    std::array<u8, 16> uuid;
    u32 revision;  // never 0 if `valid` is true
};
const RecordingIdentity& Race_RecordingIdentity();   // identity of the race that was set up last
int Race_ComputeRecordingIdentity(GameState& game);  // 0: none, 1: the boss race of a loaded save state, 2: a race on a custom track

namespace RestoredRace {  // kind of the race in a loaded save state
enum Type : i32 { None = 0, Recorded = 1, LapOnly = 4, LapOnlyVenue = 5 };
}
struct RestoredRaceRequest {
    i32 level, kind;             // RestoredRace
    char uuid[37], revision[9];  // as texts; the revision has eight hexadecimal digits
    i32 stale, state;            // the identity is valid if stale is 0 and state is 0 or 3
};
RestoredRaceRequest& RestoredRequest();  // code that loads a save state fills this record
void RestoredRequest_Clear();
const RestoredRaceRequest* RestoredRequest_Get(i32 level);  // null if there is no record for this level
bool RestoredRequest_IsLapOnly(i32 level);
bool RestoredRequest_Identity(i32 level, std::array<u8, 16>& uuid, u32& revision);
