// What a race's recorded paths are kept under, and the race that a save state brings back.
#pragma once
#include "core/types.h"

#include <array>

struct GameState;

struct RecordingIdentity {
    bool valid, isCustom;
    std::array<u8, 16> uuid;
    u32 revision;  // never 0 while valid
};
const RecordingIdentity& Race_RecordingIdentity();   // of the race that was set up last
int Race_ComputeRecordingIdentity(GameState& game);  // 0 it has none, 1 it has, 2 a custom track's race

namespace RestoredRace {  // kind of a restored race
enum Type : i32 { None = 0, Recorded = 1, LapOnly = 4, LapOnlyVenue = 5 };
}
struct RestoredRaceRequest {
    i32 level, kind;             // RestoredRace
    char uuid[37], revision[9];  // as texts; the revision has eight hexadecimal digits
    i32 stale, state;            // the identity holds while not stale, in states 0 and 3
};
RestoredRaceRequest& RestoredRequest();  // to be filled by who restores a state
void RestoredRequest_Clear();
const RestoredRaceRequest* RestoredRequest_Get(i32 level);  // null when none is of that level
bool RestoredRequest_IsLapOnly(i32 level);
bool RestoredRequest_Identity(i32 level, std::array<u8, 16>& uuid, u32& revision);
