// Ways through the hubs that nobody drives: a trip to a hub, chosen in the travel menu, and a destination, chosen in the tracker.
// Both load the hub, wait until the player has arrived and give up with a reason when that takes too long.
#pragma once
#include "game/asks/hub_doors.h"

struct GameState;

namespace TrackerStage {
enum Type : i32 { Idle = 0, Started = 1, OnHub = 2, OnPad = 3 };  // OnPad: the menu of the pad is not yet answered
}
namespace TrackerDrop {
enum Type : i32 { None = 0, Timeout = 1, LeftHub = 2, GateClosed = 3, PadRefused = 4, NotOffered = 5 };
}

struct ApTrackerDestination {
    i32 state = TrackerStage::Idle;
    ApEntryPlace place = {-1, -1, -1};
    i32 activity = -1, mode = -1;  // mode: to pick in the menu of the pad, -1 none
    i32 stageFrames = 0, totalFrames = 0;
    bool loadPending = false, loadRequested = false;
    i32 lastDropReason = TrackerDrop::None;
};
extern ApTrackerDestination g_trackerDestination;

struct ApHubTrip {
    bool active = false, loadRequested = false;
    i32 hub = -1, totalFrames = 0, settleFrames = 0;
    bool arrived = false, entryKept = false;  // signals of the hub's start, for one frame
};
extern ApHubTrip g_hubTrip;
inline i32 requestedTripHub = -1;  // hub whose start serves the trip

// How the game stands in this frame.
struct HubTravelFrame {
    ApHubAccess access;
    i32 hub = -1;        // where the player is
    bool ready = false;  // he drives there freely
};
HubTravelFrame HubTravel_Frame(const GameState& game);

// Each frame, in this order.
void ApTracker_PumpDestination(const HubTravelFrame& frame);
void ApTravel_PumpHubTrip(const HubTravelFrame& frame);

bool ApTracker_StartDestination(const HubTravelFrame& frame, const ApEntryPlace& place, i32 activity, i32 mode);
void ApTracker_OnPadTaken();                     // then the pad is asked which race begins
i32 ApTracker_AnswerPadMenu(i32 pad, i32 dest);  // the mode to pick, -1: the player is asked
bool ApTravel_StartFromMenu(const HubTravelFrame& frame, i32 row);
