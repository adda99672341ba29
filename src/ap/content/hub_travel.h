// Automatic ways through the hubs: a trip to a hub, chosen in the travel menu, and a destination, chosen in the tracker. Both load the hub, wait until the
// player has arrived, and give up with a reason if that takes too long.
#pragma once
#include "game/asks/hub_doors.h"

struct GameState;

namespace TrackerStage {
enum Type : i32 { Idle = 0, Started = 1, OnHub = 2, OnPad = 3 };  // OnPad: the pad's menu is open and not yet answered
}
namespace TrackerDrop {
enum Type : i32 { None = 0, Timeout = 1, LeftHub = 2, GateClosed = 3, PadRefused = 4, NotOffered = 5 };
}

struct ApTrackerDestination {
    i32 state = TrackerStage::Idle;
    ApEntryPlace place = {-1, -1, -1};
    i32 activity = -1, mode = -1;  // mode: chosen in the pad's menu, -1 none
    i32 stageFrames = 0, totalFrames = 0;
    bool loadPending = false, loadRequested = false;
    i32 lastDropReason = TrackerDrop::None;
};
extern ApTrackerDestination g_trackerDestination;

struct ApHubTrip {
    bool active = false, loadRequested = false;
    i32 hub = -1, totalFrames = 0, settleFrames = 0;
    bool arrived = false, entryKept = false;  // set when the hub has started, and true for one frame only
};
extern ApHubTrip g_hubTrip;
inline i32 requestedTripHub = -1;  // hub that is being loaded for a trip; -1: none

// The game's situation in this frame.
struct HubTravelFrame {
    ApHubAccess access;
    i32 hub = -1;        // hub in which the player is; -1: none
    bool ready = false;  // true: the hub is loaded, and the player can drive freely
};
HubTravelFrame HubTravel_Frame(const GameState& game);

// Call both every frame, in this order.
void ApTracker_PumpDestination(const HubTravelFrame& frame);
void ApTravel_PumpHubTrip(const HubTravelFrame& frame);

bool ApTracker_StartDestination(const HubTravelFrame& frame, const ApEntryPlace& place, i32 activity, i32 mode);
void ApTracker_OnPadTaken();                     // call when the player has driven onto the pad; then the pad's menu is answered
i32 ApTracker_AnswerPadMenu(i32 pad, i32 dest);  // returns the mode to choose; -1: ask the player
bool ApTravel_StartFromMenu(const HubTravelFrame& frame, i32 row);
