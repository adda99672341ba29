// The identity under which the recorded lanes of a race are stored.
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
int Race_ComputeRecordingIdentity(GameState& game);  // 0: none, 1: a boss race on the track of RestoredRequest, 2: another race on a custom track

namespace RestoredRace {  // RestoredRaceRequest::kind. Only None and Recorded are set at present
enum Type : i32 { None = 0, Recorded = 1, LapOnly = 4, LapOnlyVenue = 5 };
}
struct RestoredRaceRequest {     // names a seed's custom track, for the recorded lanes of boss races
    i32 level, kind;             // kind: RestoredRace
    char uuid[37], revision[9];  // as texts; the revision has eight hexadecimal digits
    i32 stale, state;            // the identity is valid if stale is 0 and state is 0 or 3
};
RestoredRaceRequest& RestoredRequest();  // ActiveTrack_SetForSeed fills this record
void RestoredRequest_Clear();
const RestoredRaceRequest* RestoredRequest_Get(i32 level);  // null if the record is empty or for another level
bool RestoredRequest_IsLapOnly(i32 level);
bool RestoredRequest_Identity(i32 level, std::array<u8, 16>& uuid, u32& revision);
