// Takes the player to a hub (a trip) or to a pad or garage (a destination) that was chosen in a menu.
#pragma once
#include "game/asks/hub_doors.h"

struct GameState;

namespace TrackerStage {
// Started: the player can't drive in the destination's hub yet; OnHub: the pad or garage may start the race; OnPad: the player is on the pad, whose menu isn't
// answered yet
enum Type : i32 { Idle = 0, Started = 1, OnHub = 2, OnPad = 3 };
}  // namespace TrackerStage
namespace TrackerDrop {
enum Type : i32 { None = 0, Timeout = 1, LeftHub = 2, GateClosed = 3, PadRefused = 4, NotOffered = 5 };
}

struct ApTrackerDestination {
    i32 state = TrackerStage::Idle;
    ApEntryPlace place = {-1, -1, -1};
    i32 activity = -1, mode = -1;  // activity: Activity; mode: TrackMode, -1 for a cup, a crystal arena or a garage
    i32 stageFrames = 0, totalFrames = 0;
    bool loadPending = false, loadRequested = false;
    i32 lastDropReason = TrackerDrop::None;
};
extern ApTrackerDestination g_trackerDestination;

struct ApHubTrip {
    bool active = false, loadRequested = false;
    i32 hub = -1, totalFrames = 0, settleFrames = 0;
    // entryKept: the game, not the trip, has placed the kart
    bool arrived = false, entryKept = false;
};
extern ApHubTrip g_hubTrip;
inline i32 requestedTripHub = -1;  // index in ids::Hubs; -1: no hub is being loaded for a trip

struct HubTravelFrame {
    ApHubAccess access;
    i32 hub = -1;        // index in ids::Hubs; -1: the player is in no hub
    bool ready = false;  // true: the hub is loaded, and the player can drive freely
};
HubTravelFrame HubTravel_Frame(const GameState& game);

void ApTracker_PumpDestination(const HubTravelFrame& frame);
void ApTravel_PumpHubTrip(const HubTravelFrame& frame);

bool ApTracker_StartDestination(const HubTravelFrame& frame, const ApEntryPlace& place, i32 activity, i32 mode);
void ApTracker_OnPadTaken();                     // call when the destination's pad or garage accepts the player
i32 ApTracker_AnswerPadMenu(i32 pad, i32 dest);  // returns the chosen TrackMode; -1: the tracker has no answer for this pad
bool ApTravel_StartFromMenu(const HubTravelFrame& frame, i32 row);
