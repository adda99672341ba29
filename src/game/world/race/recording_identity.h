// Identifies a race's custom track, so that laps recorded on one track don't become lanes on another.
#pragma once
#include "core/types.h"

#include <array>

struct GameState;

struct RecordingIdentity {
    bool valid, isCustom;
    std::array<u8, 16> uuid;
    u32 revision;
};
const RecordingIdentity& Race_RecordingIdentity();
// call when a race is set up or restored
int Race_ComputeRecordingIdentity(GameState& game);

namespace RestoredRace {  // RestoredRaceRequest::kind; nothing sets LapOnly and LapOnlyVenue
enum Type : i32 { None = 0, Recorded = 1, LapOnly = 4, LapOnlyVenue = 5 };
}
struct RestoredRaceRequest {     // a seed's custom track, for the recorded lanes of boss races
    i32 level, kind;             // kind: RestoredRace
    char uuid[37], revision[9];  // the revision has eight hexadecimal digits
    i32 stale, state;            // the identity counts only if `stale` is 0 and `state` is 0 or 3
};
RestoredRaceRequest& RestoredRequest();  // `ActiveTrack_SetForSeed` fills this record
void RestoredRequest_Clear();
const RestoredRaceRequest* RestoredRequest_Get(i32 level);  // null if the record is empty or for another level
bool RestoredRequest_IsLapOnly(i32 level);
bool RestoredRequest_Identity(i32 level, std::array<u8, 16>& uuid, u32& revision);
